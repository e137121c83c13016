/** A number as it stands in its field; a text that is none until its author has put it right. */
export type Typed = number | string;

/** Whether a text may be read in two ways: "1.500" is fifteen hundred to some people, and one and a half to others. */
const isAmbiguous = (text: string): boolean => /^[+-]?[1-9]\d{0,2}[.,]\d{3}$/.test(text);

/** The number that a text says, with a point or a comma; nothing where it says none, or may say two. */
export function typedNumber(text: string): number | undefined {
  const trimmed = text.trim();
  const isNumber = /^[+-]?(\d+([.,]\d*)?|[.,]\d+)$/.test(trimmed);
  return isNumber && !isAmbiguous(trimmed) ? Number(trimmed.replace(',', '.')) : undefined;
}

/** The number that a text of nothing but digits says. */
export const typedWholeNumber = (text: string): number | undefined =>
  /^\d+$/.test(text.trim()) ? Number(text) : undefined;

/** Whether a field still holds a text that is no number. */
export const isUnreadable = (value: unknown): boolean => typeof value === 'string' && value.trim() !== '';
