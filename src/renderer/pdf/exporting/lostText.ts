import { pageSpans } from '../../../core/document/pageSpans';
import type { Rect } from '../../../core/geometry/geometry';
import { t } from '../../i18n';

/**
 * Where an export lacks text that nobody can read, by the indexes of the pages, in their own space. A page that is a picture has
 * no areas: who has looked for its text knows that it has none.
 */
export type LostText = readonly (readonly [pageIndex: number, areas: readonly Rect[]])[];

interface Export {
  /** The text of its pages has been recognised, as far as that was possible. */
  isRecognised: boolean;
  /** It has pictures of its pages: such text is seen all the same. */
  isPictured?: boolean | undefined;
  /** Of the pages, where they are some of a document. */
  numbers?: readonly number[];
}

/** What is missing, as a part of a sentence; empty when nothing is. */
export function describeLostText(lost: LostText, { isRecognised, isPictured, numbers }: Export): string {
  const missing = lost.filter(([, areas]) => areas.length > 0 || !isRecognised);
  if (missing.length === 0) return '';
  const pages = pageSpans(missing.map(([index]) => numbers?.[index] ?? index + 1));
  if (isPictured) return t('texte illisible gardé en image, page(s) {pages}', { pages });
  return isRecognised
    ? t('texte illisible absent du fichier, page(s) {pages}', { pages })
    : t('texte illisible absent du fichier, page(s) {pages} : choisissez « Reconnaître le texte »', { pages });
}
