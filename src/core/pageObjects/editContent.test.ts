import { expect, test } from 'vitest';
import { pageWith, stream } from '../../../test/fixtures/textPages';
import { isLayerStream, isOwnStream, pageContentStreams } from '../content/pageContent';
import { makeEdit } from '../text/edits/makeEdit';
import { textBlocks } from '../text/lines/textBlocks';
import { readPageText } from '../text/readPageText';
import { editContent } from './editContent';

test('a text is corrected within what the editor has drawn around the page', async () => {
  const layer = (content: string) => stream(content, { OPdfLayer: true });
  const page = pageWith([layer('q'), stream('BT /F 10 Tf (Avant) Tj ET'), layer('Q BT /F 10 Tf (Vu) Tj ET')]);
  const blocks = () => textBlocks(readPageText(page, isOwnStream));
  const textEdits = blocks().map(block => makeEdit(block, undefined, { text: 'Apres' }));
  expect(await editContent(page, { textEdits, objectEdits: [] })).toMatchObject({ failed: 0 });
  expect(blocks().map(({ text }) => text)).toEqual(['Apres']);
  const inLayer = pageContentStreams(page).map(isLayerStream);
  expect([inLayer.at(0), inLayer.at(-1), inLayer.length]).toEqual([true, true, 3]);
});
