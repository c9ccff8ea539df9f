import { isName } from '../content/operands';
import { CONSTRUCTING, PAINTING, PathBounds } from '../content/paths';
import { changedSpace, drawnBox, innerSpace } from '../content/spaces';
import { clampInto } from '../geometry/boxes';
import { IDENTITY, type Matrix, type Rect, shareInside } from '../geometry/geometry';
import { boundsOfInk, inkOfGlyph } from '../text/glyphs/inkOfGlyph';
import { formId } from '../text/glyphs/operations';
import type { ContentText, PageText, ShownItem } from '../text/pageText';

/** Of its ink: where more of a letter is seen, a zone on that takes it out anyway. */
const SEEN_SHARE = 0.2;

interface State {
  ctm: Matrix;
  clip?: Rect | undefined;
}

/**
 * The letters that are cut off at the edges of what shows the removed ones. A table may hold all of a text that is too
 * long for its cell: a zone on the cell would leave the end, which nobody sees but everybody can copy.
 */
export function cutOffLetters({ streams }: PageText, removed: ReadonlySet<ShownItem>): ShownItem[] {
  const cells = new Map<string, { hidden: ShownItem[]; hasLost: boolean }>();

  function walk(content: ContentText, begin: State) {
    let state = { ...begin };
    const saved: State[] = [];
    let path: PathBounds | undefined;
    let isClip = false;
    for (const [index, operation] of content.ops.entries()) {
      const { op, args } = operation;
      if (CONSTRUCTING.has(op)) {
        path ??= new PathBounds();
        path.add(operation, state.ctm);
        isClip ||= op === 'W' || op === 'W*';
      } else if (PAINTING.has(op)) {
        if (path && isClip) state.clip = state.clip ? clampInto(path.rect, state.clip) : path.rect;
        [path, isClip] = [undefined, false];
      } else if (op === 'q') saved.push({ ...state });
      else if (op === 'Q') state = saved.pop() ?? state;
      else if (op === 'cm') {
        state.ctm = changedSpace(operation, state.ctm);
      } else if (op === 'Do' && isName(args[0])) {
        const form = streams.get(formId(content, args[0].v, index));
        if (form) walk(form, stateIn(form, state));
      } else if (state.clip) look(content, index, state.clip);
    }
  }

  function look({ opText }: ContentText, index: number, clip: Rect) {
    const { items = [], style } = opText.get(index) ?? {};
    if (!style) return;
    const key = clip.map(Math.round).join();
    const cell = cells.get(key) ?? { hidden: [], hasLost: false };
    cells.set(key, cell);
    for (const item of items) {
      if (typeof item === 'number') continue;
      if (removed.has(item)) cell.hasLost = true;
      else if (shareInside(boundsOfInk(inkOfGlyph(item.glyph, style)), clip) < SEEN_SHARE) cell.hidden.push(item);
    }
  }

  walk(streams.get('') as ContentText, { ctm: IDENTITY });
  return [...cells.values()].flatMap(({ hidden, hasLost }) => (hasLost ? hidden : []));
}

function stateIn({ stream }: ContentText, { ctm, clip }: State): State {
  const inner = innerSpace(stream?.dict, ctm);
  const box = drawnBox(stream?.dict, inner);
  return { ctm: inner, clip: box && clip ? clampInto(box, clip) : (box ?? clip) };
}
