// Words under a black box stay under it: their paragraphs go where the box goes, or stay with it.

import { isWithin } from '../../geometry/boxes';
import { centerOf, inflate, isInRect, type Rect } from '../../geometry/geometry';
import type { CoveredText } from '../../pageObjects/coveredTexts';
import type { TextBlock } from '../../text/lines/textBlocks';
import type { FlowingDrawing } from './drawnAround';

/** What moves by the same length: paragraphs and drawings, by their keys. */
export interface Bound {
  keys: ReadonlySet<string>;
  /** What covers them can't move. */
  stays: boolean;
}

interface Flowing {
  drawings: readonly FlowingDrawing[];
  /** The paragraphs that can move as the drawings do. */
  moving: readonly TextBlock[];
}

/** Also answers the drawings as they then belong to their text. */
export function boundByCovers(
  covered: readonly CoveredText[],
  blocks: readonly TextBlock[],
  { drawings, moving }: Flowing,
  drawingOf: (cover: Rect) => FlowingDrawing,
) {
  const flowing = { drawings: [...drawings], moving };
  const ofRuns = new Map(blocks.flatMap(block => block.runs.map(run => [run, block] as const)));
  const under = new Map<FlowingDrawing | undefined, Set<TextBlock>>();
  for (const { run, cover, isPath } of covered) {
    const block = ofRuns.get(run);
    const isOn = ({ drawing: { rect } }: FlowingDrawing) => isWithin(cover, inflate(rect, 0.1));
    const own = flowing.drawings.find(drawing => !drawing.inside.size && isOn(drawing));
    let drawing = own ?? flowing.drawings.find(isOn);
    // It belongs to its text rather than to the table or the background on which both lie.
    if (drawing?.inside.size && isPath && block && !isInRect(centerOf(block.bbox), cover)) {
      drawing = drawingOf(cover);
      flowing.drawings.push(drawing);
    }
    if (block) under.set(drawing, (under.get(drawing) ?? new Set()).add(block));
  }
  const bounds: Bound[] = [];
  const fixed = new Set<FlowingDrawing>();
  const owners = new Map<FlowingDrawing, string>();
  for (const [drawing, texts] of under) {
    const keys = new Set([...texts].map(({ key }) => key));
    const stays = !drawing || [...texts].some(block => !flowing.moving.includes(block));
    if (drawing && stays) fixed.add(drawing);
    else if (drawing?.inside.size) keys.add(drawing.key);
    else if (drawing) owners.set(drawing, [...keys][0] as string);
    bounds.push({ keys, stays });
  }
  const bound = flowing.drawings.flatMap((drawing): FlowingDrawing[] => {
    const on = owners.get(drawing);
    return fixed.has(drawing) ? [] : [on === undefined ? drawing : { ...drawing, on }];
  });
  return { bounds, drawings: bound };
}

/** Changes the pushes so that what is bound moves together: as far as the one that moves least. */
export function pushTogether(
  bounds: readonly Bound[],
  pushed: Map<string, number>,
  /** Without its push: by the space before it. */
  moveOf: (key: string) => number,
) {
  // Each round may loosen what an earlier one has joined, but everything only comes nearer to its place.
  for (let round = 0; round <= bounds.length; round++) {
    for (const { keys, stays } of bounds) {
      const own = [...keys].filter(key => pushed.has(key));
      const least = Math.max(...own.map(moveOf));
      const target = stays ? 0 : Math.max(least, Math.min(...own.map(key => moveOf(key) + (pushed.get(key) ?? 0))));
      for (const key of own) pushed.set(key, Math.max(0, target - moveOf(key)));
    }
  }
}
