import { t } from '../i18n';
import type { Inspection } from '../standards/inspection/inspection';
import { pageOf, saysAny, type Tag, tagsOf } from '../standards/inspection/tags';
import type { CheckResult } from './checkResult';
import { line } from './line';
import { readPages } from './pageTexts';

const MOST_PAGES = 8;

export function pageLines(seen: Inspection, isTagged: boolean): CheckResult[] {
  const { imageOnly, untaggedText } = readPages(seen, isTagged);
  const described = describedPages(seen);
  const scanned = imageOnly.length
    ? line(
        'scanned',
        // The cover of a report has nothing to be recognised.
        imageOnly.every(page => described.has(page)) ? 'warning' : 'fail',
        t('Page(s) {pagesList} : image sans texte. Reconnaissez le texte (OCR) pour qu’il soit lu.', {
          pagesList: pagesList(imageOnly),
        }),
        'ocr',
      )
    : line('scanned', 'ok', t('Chaque page porte du texte.'));
  if (!isTagged) return [scanned];
  const untagged = untaggedText.length
    ? line(
        'untagged',
        'fail',
        t('Texte hors de la structure, page(s) {pagesList}.', { pagesList: pagesList(untaggedText) }),
        'tag',
      )
    : line('untagged', 'ok', t('Le texte est rattaché à la structure, le reste est marqué comme décor.'));
  return [scanned, untagged];
}

/** Pages whose pictures all say what they show. */
function describedPages(seen: Inspection): ReadonlySet<number> {
  const figures = seen.once(tagsOf).all.filter(({ type }) => type === 'Figure');
  const numberOf = (tag: Tag) => (pageOf(tag) ?? -1) + 1;
  const mute = new Set(figures.filter(tag => !saysAny(tag, 'Alt', 'ActualText')).map(numberOf));
  return new Set(figures.map(numberOf).filter(page => !mute.has(page)));
}

export const pagesList = (pages: readonly number[]) =>
  pages.slice(0, MOST_PAGES).join(', ') + (pages.length > MOST_PAGES ? '…' : '');
