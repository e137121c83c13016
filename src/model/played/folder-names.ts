// All but letters with their marks, digits, emoji with what joins and colours them, and a few signs.
const strange =
  /(?:(?!\u200D|[\p{L}\p{M}\p{N}\p{Extended_Pictographic}\p{Emoji_Modifier}\p{Regional_Indicator} _'()-]).)+/gsu;

/** Names that some systems keep for their devices. */
const reserved = /^(con|prn|aux|nul|(com|lpt)[0-9\u00B9\u00B2\u00B3])$/i;

/**
 * Names as ones that every system takes for folders, each for itself: some systems take capital and small letters for the
 * same. The second of two that clash gets a number.
 */
export function folderNames(names: readonly string[]): string[] {
  const taken = new Set<string>();
  return names.map(name => {
    const plain = name.normalize().replace(strange, '_').trim() || '_';
    const isFree = (one: string) => !reserved.test(one) && !taken.has(one.toLowerCase());
    let free = plain;
    for (let number = 2; !isFree(free); number++) free = `${plain} ${number}`;
    taken.add(free.toLowerCase());
    return free;
  });
}
