import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { freePlace, nextPlace } from '../../../../core/advancedEditor/additions/placeBox';
import type { Rect, Size } from '../../../../core/geometry/geometry';
import { say } from '../../../state/advancedEditor/editorUi';
import type { AppWindow } from '../../../window/appWindow';
import { boxesOn } from './changeBoxes';
import { lookAt } from './lookAt';
import { COVERS_TEXT } from './onItsPage';

const rectOf = ({ x, y, width, height }: ExtraBox): Rect => [x, y, x + width, y + height];

/** For a new box: where it covers no text, first in what one sees of the page. One that pushes the text has no need of it. */
export function placeFor(app: AppWindow, pageId: string, box: Size, { push }: { push?: true } = {}) {
  const boxes = boxesOn(app, pageId);
  const usual = nextPlace(boxes.length);
  const look = push ? undefined : lookAt(app, pageId);
  if (!look) return usual;
  const { sheet, texts, from } = look;
  const taken = [...texts.map(({ rect }) => rect), ...boxes.map(rectOf)];
  return freePlace(box, sheet, taken, from) ?? freePlace(box, sheet, taken) ?? usual;
}

/** In points: an empty text box is to have room for some lines. */
const LINES = 58;

/** For a new text box: in sight, and below the paragraph where one is at work. On a full page it covers text, and says so. */
export function placeForText(app: AppWindow, pageId: string, { width, height }: Size) {
  const boxes = boxesOn(app, pageId);
  const look = lookAt(app, pageId);
  if (!look) return nextPlace(boxes.length);
  const { sheet, texts, from, to } = look;
  const taken = [...texts.map(({ rect }) => rect), ...boxes.map(rectOf)];
  const room = { width, height: Math.max(height, LINES) };
  const [left = undefined, , , bottom = 0] = texts.find(({ isChosen }) => isChosen)?.rect ?? [];
  const isAtWork = bottom > from && bottom + height < to;
  const seen = { ...sheet, height: Math.min(sheet.height, to) };
  const free = (isAtWork && freePlace(room, seen, taken, bottom)) || freePlace(room, seen, taken, from);
  if (free) return free;
  say(app, COVERS_TEXT);
  const { x } = nextPlace(boxes.length);
  const y = isAtWork ? bottom : (from + to - height) / 2;
  return { x: Math.round(isAtWork && left !== undefined ? Math.min(left, sheet.width - width) : x), y: Math.round(y) };
}
