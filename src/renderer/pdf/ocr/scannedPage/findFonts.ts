import { overlap, strokeWidth, thinned } from '../../../../core/ocr/picture/ink';
import { least } from '../../../../shared/least';
import { type Candidate, candidates } from './candidates';
import { drawnSample, type Face, fitted } from './faces';
import type { InkedBlock, InkedLine } from './inkedBlocks';

export interface BlockInFaces {
  block: InkedBlock;
  /** The faces of its lines: one family, upright or italic. */
  faces: readonly Face[];
}

interface Match extends Face {
  /** From 0 to 1. */
  score: number;
}

const STYLES = [
  { bold: false, italic: false },
  { bold: true, italic: false },
  { bold: false, italic: true },
  { bold: true, italic: true },
];

const LINES_FOR_BLEED = 9;
const MOST_THINNING = 2;
/**
 * By how much the widths of words may differ more than in the best face. Only faces whose proportions are right are
 * drawn.
 */
const MOST_MISFIT = 0.01;
/** A bold or an italic face has to be so much more alike. */
const UNUSUAL = 0.95;
/** Documents have few families: those found already are tried first. */
const FAMILIES_OF_PAGE = 2;
/** As alike as the first block in this family, or nearly so. */
const LIKE_BEFORE = 0.85;

/** Between the strokes of two lines in one face: in bold they are half as wide again. */
const LIKE_WEIGHT = 0.15;

/** Finds the fonts that look most like those of a scan. `bleed` is by how much its ink has spread, in pixels. */
export function findFonts(blocks: readonly InkedBlock[]): { found: BlockInFaces[]; bleed: number } {
  const families = candidates();
  const lines = blocks.flatMap(block => block.lines);
  const bleed = bleedOf(lines, families);
  const radius = Math.min(MOST_THINNING, Math.round(bleed / 2));
  const inks = new Map(lines.map(({ mask }) => [mask, thinned(mask, radius)]));

  /** The best first. */
  function matches({ sample, mask, baseline }: InkedLine, among: readonly Candidate[]): Match[] {
    const fits = facesOf(among).map(face => ({ face, ...fitted(sample, face, bleed) }));
    const limit = Math.min(...fits.map(({ misfit }) => misfit)) + MOST_MISFIT;
    return fits
      .filter(({ size, misfit }) => size > 0 && misfit <= limit)
      .map(({ face, size }) => {
        const likeness = overlap(inks.get(mask) ?? mask.data, drawnSample({ sample, mask, baseline }, face, size));
        return { ...face, score: likeness * UNUSUAL ** (Number(face.bold) + Number(face.italic)) };
      })
      .sort((a, b) => b.score - a.score);
  }

  const known = new Map<Candidate, { weight: number; score: number }>();
  const byWeight = () => [...known].sort(([, a], [, b]) => b.weight - a.weight).map(([family]) => family);
  const bests = new Map<InkedBlock, Match>();
  for (const block of blocks.toSorted((a, b) => b.letters - a.letters)) {
    const [likely] = matches(block.longest, byWeight().slice(0, FAMILIES_OF_PAGE));
    const isSure = likely && likely.score >= LIKE_BEFORE * (known.get(likely.family)?.score ?? 1);
    const best = isSure ? likely : matches(block.longest, families)[0];
    if (!best) continue;
    const { weight, score } = known.get(best.family) ?? { weight: 0, score: best.score };
    known.set(best.family, { weight: weight + block.letters * best.score, score });
    bests.set(block, best);
  }

  const [dominant] = byWeight();
  const found = blocks.flatMap(block => {
    const best = bests.get(block);
    if (!best) return [];
    const [usual] = dominant && dominant !== best.family ? matches(block.longest, [dominant]) : [];
    const { family, bold, italic } = usual && usual.score >= best.score * toleranceFor(block.letters) ? usual : best;
    const weightOf = ({ sample, mask }: InkedLine) =>
      strokeWidth(mask) / fitted(sample, { family, bold, italic }, bleed).size;
    const usualWeight = weightOf(block.longest);
    const faces = block.lines.map((line): Face => {
      const isAlike = Math.abs(weightOf(line) / usualWeight - 1) < LIKE_WEIGHT;
      return { family, bold: isAlike ? bold : (matches(line, [family])[0]?.bold ?? bold), italic };
    });
    return [{ block, faces }];
  });
  return { found, bleed };
}

/** How much less alike the family of most of the page may be: a few letters tell little. */
const toleranceFor = (letters: number) => (letters >= 15 ? 0.94 : letters >= 8 ? 0.9 : 0.82);

const facesOf = (families: readonly Candidate[]) =>
  families.flatMap(family => STYLES.map((style): Face => ({ family, ...style })));

/** By how much strokes are wider than they were printed. The proportions of a long line tell its font well enough. */
function bleedOf(lines: readonly InkedLine[], families: readonly Candidate[]): number {
  const longest = lines.toSorted((a, b) => b.text.length - a.text.length).slice(0, LINES_FOR_BLEED);
  const differences = longest.flatMap(line => {
    const fits = facesOf(families).map(face => ({ face, ...fitted(line.sample, face, 0) }));
    const best = least(fits, ({ misfit }) => misfit);
    if (!best?.size) return [];
    const data = drawnSample(line, best.face, best.size);
    return [strokeWidth(line.mask) - strokeWidth({ ...line.mask, data })];
  });
  return Math.max(0, differences.sort((a, b) => a - b)[differences.length >> 1] ?? 0);
}
