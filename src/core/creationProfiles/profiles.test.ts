import { expect, onTestFinished, test } from 'vitest';
import { opened } from '../../../test/built';
import { dejaVuSans } from '../../../test/fixtures/fonts';
import { handmade } from '../../../test/fixtures/handmade';
import { inkBox } from '../../../test/inkBox';
import type { WatermarkSettings } from '../decorations/watermark';
import { EMPTY_INFO } from '../document/extras';
import { latin1 } from '../pdf/strings';
import { setFontSource } from '../systemFonts/systemFonts';
import { BUILTIN_PROFILES } from './builtinProfiles';
import type { CreationProfile } from './profile';
import { profileOptions } from './profileOptions';
import { withProfile } from './withProfile';

const [standard] = BUILTIN_PROFILES;
const profileWith = (changes: Partial<CreationProfile>): CreationProfile => ({ ...standard, id: 'perso', ...changes });

test('a profile says what a document tells of itself, and how it opens; what it says already stays', async () => {
  const first = await opened(handmade('A1 A2'));
  const info = {
    ...EMPTY_INFO,
    title: 'Ancien',
    subject: 'Budget',
    custom: { Service: 'Achats', Vide: ' ' },
    openPage: 2,
  };
  const { bytes } = await first.save(undefined, { info });
  const profile = profileWith({
    title: '{nom} – rapport',
    author: ' Mairie ',
    keywords: 'a; b,,c',
    version: '1.4',
    layout: 'twoPages',
    panel: 'bookmarks',
    zoom: 'width',
    custom: [
      { name: 'Service', value: 'RH' },
      { name: 'Vide', value: 'plein' },
      { name: ' Dossier (interne)', value: ' 12 ' },
      { name: '( )', value: 'sans nom' },
      { name: 'Trapped', value: 'du format' },
    ],
  });
  const created = await opened(bytes);
  const saved = await created.save(undefined, withProfile(created.extras, profile, 'C:\\Dossiers\\Devis 12.final.pdf'));
  expect((await opened(saved.bytes)).extras.info).toEqual({
    title: 'Devis 12.final – rapport',
    author: 'Mairie',
    subject: 'Budget',
    keywords: 'a, b, c',
    custom: { Service: 'Achats', Vide: 'plein', 'Dossier interne': '12' },
    pageLayout: 'TwoColumnRight',
    pageMode: 'UseOutlines',
    openZoom: 'width',
    pdfVersion: '1.4',
  });
  expect(latin1(saved.bytes.subarray(0, 8))).toBe('%PDF-1.4');
  expect(saved.everything()).toMatch(/\/FitH\s+null/);
  expect(latin1(saved.bytes)).not.toContain('/ObjStm');
});

test.each([
  ['{nom}', '.pdf', 'Ancien'],
  [' {nom} ', 'Notes.pdf', 'Notes'],
  ['{nom}, {nom}', '', 'Ancien, Ancien'],
  ['$&', 'Notes.pdf', '$&'],
  ['', 'Notes.pdf', 'Ancien'],
])('of the title %j, the file %j gets %j', async (title, name, expected) => {
  const { extras } = await opened(handmade('A1'));
  const given = { ...extras, info: { ...EMPTY_INFO, title: 'Ancien' } };
  expect(withProfile(given, profileWith({ title }), name).info.title).toBe(expected);
});

test('tags are made where a file brings none', async () => {
  const created = await opened(handmade('A1'));
  const tagged = await created.save(undefined, withProfile(created.extras, profileWith({ tagged: true }), ''));
  expect(tagged.aloud()).toContain('A1');
});

test.each(['BROUILLON', 'ΕΜΠΙΣΤΕΥΤΙΚΟ', 'ЧЕРНОВИК'])('%s lies across each page, whatever its size', async text => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const blank = '<<>> stream ';
  const sizes = { A1: '/MediaBox[0 0 595 842]', A2: '/MediaBox[0 0 600 300]/Rotate 90', A1text: blank, A2text: blank };
  const created = await opened(handmade('A1 A2', sizes));
  const [run] = profileOptions(profileWith({ watermark: ` ${text} ` }));
  const watermark = { ...(run?.watermark as WatermarkSettings), color: [0, 0, 0], opacity: 1 } as const;
  const { pages, picture, missingLetters } = await created.save(undefined, { watermark });
  // Their reader breaks lines that rise.
  const letters = (page: string) => [...page.replace(/\s/g, '')].sort();
  expect([pages().map(letters), [...missingLetters]]).toEqual([[letters(text), letters(text)], []]);
  for (const [page, width, height] of [
    [1, 595, 842],
    [2, 300, 600],
  ] as const) {
    const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = inkBox(picture(page)) ?? [];
    const away = [x1 / width, y1 / height, 1 - x2 / width, 1 - y2 / height];
    expect([Math.min(...away) > 0.05, Math.max(...away) < 0.25], `${away}`).toEqual([true, true]);
  }
});
