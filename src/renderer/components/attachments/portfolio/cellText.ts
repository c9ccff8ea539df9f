import { fieldValue, type PortfolioField } from '../../../../core/attachments/portfolio';
import type { FileFacts } from '../../../../core/document/attachment';
import { locale, t } from '../../../i18n';
import { sizeText } from '../../kit/sizeText';

/** As it is typed: `pdfDateText` reads it back. */
const days = new Intl.DateTimeFormat(locale, { day: '2-digit', month: '2-digit', year: 'numeric' });

export const pathText = (path: string) => path.replaceAll('/', ' › ');

/** What a file shows in a column. */
export function cellText(file: FileFacts, field: PortfolioField): string {
  const value = fieldValue(file, field);
  if (value === undefined || value === '') return '';
  const isSize = field.kind === 'size' || field.kind === 'compressed';
  if (typeof value === 'number') return isSize ? sizeText(value) : value.toLocaleString(locale);
  if (field.kind === 'description') return t(value);
  if (field.kind === 'folder') return pathText(value);
  const isDate = ['modified', 'created', 'date'].includes(field.kind) && /^\d{4}-/.test(value);
  return isDate && !Number.isNaN(Date.parse(value)) ? days.format(new Date(value)) : value;
}

/** What its field holds at first when it is typed anew. */
export const typedText = (file: FileFacts, field: PortfolioField) =>
  field.kind === 'date' ? cellText(file, field) : `${fieldValue(file, field) ?? ''}`;
