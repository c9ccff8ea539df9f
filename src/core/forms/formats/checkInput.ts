import { t } from '../../i18n';
import { accept, type CheckedInput, refuse } from './checkedInput';
import { checkNumber } from './checkNumber';
import { keptDate, patternLabel } from './datePattern';
import { type InputFormat, NIR_MASK, PHONE_MASK, ZIP_MASK } from './fieldFormats';
import { fitMask, usMask, withoutSigns } from './masks';
import { nirFault } from './nirFault';
import { IMPOSSIBLE, readDate } from './readDate';

/**
 * The answer to keep of what was typed, or why there is none. `maxLen`, 0 for none, is that of the field: it counts
 * the answer and not what is typed, so "123-45-6789" fits in nine characters. Text boxes must let it be typed.
 */
export function checkInput(format: InputFormat | null | undefined, typed: string, maxLen = 0): CheckedInput {
  if (!format) return accept(typed);
  const text = typed.trim();
  if (!text) return accept('');
  const checked = check(format, text, maxLen);
  return checked.ok && maxLen && checked.value.length > maxLen
    ? refuse(t('Réponse trop longue : {maxLen} caractères au plus.', { maxLen }))
    : checked;
}

function check(format: InputFormat, text: string, maxLen: number): CheckedInput {
  /** Readers take the text with and without the signs of the mask. */
  const shortened = (mask: string, laidOut: string) =>
    maxLen && laidOut.length > maxLen ? withoutSigns(mask, laidOut) : laidOut;
  function fit(mask: string, typed: string, message: string) {
    const laidOut = fitMask(mask, typed);
    return laidOut === undefined ? refuse(message) : accept(shortened(mask, laidOut));
  }
  function digits(kind: Parameters<typeof usMask>[0], message: string) {
    const bare = text.replace(/[\s().-]/g, '');
    return /^\d+$/.test(bare) && usMask(kind, bare) ? accept(bare) : refuse(message);
  }

  switch (format.kind) {
    case 'date':
    case 'time': {
      const moment = readDate(format.pattern, text, new Date().getFullYear());
      if (moment && moment !== IMPOSSIBLE) return accept(keptDate(format.pattern, moment, maxLen));
      const label = { patternLabel: patternLabel(format.pattern) };
      if (format.kind === 'time') return refuse(t('Heure attendue au format {patternLabel}.', label));
      return refuse(
        moment ? t('Date impossible : {value}.', { value: text }) : t('Date attendue au format {patternLabel}.', label),
      );
    }
    case 'phone': {
      const national = text.replace(/^(?:\+|00)33\s*(?:\(0\))?/, '0');
      return fit(PHONE_MASK, national, t('Numéro de téléphone attendu : 10 chiffres.'));
    }
    case 'zip':
      return fit(ZIP_MASK, text, t('Code postal attendu : 5 chiffres.'));
    case 'mask':
      return fit(
        format.mask,
        text,
        t('Saisie attendue selon le masque {mask} (9 chiffre, A lettre, O lettre ou chiffre, X tout caractère).', {
          mask: format.mask,
        }),
      );
    case 'nir': {
      const number = text.replace(/[\s.-]/g, '').toUpperCase();
      const fault = nirFault(number);
      return fault ? refuse(fault) : accept(shortened(NIR_MASK, fitMask(NIR_MASK, number) ?? number));
    }
    case 'usPhone':
      return digits(format.kind, t('Numéro de téléphone attendu : 7 ou 10 chiffres.'));
    case 'usZip':
      return digits(format.kind, t('Code postal attendu : 5 chiffres.'));
    case 'zip4':
      return digits(format.kind, t('Code ZIP+4 attendu : 9 chiffres (99999-9999).'));
    case 'ssn':
      return digits(format.kind, t('Numéro de sécurité sociale américain attendu : 9 chiffres (999-99-9999).'));
    case 'email': {
      const [name, domain = '', ...others] = text.split('@');
      const hasPoint = domain.slice(1, -1).includes('.');
      return name && hasPoint && !others.length && !/\s/.test(text)
        ? accept(text)
        : refuse(t('Adresse e-mail attendue (par exemple nom@domaine.fr).'));
    }
    case 'number':
    case 'percent':
      return checkNumber(format, text);
  }
}
