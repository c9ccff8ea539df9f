import { expect, test } from 'vitest';
import { layoutTextObject } from '../../addedObjects/textLayout';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import type { ExtraBox } from '../additions/advancedExtras';
import { boxObjects, type PageGeom } from './boxObjects';
import { objectBox } from './objectBox';

const TURNED: PageGeom = { view: [10, 20, 310, 420], rotation: 90 };
const PLACE = { id: 'b', page: 'p', x: 30, y: 40, width: 60, height: 50 };
const LOOK = { size: 10, bold: true, italic: false, family: 'times', color: [1, 0, 0] } as const;

test.each<ExtraBox>([
  { ...PLACE, kind: 'text', text: 'à vérifier avant\nle 30 juin, avec la mairie', ...LOOK, align: 'center' },
  { ...PLACE, kind: 'image', format: 'png', binary: 'x' as never },
])('what was added is the box again that it was: $kind', box => {
  const [object] = boxObjects(box, TURNED);
  expect(object && objectBox(object, 'p', TURNED)).toEqual(box);
  expect(object && objectBox(object, 'p', { ...TURNED, rotation: 0 })).toBeUndefined();
});

test('a paragraph that came from another page is typed there with the distance of its lines, which stay as they were', () => {
  const style = { ...DEFAULT_TEXT_STYLE, lineHeight: 2, underline: true };
  const text = 'Le preneur en est informé\npar lettre recommandée';
  const { width } = layoutTextObject(text, style);
  const object = {
    kind: 'text',
    id: 'p3-0',
    rect: [50, 300, 50 + width - 0.01, 352],
    rotation: 0,
    text,
    style,
  } as const;
  const geom: PageGeom = { view: [0, 0, 400, 600], rotation: 0 };
  const box = objectBox(object, 'p', geom);
  expect(box && boxObjects(box, geom)).toMatchObject([{ text, style }]);
});
