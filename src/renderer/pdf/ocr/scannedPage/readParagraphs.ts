import { invertMatrix, multiplyMatrices } from '../../../../core/document/geometry';
import { writesWithoutSpaces } from '../../../../core/ocr/languages/ocrLanguages';
import { inkToneIn } from '../../../../core/ocr/picture/ink';
import { skewOf, turned } from '../../../../core/ocr/picture/pagePicture';
import { cellAt, eraseTableLines, findRuledTables } from '../../../../core/ocr/picture/ruledTables';
import { groupLines } from '../../../../core/ocr/reading/groupLines';
import { joinCjkWords } from '../../../../core/ocr/reading/joinCjkWords';
import { type LanguagesToRead, recognizeText } from '../../../../core/ocr/reading/recognizeText';
import type { ReadPicture } from '../../../../core/ocr/reading/tesseract';
import type { DrawnPicture } from '../drawnPicture';
import { describeBlocks } from './describeBlocks';

/** In a worker: what a scan says, in paragraphs, and what they look like. */
export async function readParagraphs(read: ReadPicture, picture: DrawnPicture, languages: LanguagesToRead) {
  const { matrix, size } = turned(picture, 0, skewOf(picture));
  const image = picture.draw(matrix, size);
  const tables = findRuledTables(image, picture.dpi);
  eraseTableLines(image, tables);
  const { lines, codes } = await recognizeText(read, { image, dpi: picture.dpi, layout: 'block' }, languages);
  const isJoined = writesWithoutSpaces(codes.join('+'));
  const written = lines.map(({ baseline, words }) => {
    const withText = words.filter(({ text }) => text);
    return { baseline, words: isJoined ? joinCjkWords(withText) : withText };
  });
  const groups = groupLines(written, {
    cellAt: box => cellAt(tables, box),
    groundAt: box => inkToneIn(image, box).ground,
  });
  const toPage = multiplyMatrices(invertMatrix(matrix), picture.toPage);
  return describeBlocks({ image, canvas: picture.turned(matrix, size), toPage }, groups);
}
