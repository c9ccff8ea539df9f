import { t } from '../../i18n';
import type { Inspection } from '../../standards/inspection/inspection';
import type { CheckResult } from './checkResult';
import { line } from './line';
import { readPages } from './pageTexts';

const MOST_PAGES = 8;

export function pageLines(seen: Inspection, isTagged: boolean): CheckResult[] {
  const { imageOnly, untaggedText } = readPages(seen, isTagged);
  const scanned = imageOnly.length
    ? line(
        'scanned',
        'fail',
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

export const pagesList = (pages: readonly number[]) =>
  pages.slice(0, MOST_PAGES).join(', ') + (pages.length > MOST_PAGES ? '…' : '');
