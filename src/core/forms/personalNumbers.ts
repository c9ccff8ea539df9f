// Numbers that must not be proposed to whoever fills in the next form: those of social security, cards and accounts.
import { plain, withoutAccents } from '../../shared/withoutAccents';
import { fitsAccountKey, isCardNumber, rest97 } from './checkDigits';
import { nirFault } from './formats/nirFault';
import type { FieldFacts } from './formWidget';

const isIban = (text: string) => /^[A-Z]{2}\d{2}[A-Z\d]{11,30}$/.test(text) && fitsAccountKey(text);

/** Bank, branch, account and key, in which letters stand for digits: A and J for 1, B, K and S for 2. */
const isFrenchAccount = (text: string) =>
  /^\d{10}[A-Z\d]{11}\d{2}$/.test(text) &&
  rest97(text.replace(/[A-Z]/g, letter => '12345678912345678923456789'.charAt(letter.charCodeAt(0) - 65))) === 0;

/** Sex, year, month, place and order of birth; then the key, which may be missing. */
const isSocialSecurity = (text: string) =>
  text.length === 15
    ? nirFault(text) === undefined
    : /^[1-478]\d{2}(?:0[1-9]|1[0-2]|[2-9]\d)(?:\d{2}|2[AB])\d{6}$/.test(text);

const AMERICAN_SOCIAL_SECURITY = /(^|\D)\d{3}[-\s]\d{2}[-\s]\d{4}(?!\d)/;

/** Whether a text is or holds such a number, in whatever groups it is written. */
export function holdsPersonalNumber(text: string) {
  if (text.replace(/\D/g, '').length < 9) return false;
  if (AMERICAN_SOCIAL_SECURITY.test(text)) return true;
  return text.split(/[^\p{L}\d\s.-]+/u).some(part => {
    const words = withoutAccents(part)
      .toUpperCase()
      .split(/[\s.-]+/);
    return words.some((_, from) => {
      let joined = '';
      return words.slice(from).some(word => {
        joined += word;
        return (
          joined.length < 35 && [isIban, isFrenchAccount, isCardNumber, isSocialSecurity].some(isSuch => isSuch(joined))
        );
      });
    });
  });
}

// In the languages of the interface. Names are often written as "NumCarte" or "num_carte".
const PERSONAL =
  /\b(nir|nss|ssn|iban|rib|cvv|cvc|pin|passe|password|passwort|kennwort|contrasena|cryptogramme|comptes?(?! rendu)|account|konto|kontonummer|cuenta|cartes?|card|karte|kartennummer|tarjeta|social security|securite sociale|seguridad social|sozialversicherung\w*)\b/;

/** Whether a field asks for such a number, or for a secret. */
export const asksForPersonalNumber = ({ name, tooltip, inputFormat, password }: PersonalFacts) =>
  password ||
  inputFormat?.kind === 'nir' ||
  inputFormat?.kind === 'ssn' ||
  PERSONAL.test(plain(`${name} ${tooltip}`.replace(/(\p{Ll})(?=\p{Lu})/gu, '$1 ').replace(/[^\p{L}\d]+|_/gu, ' ')));

type PersonalFacts = Pick<FieldFacts, 'name' | 'tooltip' | 'inputFormat' | 'password'>;
