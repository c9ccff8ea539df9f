import { t } from '../../i18n';
import { accept, type CheckedInput, refuse } from './checkedInput';
import type { InputFormat } from './fieldFormats';
import { movePoint } from './formatNumber';
import { AMBIGUOUS, readTypedNumber } from './parseNumber';
import { typedAnswer } from './typedAnswer';

/** Beyond, readers would show other digits than those typed. */
const MOST_DIGITS = 15;

export function checkNumber(format: InputFormat & { kind: 'number' | 'percent' }, text: string): CheckedInput {
  const value = format.kind === 'number' ? readTypedNumber(text, format.format) : readPercentage(text, format);
  if (value === AMBIGUOUS)
    return refuse(
      format.kind === 'number'
        ? t('Nombre ambigu : écrivez-le sans séparateur de milliers.')
        : t('Pourcentage ambigu : ajoutez le signe %.'),
    );
  if (value === undefined) return refuse(t('Nombre attendu.'));
  if (value.replace(/\D/g, '').length > MOST_DIGITS)
    return refuse(t('Réponse trop longue : {maxLen} caractères au plus.', { maxLen: MOST_DIGITS }));

  const { min, max } = format;
  const number = Number(value);
  if (number >= (min ?? -Infinity) && number <= (max ?? Infinity)) return accept(value);
  const bound = (value?: number) => typedAnswer(String(value), format);
  if (min === undefined) return refuse(t('Valeur attendue : au plus {fr}.', { fr: bound(max) }));
  if (max === undefined) return refuse(t('Valeur attendue : au moins {fr}.', { fr: bound(min) }));
  return refuse(t('Valeur attendue entre {fr} et {fr2}.', { fr: bound(min), fr2: bound(max) }));
}

/** Readers take 20 for 2000%, which nobody means. */
function readPercentage(text: string, style: { decimals: number; separators: number }) {
  const value = readTypedNumber(text.replace('%', ''), style);
  if (typeof value !== 'string') return value;
  if (text.includes('%')) return String(movePoint(Number(value), -2));
  return Math.abs(Number(value)) < 1 ? value : AMBIGUOUS;
}
