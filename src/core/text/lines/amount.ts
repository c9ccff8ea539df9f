/** A number as tables and bills have it, perhaps with a currency. The source of an expression, without its sign. */
export const AMOUNT = String.raw`\d[\d\s.,'’]*(?:[€$£%]|EUR|CHF|euros?)?`;
