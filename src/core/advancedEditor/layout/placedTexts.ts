import { moveRect, type Point } from '../../geometry/geometry';
import { dropOf, type FlowStage } from './flowStage';
import type { PlacedParagraph } from './pageFlow';
import { downwards, extended, type Standing, standing } from './standing';

/** Where paragraphs stood when the editor was opened, and how far they have gone: those that flow, and footnotes that move. */
export function placesOf(
  { inputs, present, former, pushedBefore, risen, footTexts }: FlowStage,
  pushed: ReadonlyMap<string, number>,
  asides: ReadonlyMap<string, Point>,
) {
  const { edits } = inputs.before;
  const placeOf = (item: Standing, old: Standing): PlacedParagraph => {
    const dropBefore = dropOf(old, pushedBefore);
    const down = dropOf(item, pushed) - dropBefore;
    const { block } = item;
    const offset = edits.find(({ id }) => id === item.key)?.offset ?? [0, 0];
    const from = extended(moveRect(moveRect(block.bbox, offset), downwards(block, dropBefore)), block, old.grown);
    const [x, y] = Math.abs(down) < 0.01 ? [0, 0] : downwards(block, down);
    const [dx, dy] = asides.get(item.key) ?? [0, 0];
    return { block, from, by: [x + dx, y + dy], longer: item.grown - old.grown };
  };
  const feet = footTexts.filter(({ key, isGone }) => !isGone && risen.get(key));
  const feetBefore = standing(
    feet.map(({ block }) => block),
    inputs.before,
  );
  const { rule, down = 0, blocks: [highest] = [] } = inputs.notes ?? {};
  const ruleBy = rule && highest && downwards(highest, rule.down + (risen.get(highest.key) ?? down) - down);
  return {
    texts: present.flatMap(item => {
      const old = former.get(item.key);
      return old ? placeOf(item, old) : [];
    }),
    atFoot: [
      ...feet.map((item, at) => placeOf(item, feetBefore[at] ?? item)),
      // One that was added moves as a text does.
      ...(ruleBy && 'id' in rule.of
        ? [{ block: { ...highest, key: rule.of.id, bbox: rule.of.rect }, from: rule.of.rect, by: ruleBy, longer: 0 }]
        : []),
    ],
  };
}
