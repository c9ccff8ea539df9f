/*
 * Straightens the picture of a page, has its text recognised, groups the lines into paragraphs and
 * describes how each one looks. Recognition, fonts and colours all work in the pixels of the
 * straightened picture, and only `toPage` leads back to the page. Paragraphs without a matching
 * font or look are dropped on the way, while the others keep their numbers.
 */
import { IDENTITY, invertMatrix, multiplyMatrices } from '../../../../core/geometry/geometry';
import { writesWithoutSpaces } from '../../../../core/ocr/languages/ocrLanguages';
import { findDarkBoxes, withoutDarkBoxes } from '../../../../core/ocr/picture/darkBoxes';
import { reduceGray } from '../../../../core/ocr/picture/grayImage';
import { inkToneIn, strokeWidth } from '../../../../core/ocr/picture/ink';
import { skewOf, turned } from '../../../../core/ocr/picture/pagePicture';
import { cellAt, takeOutRules } from '../../../../core/ocr/picture/ruledTables';
import { groupLines } from '../../../../core/ocr/reading/groupLines';
import { joinCjkWords } from '../../../../core/ocr/reading/joinCjkWords';
import { type LanguagesToRead, recognizeText } from '../../../../core/ocr/reading/recognizeText';
import type { ReadPicture } from '../../../../core/ocr/reading/tesseract';
import { fitIntoTable } from '../../../../core/text/scans/fitIntoTable';
import type { ScanInfo } from '../../../../core/text/scans/scanInfo';
import type { DrawnPicture } from '../drawnPicture';
import { describeLook } from './describeLook';
import { findFonts } from './findFonts';
import { inkedBlocks } from './inkedBlocks';

export interface ReadParagraph {
  /** The same number at each reading of the page. */
  number: number;
  text: string;
  scan: ScanInfo;
}

/** In a worker: what a scan says, in paragraphs, and what they look like. */
export async function readParagraphs(
  read: ReadPicture,
  picture: DrawnPicture,
  languages: LanguagesToRead,
): Promise<ReadParagraph[]> {
  const asItLies = picture.draw(IDENTITY, picture);
  // The skew is measured on the grey picture just drawn, merely reduced, so the page isn't drawn
  // again for it.
  const skew = skewOf({ ...picture, draw: (_, reduced) => reduceGray(asItLies, reduced) });
  const { matrix, size } = turned(picture, 0, skew);
  const image = skew ? picture.draw(matrix, size) : asItLies;
  const tables = takeOutRules(image, picture.dpi);
  const bars = findDarkBoxes(image, picture.dpi);
  // Only recognition gets the picture without dark boxes. Grounds, ink and colours are read from
  // `image`, where the boxes still have their own shade.
  const light = bars.length ? withoutDarkBoxes(image, bars) : image;
  const { lines, codes } = await recognizeText(read, { image: light, dpi: picture.dpi, layout: 'block' }, languages);
  const isJoined = writesWithoutSpaces(codes.join('+'));
  const written = lines.map(({ baseline, words }) => {
    const withText = words.filter(({ text }) => text);
    return { baseline, words: isJoined ? joinCjkWords(withText) : withText };
  });
  const groups = groupLines(written, {
    cellAt: box => cellAt(tables, box),
    groundAt: box => inkToneIn(image, box).ground,
    bars,
  });
  const { found, bleed } = findFonts(inkedBlocks(image, groups));
  // The canvas is turned by the same matrix and size as `image`, so a box found in one fits the
  // other. `toPage` has to undo that turn before the picture's own way to the page applies.
  const scan = {
    canvas: picture.turned(matrix, size),
    image,
    toPage: multiplyMatrices(invertMatrix(matrix), picture.toPage),
    bleed,
  };
  const paragraphs = found.flatMap(({ block, faces }) => {
    const look = describeLook(scan, { block, faces });
    // One row for each entry of `scan.lines`, in the same order, since both come from
    // `block.lines`.
    const text = block.lines.map(({ text }) => text).join('\n');
    return look ? [{ number: block.number, text, scan: look, stroke: strokeWidth(block.longest.mask) }] : [];
  });
  // All paragraphs are passed at once, and `stroke` is there only for this step: it is left out of
  // the result.
  return fitIntoTable(paragraphs).map(({ number, text, scan }) => ({ number, text, scan }));
}
