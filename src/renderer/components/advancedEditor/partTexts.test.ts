import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { hasText, partTexts } from './partTexts';

/** Of 20 points: the second one stands 12 points below the first, and the last one has room. */
const PILE = `<<>> stream BT /F 20 Tf 20 150 Td (Le maire) Tj /F 19 Tf 4 -12 Td (Le tribunal) Tj
/F 20 Tf -4 -60 Td (La commune) Tj ET`;

test('a text that was saved over the next one is parted from it', async () => {
  const { app, open, state } = playDocuments();
  await open('/a.pdf', handmade('A', { Atext: PILE }));
  const spaces = () => state().pages[0]?.textEdits.map(({ text, style }) => [text, style?.spaceBefore]);
  const [page] = state().pages;
  app.doc.beginDraft();
  await partTexts(app, page?.id ?? '', hasText('La commune'));
  expect(spaces()).toEqual([]);
  await partTexts(app, page?.id ?? '', hasText('Le  maire'));
  expect(spaces()).toEqual([['Le tribunal', expect.any(Number)]]);
  expect(spaces()?.[0]?.[1]).toBeGreaterThan(12);
});
