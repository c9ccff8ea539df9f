import '../../../../test/engineInNode';
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { enginePage, startPdf } from '../opening/engine';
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
