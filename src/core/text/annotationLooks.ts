import { appearancesOf } from '../content/resources';
import { annotations } from '../pdf/annotations';
import { inheritedAt } from '../pdf/objects';
import type { PDFDict, PDFPage } from '../pdf/pdflib';
import { longText } from '../pdf/streamBytes';
import { asPage } from './asPage';
import { plainLines } from './plainText';

const bare = (text = '') => text.replace(/\s/g, '');

/** What annotations show in words without saying it: stamps, signatures and buttons do. */
export const textsOfLooks = (page: PDFPage): { dict: PDFDict; text: string }[] =>
  annotations(page).flatMap(({ dict }) => {
    const text = appearancesOf(dict)
      .flatMap(look => plainLines(asPage(page, look)))
      .join('\n');
    const isSaid = ['V', 'Contents'].some(key => bare(longText(inheritedAt(dict, key))) === bare(text));
    return isSaid || !bare(text) ? [] : { dict, text };
  });
