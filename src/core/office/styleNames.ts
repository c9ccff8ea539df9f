import { t } from '../i18n';

/** OpenDocument writes a space in the name of a style so. */
export const withSpaces = (name: string) => name.replaceAll('_20_', ' ');

/** What the user reads for a style: the usual ones have names of their own in his language. */
export function styleLabel(name: string): string {
  const style = name.trim().toLowerCase();
  const heading = /^heading(?:\s*|_20_)(\d)$/.exec(style);
  if (heading) return t('Titre {n}', { n: heading[1] });
  if (style === 'title') return t('Titre du document');
  if (style === 'subtitle') return t('Sous-titre');
  return withSpaces(name);
}

const plain = (name: string) => withSpaces(name).replace(/\s+/g, '').toLowerCase();

/** Whether two names, as written in a document or as shown to the user, mean one style. */
export function sameStyle(one: string, other: string): boolean {
  const [first, second] = [plain(one), plain(other)];
  return first === second || plain(styleLabel(one)) === second || first === plain(styleLabel(other));
}
