/** The day of a game, "31/12/24": the same on every device, wherever it is. */
export function gameDate(seconds: number): string {
  const [year, month, day] = new Date(seconds * 1000).toISOString().slice(2, 10).split('-');
  return `${day}/${month}/${year}`;
}
