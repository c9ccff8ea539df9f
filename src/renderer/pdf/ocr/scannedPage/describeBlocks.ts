import type { Matrix } from '../../../../core/document/geometry';
import type { GrayImage } from '../../../../core/ocr/picture/grayImage';
import {
  type InkMask,
  type InkTone,
  inkIn,
  inkToneIn,
  overlap,
  strokeWidth,
  thinned,
} from '../../../../core/ocr/picture/ink';
import { surround } from '../../../../core/ocr/picture/pixelBox';
import type { ReadLine } from '../../../../core/ocr/reading/groupLines';
import type { ScanInfo } from '../../../../core/text/scans/scanInfo';
import { least } from '../../../../shared/least';
import { type Candidate, candidates } from './candidates';
import { describeLook } from './describeLook';
import { drawnWords, type Face, fitted } from './faces';

export interface ReadPicture {
  image: GrayImage;
  /** The same in its colours. */
  canvas: OffscreenCanvas;
  toPage: Matrix;
}

/** A paragraph with its look. */
export interface DescribedBlock {
  /** Its rank among all that were read on the page. */
  number: number;
  text: string;
  scan: ScanInfo;
}

interface Match extends Face {
  score: number;
}

export interface Line extends ReadLine {
  text: string;
  /** The words that are compared with fonts: some tell as much as all. */
  sample: ReadLine['words'];
  mask: InkMask;
}

export interface Block {
  number: number;
  lines: Line[];
  tone: InkTone;
  letters: number;
  longest: Line;
}

const LETTERS_IN_SAMPLE = 30;
const LINES_FOR_BLEED = 9;
const MOST_THINNING = 2;
/** By how much the widths of words may differ more than in the family that fits best. */
const MOST_MISFIT = 0.01;
/** A bold or an italic face has to be so much more alike. */
const UNUSUAL = 0.95;
/** As much as in the first block of a family, or nearly so. */
const LIKE_BEFORE = 0.85;
/** Documents have few: those found already are tried first. */
const FAMILIES_OF_PAGE = 2;
const STYLES = [
  { bold: false, italic: false },
  { bold: true, italic: false },
  { bold: false, italic: true },
  { bold: true, italic: true },
];

/** In a worker: finds the font of each block, its size and its colours. */
export function describeBlocks(picture: ReadPicture, groups: readonly (readonly ReadLine[])[]): DescribedBlock[] {
  const families = candidates();
  const blocks = groups.flatMap((group, number) => blockOf(picture.image, group, number));
  const lines = blocks.flatMap(block => block.lines);
  const everyFace = families.flatMap(family => STYLES.map((style): Face => ({ family, ...style })));
  const bleed = bleedOf(lines, everyFace);
  const radius = Math.min(MOST_THINNING, Math.round(bleed / 2));
  for (const { mask } of lines) mask.data = thinned(mask, radius);

  /** By how alike they look, the best first. Each family and style has its own proportions: only what fits is drawn. */
  function matches({ sample, mask, ...line }: Line, among: readonly Candidate[]): Match[] {
    const fits = among.flatMap(family =>
      STYLES.map(style => ({ family, ...style, ...fitted(sample, { family, ...style }, bleed) })),
    );
    const least = Math.min(...fits.map(({ misfit }) => misfit));
    return fits
      .filter(({ size, misfit }) => size > 0 && misfit <= least + MOST_MISFIT)
      .map(({ size, ...face }) => ({
        ...face,
        score:
          overlap(mask.data, drawnWords(sample, mask, face, size, baseOf(line))) *
          (face.bold ? UNUSUAL : 1) *
          (face.italic ? UNUSUAL : 1),
      }))
      .sort((a, b) => b.score - a.score);
  }

  const known = new Map<Candidate, { weight: number; score: number }>();
  const byWeight = () => [...known].sort(([, a], [, b]) => b.weight - a.weight).map(([family]) => family);
  const found = blocks
    .toSorted((a, b) => b.letters - a.letters)
    .flatMap(block => {
      const [likely] = matches(block.longest, byWeight().slice(0, FAMILIES_OF_PAGE));
      const isSure = likely && likely.score >= LIKE_BEFORE * (known.get(likely.family)?.score ?? 1);
      const best = isSure ? likely : matches(block.longest, families)[0];
      if (!best) return [];
      const { weight, score } = known.get(best.family) ?? { weight: 0, score: best.score };
      known.set(best.family, { weight: weight + block.letters * best.score, score });
      return [{ block, best }];
    });
  const [dominant] = byWeight();

  return found
    .sort((a, b) => a.block.number - b.block.number)
    .flatMap(({ block, best }) => {
      const [own] = !dominant || best.family === dominant ? [best] : matches(block.longest, [dominant]);
      const isDominant = own && own.score >= best.score * toleranceFor(block.letters);
      const { family, bold, italic } = isDominant ? own : best;
      const faces = block.lines.map((line): Face => {
        const isBold = line === block.longest ? bold : (matches(line, [family])[0]?.bold ?? bold);
        return { family, bold: isBold, italic };
      });
      const scan = describeLook(picture, block, faces, bleed);
      return scan ? [{ number: block.number, text: block.lines.map(({ text }) => text).join('\n'), scan }] : [];
    });
}

function blockOf(image: GrayImage, group: readonly ReadLine[], number: number): Block[] {
  const tone = inkToneIn(image, surround(group.map(boxOf)));
  const lines = group.map((line): Line => {
    const sample = sampleOf(line.words);
    const mask = inkIn(image, boxOf({ words: sample }), tone);
    return { ...line, text: line.words.map(({ text }) => text).join(' '), sample, mask };
  });
  const letters = lines.map(({ text }) => text.match(/[\p{L}\p{N}]/gu)?.length ?? 0).reduce((a, b) => a + b);
  // A fragment of a logo, or a sign.
  if (letters < 2) return [];
  return [{ number, lines, tone, letters, longest: least(lines, ({ text }) => -text.length) as Line }];
}

/** From its end: the beginning of a paragraph may be bold. */
function sampleOf(words: ReadLine['words']) {
  let letters = 0;
  const first = words.findLastIndex(({ text }) => (letters += text.length) >= LETTERS_IN_SAMPLE);
  return words.slice(Math.max(0, first));
}

const toleranceFor = (letters: number) => (letters >= 15 ? 0.94 : letters >= 8 ? 0.9 : 0.82);

export const boxOf = ({ words }: Pick<ReadLine, 'words'>) => surround(words.map(({ bbox }) => bbox));

export function baseOf({ baseline: { x0, y0, x1, y1 } }: Pick<ReadLine, 'baseline'>) {
  const slope = (y1 - y0) / (x1 - x0 || 1);
  return (x: number) => y0 + slope * (x - x0);
}

/** By how much strokes are wider on the scan than they were printed. Proportions alone tell the font of a long line. */
function bleedOf(lines: readonly Line[], faces: readonly Face[]): number {
  const longest = lines.toSorted((a, b) => b.text.length - a.text.length).slice(0, LINES_FOR_BLEED);
  const differences = longest.flatMap(({ sample, mask, ...line }) => {
    const fits = faces.map(face => ({ face, ...fitted(sample, face, 0) }));
    const best = least(fits, ({ misfit }) => misfit);
    if (!best?.size) return [];
    const data = drawnWords(sample, mask, best.face, best.size, baseOf(line));
    return [strokeWidth(mask) - strokeWidth({ ...mask, data })];
  });
  return Math.max(0, differences.sort((a, b) => a - b)[differences.length >> 1] ?? 0);
}
