/** A price as it stands in the statements: "€12.50". */
export const inEuros = (price: number): string => `€${price.toFixed(2)}`;
