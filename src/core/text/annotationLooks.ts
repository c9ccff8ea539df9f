import { appearancesOf } from '../content/resources';
import { annotations, type PageAnnotation } from '../pdf/annotations';
import { inheritedAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { longText } from '../pdf/streams/streamBytes';
import { asPage } from './asPage';
import { plainLines } from './plainText';

const bare = (text = '') => text.replace(/\s/g, '');

/** What annotations show in words without saying it: stamps, signatures and buttons do. */
export const textsOfLooks = (page: PDFPage): (PageAnnotation & { text: string })[] =>
  annotations(page).flatMap(annotation => {
    const { dict } = annotation;
    const text = appearancesOf(dict)
      .flatMap(look => plainLines(asPage(page, look)))
      .join('\n');
    const isSaid = ['V', 'Contents'].some(key => bare(longText(inheritedAt(dict, key))) === bare(text));
    return isSaid || !bare(text) ? [] : { ...annotation, text };
  });
