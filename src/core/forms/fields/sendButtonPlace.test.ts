import { expect, test } from 'vitest';
import type { Rect } from '../../geometry/geometry';
import { sendButtonPlace } from './sendButtonPlace';

const SHEET: Rect = [0, 0, 595, 842];

test.each<[name: string, view: Rect, rotation: number, fields: Rect[], place: Rect]>([
  ['upright', SHEET, 0, [], [405, 24, 565, 50]],
  ['of which only a part is shown', [100, 200, 400, 600], 0, [], [210, 224, 370, 250]],
  // As one sees it, right is up in the page, and down is right.
  ['turned by 90°', SHEET, 90, [], [545, 652, 571, 812]],
  ['turned by 270°', SHEET, 270, [], [24, 30, 50, 190]],
  [
    'with two buttons there',
    SHEET,
    0,
    [
      [405, 24, 565, 50],
      [500, 50, 520, 70],
    ],
    [405, 76, 565, 102],
  ],
  ['turned, with a button there', SHEET, 90, [[545, 652, 571, 812]], [513, 652, 539, 812]],
  ['full of fields', SHEET, 0, [SHEET], [405, 24, 565, 50]],
  ['smaller than the button', [0, 0, 100, 20], 0, [], [0, 0, 100, 20]],
  ['hardly larger', [0, 0, 170, 40], 0, [], [0, 14, 160, 40]],
])('the button of a page %s lies at its bottom right', (_, view, rotation, fields, place) => {
  expect(sendButtonPlace(view, rotation, fields)).toEqual(place);
});
