import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { photograph } from '../../../../test/fixtures/photograph';
import type { AddedImage, AddedObject, AddedText } from '../../addedObjects/addedObject';
import { DEFAULT_TEXT_STYLE } from '../../addedObjects/textStyle';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from '../../decorations/headerFooter';
import { ALL_PAGES } from '../../decorations/pageRange';
import { DEFAULT_WATERMARK } from '../../decorations/watermark';

const PLACE = { rect: [36, 48, 84, 72], rotation: 0, opacity: 1 } as const;
const TEXT: AddedText = { ...PLACE, id: 'text', kind: 'text', text: 'Ajout', style: DEFAULT_TEXT_STYLE };
const PHOTO: AddedImage = { ...PLACE, id: 'photo', kind: 'image', format: 'jpg', binary: 'photo' };

const headerFooter = { ...DEFAULT_HEADER_FOOTER, header: { ...EMPTY_BAND, left: 'En-tête' } };
const watermark = { ...DEFAULT_WATERMARK, text: 'PROJET', angle: 0, behind: true };
const layer = { name: 'Logo', offset: [0, 0], rotation: 0, opacity: 1, keepLayers: false } as const;
const letterhead = {
  name: 'papier.pdf',
  pageCount: 1,
  pageIndex: 0,
  pageByPage: false,
  range: ALL_PAGES,
  behind: false,
};

/** Without what is said of the forms that hold some of the content. */
const tagsOf = ({ has }: { has: { tags?: string[] } }) =>
  has.tags?.map(line => line.replace(/\/Stm .*(?=\/Type \/MCR)/, '')) ?? [];

test('saved three times, what the editor adds is there once: texts and pictures are read, the rest is passed over', async () => {
  const first = await opened(handmade('A1'));
  const overlay = { ...letterhead, bytes: handmade('Dupont'), layer };
  const objects = [PHOTO, TEXT];
  const extras = { tagging: true, headerFooter, watermark, overlay };
  let saved = await first.save([first.page(0, { objects })], extras, { binaries: new Map([['photo', photograph(1)]]) });
  const [tags, look, text] = [tagsOf(saved), saved.picture(1), saved.pages()];
  expect(tags.map(line => line.match(/\/S \/(\w+)/)?.[1])).toEqual(['Document', 'H1', 'Figure', 'P']);
  expect(text[0]?.match(/A1|Ajout|En-tête|PROJET|Dupont/g)?.sort()).toEqual([
    'A1',
    'Ajout',
    'Dupont',
    'En-tête',
    'PROJET',
  ]);

  // Untouched, then written anew.
  for (const change of [(object: AddedObject) => object, (object: AddedObject) => ({ ...object })]) {
    const again = await opened(saved.bytes);
    expect(again.extras.tagging).toBe(true);
    const page = again.page(0);
    saved = await again.save([{ ...page, objects: page.objects.map(change) }]);
    expect([tagsOf(saved), saved.pages()]).toEqual([tags, text]);
    expect(saved.picture(1).greys.equals(look.greys)).toBe(true);
  }
});
