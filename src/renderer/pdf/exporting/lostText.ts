import { pageSpans } from '../../../core/document/pageSpans';
import type { Rect } from '../../../core/geometry/geometry';
import { t } from '../../i18n';

/** Where an export lacks a text of a page, in whose space it is: nobody can read that, unless it only runs in a slant. */
export interface LostArea {
  rect: Rect;
  isSlanted?: true;
}

/** By the indexes of the pages. One that is a picture has no areas: who has looked for its text knows that it has none. */
export type LostText = readonly (readonly [pageIndex: number, areas: readonly LostArea[]])[];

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
  const pagesWith = (isLacking: (areas: readonly LostArea[]) => boolean) =>
    pageSpans(lost.flatMap(([index, areas]) => (isLacking(areas) ? (numbers?.[index] ?? index + 1) : [])));
  const slanted = pagesWith(areas => areas.some(area => area.isSlanted));
  const pages = pagesWith(areas => (areas.length ? areas.some(area => !area.isSlanted) : !isRecognised));
  const unread = isPictured
    ? t('texte illisible gardé en image, page(s) {pages}', { pages })
    : isRecognised
      ? t('texte illisible absent du fichier, page(s) {pages}', { pages })
      : t('texte illisible absent du fichier, page(s) {pages} : choisissez « Reconnaître le texte »', { pages });
  return [
    // Pictures show it as it was.
    slanted && !isPictured && t('texte en biais absent du fichier, page(s) {pages}', { pages: slanted }),
    pages && unread,
  ]
    .filter(Boolean)
    .join(' ; ');
}
