import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { photograph } from '../../../test/fixtures/photograph';
import { inkBox } from '../../../test/inkBox';
import type { DocumentExtras } from '../document/extras';
import { readEditorData } from '../document/readEditorData';
import type { AddedShape } from '../objects/addedObject';
import { combineFiles } from '../pages/combining/combineFiles';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND, type HeaderFooterSettings } from './headerFooter';
import type { PageRange } from './pageRange';
import { DEFAULT_WATERMARK, type WatermarkSettings } from './watermark';

const HEADER: HeaderFooterSettings = {
  ...DEFAULT_HEADER_FOOTER,
  header: { ...EMPTY_BAND, left: '{bates}' },
  footer: { ...EMPTY_BAND, center: 'Page {page} sur {pages}' },
};
const WATERMARK: WatermarkSettings = { ...DEFAULT_WATERMARK, text: 'PROJET', color: [0, 0, 0], opacity: 1, angle: 0 };
const BOX: AddedShape = {
  ...{ id: 'box', kind: 'shape', shape: 'rectangle', rect: [36, 48, 84, 72], rotation: 0, opacity: 1 },
  ...{ width: 0.01, fill: [0, 0, 0] },
};
const BLANK = '<<>> stream ';

const blank = (names: string, changes: Record<string, string> = {}) =>
  handmade(names, { ...Object.fromEntries(names.split(' ').map(name => [`${name}text`, BLANK])), ...changes });
const streamsIn = (everything: string) => everything.match(/\nendstream/g)?.length;
const linesOf = (pages: string[]) => pages.map(page => page.split('\n').filter(Boolean).sort());
const settingsOf = async (bytes: Uint8Array) => (await readEditorData(bytes)).extras;

/** As the editor saves it. */
async function decorated(names: string, extras: Partial<DocumentExtras>) {
  const { page, save } = await opened(handmade(names));
  return (
    await save(
      [
        page(0, { objects: [BOX] }),
        ...names
          .split(' ')
          .slice(1)
          .map((_, index) => index + 1),
      ],
      extras,
    )
  ).bytes;
}

test('saved again and again, a document has one header and one watermark, and its objects', async () => {
  const image = { format: 'jpg', base64: Buffer.from(photograph(1)).toString('base64'), width: 3, height: 2 } as const;
  const watermark = { ...WATERMARK, behind: true, extra: [{ ...WATERMARK, kind: 'image' as const, image }] };
  const first = await opened(handmade('A1 A2'));
  let saved = await first.save([first.page(0, { objects: [BOX] }), 1], { headerFooter: HEADER, watermark });
  const [streams, look, text] = [streamsIn(saved.everything()), saved.picture(1), linesOf(saved.pages())];
  expect(text[1]).toEqual(['A2', 'PROJET', 'Page 2 sur 2', 'VEXA-000002']);

  // Untouched, then written anew.
  for (const margin of [24, 24.01]) {
    const again = await opened(saved.bytes);
    expect(again.extras).toMatchObject({ headerFooter: HEADER, watermark });
    expect(again.pages.map(({ objects }) => objects.length)).toEqual([1, 0]);
    saved = await again.save(undefined, { headerFooter: { ...HEADER, margin } });
    expect([streamsIn(saved.everything()), linesOf(saved.pages())]).toEqual([streams, text]);
  }
  expect(inkBox(saved.picture(1))).toEqual(inkBox(look));

  const last = await opened(saved.bytes);
  const bare = await last.save([last.page(0, { objects: [] }), 1], { headerFooter: null, watermark: null });
  expect(bare.everything()).not.toMatch(/OPdf|\/Subtype \/Image|\/OCG/);
  expect(bare.pages()).toEqual(['A1', 'A2']);
});
