/*
 * Writes the outcome of a page's flow into a copy of the page, as text edits, object places, moves
 * of rules and offsets of pictures. Paragraph pushes are totals that replace what an edit holds,
 * while asides and the moves of drawings are steps added to what is stored, so applying one flow
 * twice would shift those twice. Text comes first, then objects, then drawings, and carryAlong
 * receives the page with all of that already in it.
 */
import { compact, unlessEmpty } from '../../../shared/compact';
import type { PageRef } from '../../document/pageRef';
import { centerOf, type Point } from '../../geometry/geometry';
import { blankEdit, isChanged as isEdited } from '../../pageObjects/objectEdit';
import { isNoop, makeEdit } from '../../text/edits/makeEdit';
import { flowingObjects } from './arrivedTexts';
import { carryAlong, type OnPage } from './carryAlong';
import { moveInRows } from './movedRows';
import type { PageFlow } from './pageFlow';

/** With its paragraphs where they make room for each other, and what lies on them. */
export function pushedPage(page: PageRef, flow: PageFlow, onPage: OnPage): PageRef {
  const { blocks, pushed, asides } = flow;
  const edits = new Map(page.textEdits.map(edit => [edit.id, edit]));
  let isChanged = false;
  for (const block of blocks) {
    const edit = edits.get(block.key);
    const push = pushed.get(block.key);
    const aside = asides.get(block.key);
    // Without an entry in pushed a paragraph is left alone, even if it has an aside. With a stored
    // push of 12 and a new one of 12, only an aside makes it worth writing.
    if (push === undefined || (push === (edit?.style?.pushed ?? 0) && !aside)) continue;
    const { pushed: _, ...others } = edit?.style ?? {};
    // A push of 0 is stored as no push at all, and a style left without keys as undefined, so that
    // a paragraph back in its place can lose its edit below.
    const style = push ? { ...others, pushed: push } : others;
    const next = makeEdit(block, edit, {
      style: Object.keys(style).length ? style : undefined,
      ...(aside && { offset: moveBy(edit?.offset ?? [0, 0], aside) }),
    });
    if (isNoop(next, block)) edits.delete(block.key);
    else edits.set(block.key, next);
    isChanged = true;
  }
  const { flows, moved } = flowingObjects(flow);
  const objects = page.objects.some(flows) ? page.objects.map(moved) : page.objects;
  // Compared by identity: an object counts as moved only if it was replaced, and otherwise the
  // page keeps its own list.
  const isMoved = objects.some((object, at) => object !== page.objects[at]);
  const written = isChanged ? { ...page, textEdits: [...edits.values()] } : page;
  return carryAlong(withDrawings(isMoved ? { ...written, objects } : written, flow), flow, onPage);
}

/**
 * Moves are keyed by the drawing's rect as text, which stays the same however far the drawing has
 * gone, so each new step finds the earlier total.
 */
function withDrawings(page: PageRef, { drawings }: PageFlow): PageRef {
  if (!drawings.length) return page;
  const moves = new Map(page.movedRules?.map(move => [String(move.zone), move]));
  const edits = new Map(page.objectEdits.map(edit => [edit.id, edit]));
  for (const { rect, images, by, aside = NOWHERE, parts } of drawings) {
    const before = moves.get(String(rect));
    const now = moveBy(before?.by ?? NOWHERE, by);
    const inColumn = moveBy(before?.aside ?? NOWHERE, aside);
    const grown = unlessEmpty(parts ?? before?.parts ?? []);
    // A stored move of [0, -20] and a step of [0, 20] add up to nothing, so the entry goes, unless
    // parts still have to be kept. A step without parts keeps the former ones.
    if (Math.hypot(...now) < 0.01 && !grown) moves.delete(String(rect));
    else
      moves.set(
        String(rect),
        compact({ zone: rect, by: now, aside: inColumn.some(Boolean) ? inColumn : undefined, parts: grown }),
      );
    for (const { key, rect } of images) {
      const edit = edits.get(key) ?? blankEdit(key);
      edits.set(key, { ...edit, offset: moveBy(edit.offset, moveInRows(centerOf(rect), { by, parts, before })) });
    }
  }
  const { movedRules: _, ...rest } = page;
  return compact({
    ...rest,
    objectEdits: [...edits.values()].filter(isEdited),
    movedRules: unlessEmpty([...moves.values()]),
  });
}

const NOWHERE: Point = [0, 0];

const moveBy = ([x, y]: Point, [dx, dy]: Point): Point => [x + dx, y + dy];
