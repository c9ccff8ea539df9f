import '../../../../test/engineInNode';
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { enginePage, startPdf } from '../opening/engine';
import { layText } from './layText';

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
