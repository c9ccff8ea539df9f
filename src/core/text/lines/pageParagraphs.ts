import { drawnLines } from '../drawnLines';
import type { PageText } from '../pageText';
import { buildLines } from './buildLines';
import { paragraphsOf } from './paragraphs';

/** The paragraphs of a page's visible text, in the order of its content. */
export const pageParagraphs = (text: PageText) => paragraphsOf(buildLines(text.runs), () => drawnLines(text));
