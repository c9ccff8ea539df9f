import '../../../../test/engineInNode';
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { barItems, withBarItems } from '../../../core/exports/pages/barItems';
import { enginePage, startPdf } from '../opening/engine';
import { objectsOf } from '../opening/objectsOf';
import { endsLine, layText } from './layText';

test('the text of a page that has left the view meanwhile is not asked for: its stream would stay open', async () => {
  const { pdf, destroy } = await startPdf(handmade('A'));
  onTestFinished(destroy);
  const asked = vi.spyOn(await enginePage(pdf, 0), 'streamTextContent');
  const leaving = new AbortController();
  const text = {
    view: { pdf, pageIndex: 0 },
    rotation: 0,
    scale: 1,
    ocrWords: [],
    added: { objects: [] },
    leftRight: false,
  };
  const laying = layText({} as HTMLElement, text as never, leaving.signal);
  leaving.abort();
  await expect(laying).rejects.toThrow('abort');
  expect(asked).not.toHaveBeenCalled();
});

test('the mark of a footnote stays in its Hebrew line, and the cells of a table stay apart', () => {
  const item = (x: number, y: number, width: number, height: number) => ({
    str: 'א',
    transform: [height, 0, 0, height, x, y],
    width,
    height,
  });
  const items = [item(403, 636, 135, 11), item(399, 640, 4, 6.4), item(57, 636, 342, 11), item(171, 621, 367, 11)];
  expect(items.map((one, at) => endsLine(one, items[at + 1]))).toEqual([false, false, true, true]);
  expect(endsLine(item(380, 403, 52, 11), item(220, 403, 63, 11))).toBe(true);
});

test.each([
  ['a name', '(Mme ) Tj 120 0 Td (, absente) Tj', '70 148 69 20 re', 'Mme █████, absente'],
  ['one between words', '(Mme ) Tj 80 0 Td (signe) Tj', '78 148 50 20 re', 'Mme █████ signe'],
  ['an initial', '(M. ) Tj 48 0 Td (signe) Tj', '48 148 14 20 re', 'M. █████ signe'],
  ['the end of a line', '(Mme) Tj 0 -30 Td (signe) Tj', '70 148 50 20 re', 'Mme █████\nsigne'],
  ['its beginning', '60 0 Td (signe) Tj', '20 148 55 20 re', '█████ signe'],
  ['a whole line', '(Vu) Tj 0 -60 Td (signe) Tj', '20 118 55 20 re', 'Vu\n█████\nsigne'],
])('copied text has a bar for what has been redacted: %s', async (_, shown, box, expected) => {
  const Atext = `<<>> stream BT /F 20 Tf 20 150 Td ${shown} ET q\n0 0 0 rg\n${box}\nf\nQ`;
  const { pdf, destroy } = await startPdf(handmade('A', { Atext }));
  onTestFinished(destroy);
  const { items } = await (await enginePage(pdf, 0)).getTextContent();
  const found = withBarItems(items, barItems((await objectsOf(pdf)).getPage(0)));
  const text = found.map(item => ('str' in item ? `${item.str}${item.hasEOL ? '\n' : ''}` : ''));
  expect(text.join('').trim()).toBe(expected);
});
