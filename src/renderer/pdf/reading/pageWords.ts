// The text of a page as comments and bookmarks take it: that of its file, and words that were recognised on its picture.
import type { TextMark } from '../../../core/comments/annotation';
import type { PageRef } from '../../../core/document/pageRef';
import { intersect } from '../../../core/geometry/geometry';
import { readingTurn } from '../../../core/ocr/words/ocrLines';
import { wordsLeft } from '../../../core/text/scans/wordsLeft';
import type { TextPiece } from '../../../core/text/textPiece';
import { textViewFor } from '../editing/pageView';
import type { DocumentSource } from '../opening/source';
import { textPieces, textUnder } from './pageText';

interface Sheet {
  page: PageRef;
  source: DocumentSource;
}

/** In its order. None where it can't be read. */
export async function piecesOn({ page, source }: Sheet): Promise<TextPiece[]> {
  const rotation = readingTurn(page.ocrWords);
  const words = wordsLeft(page).map(({ rect }): TextPiece => ({ rect, rotation }));
  try {
    const { pdf, pageIndex } = await textViewFor(page, source);
    return [...(await textPieces(pdf, pageIndex)), ...words];
  } catch {
    return words;
  }
}

/** Empty where there is none, or none that can be read. */
export async function wordsUnder({ page, source }: Sheet, { quads, rotation }: Pick<TextMark, 'quads' | 'rotation'>) {
  const text = await textViewFor(page, source)
    .then(({ pdf, pageIndex }) => textUnder(pdf, pageIndex, quads, rotation))
    .catch(() => '');
  const isUnder = ({ rect }: { rect: TextPiece['rect'] }) => quads.some(quad => intersect(quad, rect));
  return (
    text ||
    wordsLeft(page)
      .filter(isUnder)
      .map(word => word.text)
      .join(' ')
  );
}
