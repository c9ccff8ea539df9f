import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { createFileReader } from './fileReader';

test('a file tells which of its pages are scans without text, and what is found on the others', async () => {
  const file = handmade('devis scan', {
    resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
    image: '<</Type/XObject/Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
    scantext: '<<>> stream q 200 0 0 200 0 0 cm /I Do Q',
  });
  const reader = createFileReader({ ask: async () => {} } as never);
  await reader.lookFor({ terms: ['devis'], options: {}, bookmarks: false, comments: false, criteria: [] });
  const { hits, trouble } = await reader.search({ name: 'a.pdf', location: { path: '/a.pdf' } } as never, file, []);
  expect([hits.length, trouble]).toEqual([1, 'page(s) 2 numérisée(s), sans texte : lancez la reconnaissance de texte']);
});
