import { expect, test } from 'vitest';
import { handmade, link, outline, widget } from '../../../../test/fixtures/handmade';
import { richPdf } from '../../../../test/fixtures/richPdf';
import { inkBox } from '../../../../test/inkBox';
import { pdfReaders } from '../../../../test/pdfReaders';
import { annotations } from '../../pdf/annotations';
import { asList, asNumber, dictAt, numbersAt, objectAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { DEFAULT_PROFILE, type PrintProfile } from '../printProfile';
import { applyPrintProfile, type ProfileResources } from './applyPrintProfile';

async function applied(pdf: Uint8Array, profile: Partial<PrintProfile>, resources: Partial<ProfileResources> = {}) {
  const result = await applyPrintProfile(pdf, { ...DEFAULT_PROFILE, ...profile }, { jobName: 'Essai', ...resources });
  return { ...result, readers: pdfReaders(result.bytes, profile.security?.userPassword) };
}

/** As pixels tell it. */
const near = (length: number) => expect.closeTo(length, -0.5);

/** Black squares of 30 points in the lower left corner, as the page is stored. */
const SQUARE = '<<>> stream 0 0 30 30 re f';
const page = (entries: string, text = SQUARE) => handmade('A1', { A1: entries, A1text: text });
const A4 = '/MediaBox[0 0 595 842]';
const WIDE = '/MediaBox[0 0 842 595]';

test.each<[string, string, PrintProfile['page'], [number, number], number[]]>([
  [
    'in whole points, and turned',
    `${A4}/Rotate 90`,
    { size: 'A4', orientation: 'auto' },
    [842, 595],
    [0, 565, 30, 595],
  ],
  ['on its side', WIDE, { size: 'A4', orientation: 'portrait' }, [595, 842], [0, 812, 30, 842]],
  ['that only has to turn', WIDE, { size: 'source', orientation: 'portrait' }, [595, 842], [0, 812, 30, 842]],
  ['of a square', '/MediaBox[0 0 500 501]', { size: 'source', orientation: 'landscape' }, [500, 501], [0, 0, 30, 30]],
  [
    'larger than its paper',
    '/MediaBox[0 0 1190 1684]',
    { size: 'A4', orientation: 'auto' },
    [595, 842],
    [0, 0, 15, 15],
  ],
  [
    'cut at its edges',
    `${A4}/CropBox[15 15 312.64 435.95]`,
    { size: 'A4', orientation: 'auto' },
    [595, 842],
    [0, 0, 30, 30],
  ],
  [
    'of two points a unit',
    '/MediaBox[0 0 300 300]/UserUnit 2',
    { size: 'A4', orientation: 'auto' },
    [595, 842],
    [0, 123, 60, 183],
  ],
])('a page %s comes onto its paper', async (_, entries, paper, size, ink) => {
  const { readers } = await applied(page(entries), { page: paper });
  const picture = readers.picture(1);
  const [width, height] = [picture.width, picture.greys.length / picture.width].map(side => Math.round(side * 0.48));
  expect([width, height]).toEqual(size.map(near));
  expect(inkBox(picture)).toEqual(ink.map(near));
});

test('patterns, answers, comments, links and bookmarks go with the content of a page', async () => {
  const file = handmade('A1 A2', {
    catalog: '/Outlines @outlines/AcroForm<</Fields[@nom]/DA(/F 9 Tf)/DR<</Font<</F @font>>>>>>',
    ...outline(['/Title(Partie)/Dest[@A2/XYZ 100 100 null]']),
    resources: '<</Font<</F @font>>/Pattern<</P @dots>>>>',
    dots: '<</PatternType 1/PaintType 1/TilingType 1/BBox[0 0 300 200]/XStep 300/YStep 200/Resources<<>>>> stream 10 10 30 30 re f',
    A1text: '<<>> stream /Pattern cs /P scn 0 0 300 200 re f',
    A1: '/Annots[@toTwo]',
    A2: '/Annots[@nom @vu]',
    toTwo: link('/Border[0 0 0]/Dest[@A2/FitH 100]'),
    nom: widget('/T(nom)/FT/Tx/V(Dupont)').replace('0 0 9 9', '20 20 120 40'),
    vu: '<</Subtype/FreeText/Rect[150 20 250 40]/Contents(vu hier)/DA(/F 9 Tf 0 g)>>',
  });
  // Twice as large, in the middle.
  const { bytes, readers } = await applied(
    page('/MediaBox[0 0 419.53 595.28]'),
    {
      page: { size: 'A5', orientation: 'landscape' },
      after: { ...DEFAULT_PROFILE.after, merge: { path: 'a.pdf', position: 'before' } },
    },
    { merge: file },
  );
  const scale = 595.28 / 300;
  const up = (419.53 - 200 * scale) / 2;
  expect(inkBox(readers.picture(1))).toEqual([10, 10, 40, 40].map((at, i) => near(at * scale + (i % 2 ? up : 0))));
  const words = new Map(readers.words().map(({ text, x1 }) => [text, x1 / scale]));
  expect([words.get('A2'), words.get('Dupont'), words.get('vu')]).toEqual([20, 22, 152].map(near));

  const doc = await openPdf(bytes);
  const [first] = annotations(doc.getPage(0));
  expect(numbersAt(first?.dict, 'Rect')?.map(side => Math.round(side as number))).toEqual([0, 11, 18, 29]);
  const leadsTo = asList(objectAt(first?.dict, 'Dest'))?.map(asNumber);
  expect(leadsTo?.[2]).toBeCloseTo(100 * scale + up);
  const bookmark = dictAt(dictAt(doc.catalog, 'Outlines'), 'First');
  expect(asList(objectAt(bookmark, 'Dest'))?.map(asNumber)[3]).toBeCloseTo(100 * scale + up);
});

/** A black pixel. */
const BLACK =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAMAAAAoyzS7AAAAA1BMVEUAAACnej3aAAAACklEQVQI12NgAAAAAgAB4iG8MwAAAABJRU5ErkJggg==';

test('stamp, logo and letterhead are seen in the same places, however a page is turned', async () => {
  const image = { format: 'png', base64: BLACK, width: 40, height: 20 } as const;
  const empty = '<<>> stream ';
  for (const [entries, corner] of [
    [A4, 842],
    [`${WIDE}/Rotate 90`, 842],
    [`${WIDE}/Rotate 270`, 842],
    [`${A4}/Rotate 90`, 595],
  ] as const) {
    const file = page(entries, empty);
    const logo = { image, placement: 'top-left', width: 100, pages: 'all' } as const;
    const { readers } = await applied(file, { logo });
    expect(inkBox(readers.picture(1))).toEqual([24, corner - 74, 124, corner - 24].map(near));
    const preset = { id: 'perso', label: 'x', image } as const;
    const stamped = await applied(file, { stamp: { preset, placement: 'bottom-left', pages: 'last', author: '' } });
    expect(inkBox(stamped.readers.picture(1))).toEqual([24, 24, 64, 44].map(near));
    const letterhead = page(A4, '<<>> stream 200 0 195 30 re f');
    const headed = await applied(file, { letterhead: { path: 'C:\\papier.pdf', behind: true } }, { letterhead });
    expect(inkBox(headed.readers.picture(1))?.[1]).toBe(0);
  }
});

test.each([
  ['a slide on white', '1 g 0 202 540 640 re f 0 g 0 0 9 9 re f'],
  ['a scan in two strips', 'q 595 0 0 421 0 0 cm /Scan Do Q q 595 0 0 421 0 421 cm /Scan Do Q 0 0 9 9 re f'],
])('a letterhead is seen behind %s', async (_, content) => {
  const print = handmade('A1', {
    resources: '<</XObject<</Scan @scan>>>>',
    scan: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream \xff',
    A1: A4,
    A1text: `<<>> stream ${content}`,
  });
  const letterhead = page(A4, '<<>> stream 200 800 195 30 re f');
  const { readers } = await applied(print, { letterhead: { path: 'papier.pdf', behind: true } }, { letterhead });
  expect(inkBox(readers.picture(1))).toEqual([0, 0, 395, 830].map(near));
});

const RIGHTS = { printing: true, copying: true, modifying: true, annotating: true, fillingForms: true };
const SECRET = { userPassword: 'secret', ownerPassword: '', permissions: RIGHTS, algorithm: 'AES-256' } as const;

test('a protection is never left out in silence', async () => {
  const file = page(A4);
  const locked = await applied(file, { security: SECRET });
  await expect(openPdf(locked.bytes)).rejects.toThrow('Ce document est protégé par un mot de passe.');

  const security = { ...SECRET, userPassword: '', permissions: { ...RIGHTS, copying: false } };
  const { readers } = await applied(file, { security });
  expect(readers.qpdf('--show-encryption')).not.toContain('is owner password');
  // Its readers would have the rights of its owner.
  const same = { ...security, userPassword: 'secret', ownerPassword: 'secret' };
  await expect(applied(file, { security: same })).rejects.toThrow('doit être différent');

  for (const standard of ['pdfa', 'pdfx'] as const) {
    const { notes } = await applied(file, { standard, security: SECRET });
    expect(notes.join()).toContain('la protection par mot de passe est interdite');
  }
});

test('what a profile names and can’t be found is told, and the rest is done', async () => {
  const { notes, pageCount } = await applied(richPdf(), {
    dpi: 300,
    letterhead: { path: 'a.pdf', behind: true },
    after: { ...DEFAULT_PROFILE.after, merge: { path: 'b.pdf', position: 'after' } },
  });
  expect(pageCount).toBe(2);
  expect(notes).toEqual([
    'Document à fusionner introuvable : fusion non faite.',
    'Papier à en-tête introuvable : non appliqué.',
    'Résolution des images non appliquée ici.',
  ]);
});
