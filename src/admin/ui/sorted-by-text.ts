/** The list in the order of a text of each item, whether in upper or lower case. Equal ones keep their order. */
export function sortedByText<T>(list: readonly T[], text: (item: T) => string): T[] {
  const sorted = list.map(item => ({ item, key: text(item).toLowerCase() }));
  return sorted.sort((a, b) => a.key.localeCompare(b.key)).map(({ item }) => item);
}
