// How long numbers tell that a digit was mistyped.

export const rest97 = (digits: string) =>
  Array.from(digits, Number).reduce((rest, digit) => (rest * 10 + digit) % 97, 0);

/** Whether the two digits behind the country fit the rest of an IBAN, given without spaces. */
export const fitsAccountKey = (text: string) =>
  rest97((text.slice(4) + text.slice(0, 4)).replace(/[A-Z]/g, letter => String(letter.charCodeAt(0) - 55))) === 1;

/** The last digit makes the sum round, in which every other one counts twice. */
export function passesLuhn(digits: string) {
  const sum = Array.from(digits, Number)
    .toReversed()
    .map((digit, at) => (at % 2 ? digit * 2 : digit))
    .reduce((sum, part) => sum + (part > 9 ? part - 9 : part), 0);
  return sum % 10 === 0;
}

export const isCardNumber = (text: string) =>
  // Of 14 digits are the numbers of French establishments, which offices type all day, and one old kind of card.
  /^\d{13,19}$/.test(text) && (text.length !== 14 || /^3(0[0-59]|[689])/.test(text)) && passesLuhn(text);
