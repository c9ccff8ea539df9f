const FITS: Readonly<Record<string, RegExp>> = { 9: /\d/, A: /[a-z]/i, O: /[a-z\d]/i, X: /./s };

/** The text as the mask writes it, whose own signs needn't be typed; undefined if it doesn't fit. */
export function fitMask(mask: string, typed: string): string | undefined {
  const text = typed.trim();
  // "06.12.34.56.78" has other signs than the mask.
  return layOut(mask, text) ?? (mask.includes('X') ? undefined : layOut(mask, text.replace(/[\s.,/()-]/g, '')));
}

function layOut(mask: string, text: string) {
  let at = 0;
  let laidOut = '';
  for (const sign of mask) {
    const typed = text.charAt(at);
    const fits = FITS[sign];
    if (fits && !fits.test(typed)) return undefined;
    if (fits || typed === sign) at++;
    laidOut += fits ? typed : sign;
  }
  return at === text.length ? laidOut : undefined;
}

/** Without the signs that the mask adds. */
export const withoutSigns = (mask: string, laidOut: string) =>
  Array.from(mask, (sign, at) => (FITS[sign] ? laidOut.charAt(at) : '')).join('');

/** How readers group the digits of those formats whose answers have none but digits; by the number of digits. */
const US_MASKS = {
  usZip: { 5: '99999' },
  zip4: { 9: '99999-9999' },
  ssn: { 9: '999-99-9999' },
  usPhone: { 7: '999-9999', 10: '(999) 999-9999' },
} as const;

export const usMask = (kind: keyof typeof US_MASKS, digits: string): string | undefined =>
  (US_MASKS[kind] as Readonly<Record<number, string>>)[digits.length];
