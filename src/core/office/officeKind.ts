import { t } from '../i18n';

export type OfficeKind = 'word' | 'excel' | 'powerpoint';

const EXTENSIONS: Readonly<Record<OfficeKind, readonly string[]>> = {
  excel: ['.xls', '.xlsx', '.xlsm', '.ods', '.csv'],
  powerpoint: ['.ppt', '.pptx', '.pptm', '.odp'],
  word: ['.doc', '.docx', '.docm', '.rtf', '.odt', '.txt'],
};

/** In lower case, with its point; empty when the name has none. */
export const extensionOf = (name: string) => /\.[^.\\/]*$/.exec(name)?.[0].toLowerCase() ?? '';

/** By the name alone. Fails for what no office suite is asked to convert. */
export function kindOf(name: string): OfficeKind {
  const extension = extensionOf(name);
  const kind = (Object.keys(EXTENSIONS) as OfficeKind[]).find(each => EXTENSIONS[each].includes(extension));
  if (!kind) throw new Error(t('Format non pris en charge : {x}', { x: extension || name }));
  return kind;
}
