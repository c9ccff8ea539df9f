import type { ReadLine } from '../../../../core/ocr/reading/groupLines';
import { weightedMedian } from '../../../../shared/weightedMedian';
import { penOf } from '../../pictures/canvas';
import type { Candidate } from './candidates';
import { baseAt, type InkedLine } from './inkedBlocks';

export interface Face {
  family: Candidate;
  bold: boolean;
  italic: boolean;
}

type Words = ReadLine['words'];

/** At which texts are measured, in pixels. */
const MEASURED = 100;
const HALF = 128;

const pen = penOf(new OffscreenCanvas(1, 1));

function take({ family, bold, italic }: Face, size: number) {
  pen.font = `${italic ? 'italic ' : ''}${bold ? 700 : 400} ${size}px ${family.css}`;
  // The text that takes its place is written without.
  pen.fontKerning = 'none';
}

/** How far the ink of a text is from where it begins, for a size of 1. */
export function leftOf(text: string, face: Face): number {
  take(face, MEASURED);
  return -pen.measureText(text).actualBoundingBoxLeft / MEASURED;
}

/** Amounts are often read without their spaces. Then their height, which is less exact, tells another size. */
const AMOUNT = /^\d[\d.,]*$/;
const MOST_UNLIKE = 0.04;
/** Words that were misread, or are bold among others, differ from the rest. */
const MOST_OFF = 0.03;

/**
 * The size at which words are as wide as on the scan, whose ink has spread by `bleed`; 0 when nothing is drawn. `misfit` tells
 * how much their widths differ then, as a share: each family has its own proportions.
 */
export function fitted(words: Words, face: Face, bleed: number): { size: number; misfit: number } {
  take(face, MEASURED);
  const drawn = words.flatMap(({ text, bbox }) => {
    const ink = pen.measureText(text);
    const own = (ink.actualBoundingBoxLeft + ink.actualBoundingBoxRight) / MEASURED;
    const height = (ink.actualBoundingBoxAscent + ink.actualBoundingBoxDescent) / MEASURED;
    const onScan = bbox.x1 - bbox.x0 - bleed;
    const byHeight = (bbox.y1 - bbox.y0 - bleed) / height;
    return own > 0 && onScan > 0 ? [{ own, onScan, size: onScan / own, byHeight }] : [];
  });
  if (!drawn.length) return { size: 0, misfit: 1 };
  const middle = weightedMedian(drawn.map(({ size, own }) => [size, own]));
  const alike = drawn.filter(({ size }) => Math.abs(size - middle) <= MOST_OFF * middle);
  const sum = (words: typeof drawn, part: 'own' | 'onScan') => words.reduce((sum, word) => sum + word[part], 0);
  const byWidth = sum(alike, 'onScan') / sum(alike, 'own');
  const byHeight = weightedMedian(drawn.map(word => [word.byHeight, word.own]));
  const isMisread = words.every(({ text }) => AMOUNT.test(text)) && Math.abs(byWidth / byHeight - 1) > MOST_UNLIKE;
  const size = isMisread ? byHeight : byWidth;
  const off = drawn.reduce((sum, word) => sum + word.own * Math.min(MOST_OFF, Math.abs(word.size / size - 1)), 0);
  return { size, misfit: off / sum(drawn, 'own') };
}

/** The sample of a line, drawn where it lies on the scan: a byte for each pixel of its mask. */
export function drawnSample(
  { sample, mask, baseline }: Pick<InkedLine, 'sample' | 'mask' | 'baseline'>,
  face: Face,
  size: number,
): Uint8Array {
  const { x, y, width, height } = mask;
  const { canvas } = pen;
  if (canvas.width < width || canvas.height < height) {
    canvas.width = Math.max(width, canvas.width);
    canvas.height = Math.max(height, canvas.height);
  }
  pen.clearRect(0, 0, width, height);
  take(face, size);
  for (const { text, bbox } of sample) {
    const { actualBoundingBoxLeft } = pen.measureText(text);
    pen.fillText(text, bbox.x0 - x + actualBoundingBoxLeft, baseAt({ baseline }, bbox.x0) - y);
  }
  const pixels = new Uint32Array(pen.getImageData(0, 0, width, height).data.buffer);
  const drawn = new Uint8Array(pixels.length);
  for (let at = 0; at < pixels.length; at++) drawn[at] = (pixels[at] as number) >>> 24 > HALF ? 1 : 0;
  return drawn;
}
