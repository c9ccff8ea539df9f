import { extraId } from '../../../../core/advancedEditor/additions/advancedExtras';
import { CELL_MARGIN } from '../../../../core/advancedEditor/layout/boxObjects';
import { centerOf, type Rect, transformRect, vectorBetween } from '../../../../core/geometry/geometry';
import { FRAME_PADDING } from '../../../../core/textStyle/textStyle';
import { heaviest } from '../../../../shared/heaviest';
import { least } from '../../../../shared/least';
import { textStyles } from '../../../state/typing/textStyles';
import type { AppWindow } from '../../../window/appWindow';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import type { PlacedText } from '../../textEditing/usePlacedTexts';
import { familyOf } from '../letters/familyOf';
import { addBox } from '../objects/changeBoxes';
import { openBox } from '../objects/typeBox';

/** In points: texts in the middle of their cell are as far from both of its sides. */
const CENTERED = 3;

/** How a text stands between the sides of its column. */
function alignIn([left, , right]: Rect, [from, , to]: Rect): 'left' | 'center' | 'right' {
  const [before, after] = [from - left, right - to];
  if (Math.abs(before - after) < CENTERED) return 'center';
  return before < after ? 'left' : 'right';
}

/**
 * Opens an empty cell of a printed table: what is typed there looks like the text beside it, stands as high, and is aligned
 * as its column.
 */
export function writeInCell(app: AppWindow, frame: PageFrame, cell: Rect, texts: readonly PlacedText[]) {
  const { page, toLayer, scale } = frame;
  const shown = (rect: Rect) => transformRect(toLayer, rect).map(side => side / scale) as unknown as Rect;
  const room = shown(cell);
  const [left, top, right, bottom] = room;
  const placed = texts.map(({ block, box }) => ({ block, box: shown(box) }));
  const away = ({ box }: { box: Rect }) => Math.hypot(...vectorBetween(centerOf(box), centerOf(room)));
  const inRow = placed.filter(({ box }) => box[1] >= top && box[3] <= bottom);
  const { block, box } = least(inRow.length ? inRow : placed, away) ?? {};
  const inColumn = placed.filter(({ box }) => box[0] >= left && box[2] <= right);
  const align = heaviest(inColumn.map(({ block, box }) => [alignIn(room, box), block.bold ? 0.5 : 1] as const));
  const size = block?.fontSize ?? 10;
  const margin = CELL_MARGIN - FRAME_PADDING;
  const id = extraId('cell');
  addBox(app, {
    id,
    kind: 'text',
    page: page.id,
    x: left + margin,
    y: (inRow.length && box ? box[1] : top + margin) - FRAME_PADDING,
    width: right - left - 2 * margin,
    height: 1.2 * size,
    text: '',
    size,
    bold: false,
    italic: false,
    ...(align && align !== 'left' && { align }),
    ...(block && {
      family: familyOf({ like: block.family, baseFont: block.fontName }, app.get(textStyles).installed),
      color: block.color,
    }),
  });
  openBox(app, id);
}
