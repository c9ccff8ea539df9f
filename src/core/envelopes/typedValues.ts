import { type PortfolioField, pdfDateText, typedNumber } from '../attachments/portfolio';
import { t } from '../i18n';

/** What the user has typed for one file, by the keys of the columns. */
export type TypedValues = Readonly<Record<string, string>>;

/** As they are written. Fails with a sentence about the first that doesn't fit its column. */
export function readTyped(columns: readonly PortfolioField[], typed: TypedValues = {}) {
  const values: Record<string, string | number> = {};
  for (const { key, kind, label } of columns) {
    const v = typed[key]?.trim();
    if (!v) continue;
    const value = kind === 'number' ? typedNumber(v) : kind === 'date' ? pdfDateText(v) : v;
    if (value === null)
      throw new Error(t('Colonne « {label} » : date « {v} » incompréhensible (JJ/MM/AAAA).', { label, v }));
    if (typeof value === 'number' && !Number.isFinite(value))
      throw new Error(t('Colonne « {label} » : « {v} » n’est pas un nombre.', { label, v }));
    values[key] = value;
  }
  return values;
}
