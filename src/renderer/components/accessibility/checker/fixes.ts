import type { CheckResult, FixKey } from '../../../../core/checker/checkResult';
import { LANGUAGES, lang, t } from '../../../i18n';

/** The words of their buttons. */
export const FIX_LABEL: Readonly<Record<FixKey, string>> = {
  tag: t('Baliser'),
  // The language of the window, where the text doesn't tell its own.
  language: LANGUAGES.find(({ code }) => code === lang)?.label ?? '',
  title: t('Nom du fichier'),
  displayTitle: t('Afficher'),
  altText: t('Décrire…'),
  ocr: t('Lancer l’OCR'),
  bookmarks: t('Signets…'),
  tooltips: t('Baliser'),
  fonts: t('Incorporer'),
};

/** What is mended without a question to the user. */
const AT_ONCE: readonly (FixKey | undefined)[] = ['tag', 'language', 'title', 'displayTitle', 'tooltips', 'fonts'];

/** For « Tout corriger », in the order of the results. */
export function fixableKeys(results: readonly CheckResult[]): FixKey[] {
  const wanted = results.flatMap(({ status, fix }) => (status !== 'ok' && fix && AT_ONCE.includes(fix) ? fix : []));
  // Tags name the fields too: who refuses them is not asked again.
  return [...new Set(wanted)].filter(key => key !== 'tooltips' || !wanted.includes('tag'));
}
