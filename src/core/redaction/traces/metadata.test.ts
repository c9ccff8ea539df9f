import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { photograph } from '../../../../test/fixtures/photograph';
import { openPdf } from '../../pdf/openPdf';
import { latin1 } from '../../pdf/strings';
import { silenceWords } from '../silenceWords';
import { findTraces } from './findTraces';

const title = (text: string) => `<dc:title><rdf:Alt><rdf:li xml:lang="x-default">${text}</rdf:li></rdf:Alt></dc:title>`;
const utf16 = (text: string) =>
  `\xfe\xff${Array.from(text, letter => String.fromCharCode(letter.charCodeAt(0) >> 8, letter.charCodeAt(0) & 255)).join('')}`;

test.each([
  ['in UTF-8', title('Acte Lef\xc3\xa8vre')],
  ['as a reference', title('Acte Lef&#232;vre')],
  ['in UTF-16', utf16(title('Acte Lefèvre'))],
  ['as an attribute', '<rdf:Description dc:title="Lef&#xE8;vre"/>'],
  ['before a sign of attributes', title('Lef&#232;vre = requérant')],
  ['in a comment', '<!-- Lef\xc3\xa8vre -->'],
])('a removed name is found and silenced in the metadata of a document and of its pictures: %s', async (_, xmp) => {
  const file = (holder: object) => openPdf(handmade('A', { ...holder, xmp: `<</Type/Metadata>> stream ${xmp}` }));
  const ofDocument = await file({ catalog: '/Metadata @xmp' });
  const ofPicture = await file({
    resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
    image: '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8/Metadata @xmp>> stream x',
  });
  for (const doc of [ofDocument, ofPicture]) {
    const kinds = async () => (await findTraces(doc, ['Lefèvre'], 'acte')).traces.map(({ kind }) => kind);
    expect(await kinds()).toEqual(['metadata']);
    expect(silenceWords(doc, text => text.match(/Lefèvre/g) ?? []).texts).toBe(1);
    expect(await kinds()).toEqual([]);
  }
});

test.each([
  ['as cameras write it', 'Photo Lefevre 2024\0'],
  ['as Windows writes it', `\0${Array.from('Lefèvre', letter => `${letter}\0`).join('')}`],
])('a removed name is found and silenced in what a photograph tells of itself: %s', async (_, told) => {
  const note = `\xff\xe1\0${String.fromCharCode(told.length + 8)}Exif\0\0${told}`;
  const [start, pixels] = [latin1(photograph(1).subarray(0, 2)), latin1(photograph(1).subarray(2))];
  const image = '<</Subtype/Image/Width 16/Height 8/ColorSpace/DeviceGray/BitsPerComponent 8/Filter/DCTDecode>>';
  const resources = '<</Font<</F @font>>/XObject<</I @image>>>>';
  const doc = await openPdf(handmade('A', { resources, image: `${image} stream ${start}${note}${pixels}` }));
  const kinds = async () => (await findTraces(doc, ['Lefèvre'], 'acte')).traces.map(({ kind }) => kind);
  expect(await kinds()).toEqual(['photo']);
  expect(silenceWords(doc, text => text.match(/Lef[eè]vre/g) ?? []).texts).toBe(1);
  expect(await kinds()).toEqual([]);
});
