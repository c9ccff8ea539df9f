import { describe, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, link, outline, widget } from '../../../test/fixtures/handmade';
import { richPdf } from '../../../test/fixtures/richPdf';
import { openDocument } from '../../../test/openDocument';
import { pdfReaders } from '../../../test/pdfReaders';
import { groupBy } from '../../shared/groupBy';
import { type PageRef, pagesFromSource } from '../document/pageRef';
import { pageSize } from '../geometry/pageSize';
import { latin1, latin1Bytes } from '../pdf/strings';
import { buildPdf } from './buildPdf';

const pageNames = (pages: string[]) => pages.map(text => text.match(/[AB]\d+/)?.[0]);

test('all that a file carries comes back, twice over, and the file itself is not touched', async () => {
  const file = richPdf();
  const before = pdfReaders(file).carries();
  const once = await (await opened(file)).save();
  const twice = await (await opened(once.bytes)).save();

  expect(Object.keys(before).filter(subject => !Reflect.get(before, subject).length)).toEqual(['signatures']);
  expect(once.has).toEqual(before);
  expect(twice.has).toEqual(before);
  expect(file).toEqual(richPdf());
});

test('a page that is turned, cropped and given an action changes in that alone', async () => {
  const file = richPdf('A', { A2: '/Rotate 270/TrimBox[0 0 5 5]/AA<</C<</S/JavaScript/JS(x)>>>>' });
  const { page, save } = await opened(file);
  const crop = { left: 10, bottom: 20, right: 30, top: 40 };
  const pageActions = { open: { kind: 'goto', pageId: page(0).id } } as const;
  const { has } = await save([0, page(1, { rotation: 90, crop, pageActions })]);

  const before = pdfReaders(file).carries();
  expect(has.pages[1]).toBe('/CropBox [10 20 270 160] /MediaBox [0 0 300 200] /Rotate 0 /TrimBox [10 20 270 160]');
  expect(has.scripts).toContain('/AA </C </JS u:x /S /JavaScript> /O </D [p1 /Fit] /S /GoTo>>');
  expect({ ...has, pages: [], scripts: [] }).toEqual({ ...before, pages: [], scripts: [] });
});

test('a page whose own resources have no fonts keeps those from further up, as readers show it', async () => {
  const { save } = await opened(handmade('A1 A2', { A2: '/Resources<</XObject<<>>>>' }));
  expect((await save()).pages()).toEqual(['A1', 'A2']);
});

test('a page that is shown larger than its sheet gets a larger sheet', async () => {
  const { page, save } = await opened(richPdf());
  const { has } = await save([0, page(1, { size: pageSize([0, -100, 500, 200]) })]);
  expect(has.pages[1]).toContain('/CropBox [0 -100 500 200] /MediaBox [0 -100 500 200]');
});

describe('with pages left out', () => {
  test('nothing of them is in the file, and all of the others is', async () => {
    const { has, everything } = await (await opened(richPdf())).save([0]);

    expect(everything()).not.toMatch(/secret|A2/);
    expect(has).toMatchObject({
      bookmarks: [
        'Partie → u:intro = </D [p1 /XYZ 1 2 null]>',
        ' Intro → u:intro = </D [p1 /XYZ 1 2 null]>',
        'Titre seul → null',
        expect.stringMatching(/^Script.*hello/),
      ],
      links: [expect.stringContaining('u:intro'), '1 → u:jamais = null', expect.stringContaining('b%2Fc')],
      fieldTree: ['doc', ' p1', '  nom'],
      layers: [expect.stringMatching(/Order \[<.*Plan.*> \[<.*Murs.*>\]\]/), expect.not.stringContaining('null')],
      tags: ['</S /Document> ', ' </ID u:A1 /Pg p1 /Ref [null] /S /P> 0'],
      labels: ['0 </S /r>'],
      attachments: [expect.stringContaining('/Alternative')],
    });
    expect(has.form).toContain('/CO doc.p1.nom');
    expect(has.metadata).toContain('/OpenAction [p1 /Fit]');
    expect(everything()).toContain('0 0 9 9 re f');
  });

  test('a page that another program has deleted does not come back through a link', async () => {
    const file = handmade('A1', {
      A1: '/Annots[@to]',
      to: link('/Dest[@old/Fit]'),
      old: '<</Type/Page/Parent @pages/Note(secret)>>',
    });
    const { has, everything } = await (await opened(file)).save();
    expect(has.links).toEqual(['1 → [null /Fit]']);
    expect(everything()).not.toContain('secret');
  });

  test('they do not come back by a name, an action, a reply or a parent', async () => {
    const { save } = await opened(
      handmade('A1 A2 A3', {
        catalog: `/Private<</Note(secret list)>>/AcroForm<</Fields[@button]>>/OpenAction<</S/Rendition/R @film2/AN @screen2>>
          /Names<</Renditions<</Names[(1)@film1(2)@film2]>>/AP<</Names[(3)@look]>>
          /Templates<</Names[(hidden)@hidden]>>/JavaScript<</Names[(init)<</S/JavaScript/JS(var total)>>]>>>>`,
        A1: '/Annots[@screen1 @button @reply]',
        A2: '/Annots[@screen2 @answer]',
        screen1: '<</Subtype/Screen/Rect[0 0 9 9]/A<</S/Rendition/R @film1/AN @screen1>>>>',
        screen2: '<</Subtype/Screen/Rect[0 0 9 9]/A<</S/Rendition/R @film2/AN @screen2>>>>',
        film1: '<</S/MR/N(own film)>>',
        film2: '<</S/MR/N(secret film)>>',
        look: '<</BBox[0 0 9 9]>> stream %secret look',
        hidden: '<</Type/Page/Note(secret page)>>',
        button: widget('/FT/Btn/Ff 65536/T(b)/Parent @stranger/A<</S/Hide/T[@outside]>>'),
        outside: '<</FT/Tx/T(x)/V(secret answer)/Kids[@answer]>>',
        answer: widget('/Parent @outside'),
        reply: '<</Subtype/Text/Rect[0 0 9 9]/Contents(oui)/IRT @deleted>>',
        deleted: '<</Subtype/Text/Rect[0 0 9 9]/Contents(secret remark)>>',
        stranger: '<</Note(secret note)>>',
      }),
    );
    const kept = async (pages?: number[]) =>
      [...new Set((await save(pages)).everything().match(/own film|var total|secret \w+/g))].sort();
    const secrets = ['answer', 'film', 'list', 'look', 'note', 'page', 'remark'].map(word => `secret ${word}`);
    expect(await kept()).toEqual(['own film', ...secrets, 'var total']);
    expect(await kept([0])).toEqual(['own film', 'var total']);
    expect(await kept([2])).toEqual([]);
  });
});

test('A1, B1, A2, A1: each page is its own, and each file keeps what it had', async () => {
  const { page, save } = await opened(richPdf('A'), richPdf('B'));
  const { has, pages, everything } = await save([0, 2, 1, page(0, { id: 'again', rotation: 90 })]);

  expect(pageNames(pages())).toEqual(['A1', 'B1', 'A2', 'A1']);
  expect(has.pages.map(facts => facts.includes('/Rotate 90'))).toEqual([false, false, false, true]);
  expect(has.links.filter(line => /p\d/.test(line)).map(line => line.replace(/→.*(p\d).*/, '$1'))).toEqual(
    // B's "intro" is taken: its link still leads to B1.
    ['1 p3', '1 p3', '1 p1', '2 p2', '3 p1', '4 p3', '4 p3', '4 p1'],
  );
  const own = ['doc', ' p1', '  nom', '   ·', '   ·', ' p2', '  secret'];
  expect(has.fieldTree).toEqual([...own, 'formulaire2', ' doc', '  p1', '   nom']);
  expect(has.fields.map(line => line.split(' ', 3).join(' '))).toEqual([
    '1 doc.p1.nom u:Dupont',
    '2 formulaire2.doc.p1.nom u:Dupont',
    '3 doc.p2.secret u:secret',
    '4 doc.p1.nom u:Dupont',
  ]);
  expect(has.bookmarks.map(line => line.split(' →')[0])).toEqual([
    'Partie',
    ' Intro',
    'Titre secret',
    ' Fin secret',
    'Titre seul',
    'Script',
    'Partie',
    ' Intro',
    'Titre seul',
    'Script',
  ]);
  expect(has.attachments.map(line => line.split(' <')[0])).toEqual(['u:facture (2).xml', 'u:facture.xml']);
  expect(has.labels).toEqual(['0 </S /r>', '1 </S /r>', '2 </S /D /St 7>', '3 </S /r>']);
  expect(has.tags.map(line => line.match(/\/Pg (p\d)|Document/)?.[0])).toEqual([
    'Document',
    '/Pg p1',
    '/Pg p1',
    '/Pg p3',
    undefined,
    '/Pg p2',
  ]);
  expect(has.scripts.join()).toMatch(/var A.*var B/);
  expect(
    everything()
      .match(/(?<=^ {2}\/StructParents )\d/gm)
      ?.sort(),
  ).toEqual(['0', '1', '2']);
});

test('the document stays the file that was opened first, whichever page comes first', async () => {
  const { has } = await (await opened(richPdf(), handmade('B1', { info: '/Creator(Autre)' }))).save([2, 0, 1]);
  expect(has.metadata).toEqual(expect.arrayContaining(['/Creator u:Writer', 'XMP', '/OpenAction [p3 /Fit]']));
});

test('long lists are no problem', async () => {
  const pages = Array.from({ length: 120 }, (_, index) => `A${index}`);
  const items = Array.from({ length: 12_000 }, (_, index) => `/Title(${index})/Dest[@A${index % 120}/Fit]`);
  const file = handmade(pages.join(' '), { catalog: '/Outlines @outlines', ...outline(items) });
  const built = await (await opened(file)).save(
    pages
      .map((_, index) => index)
      .slice(20)
      .reverse(),
  );
  expect(pageNames(built.pages())).toEqual(pages.slice(20).reverse());
  expect(built.has.bookmarks).toHaveLength(10_000);
});

test('readers find a page without reading a long list beside it', async () => {
  const file = handmade('A1', { A1: '/PieceInfo<</X @long>>', long: `[${'0 '.repeat(150_000)}]` }, '1.7');
  const table = (await (await opened(file)).save()).qpdf('--show-xref');
  const streams = groupBy(table.matchAll(/stream = (\d+)/g), ([, stream]) => stream);
  expect(Array.from(streams.values(), objects => objects.length)).toContain(1);
});

describe('a build fails rather than leave something out', () => {
  test.each<[Partial<PageRef> | null, string]>([
    [{ sourceId: 's9' }, 'Source introuvable : s9'],
    [{ pageIndex: 1 }, 'La page 2'],
    [null, 'sans page'],
  ])('for %j', async (changes, sentence) => {
    const { page, build } = await opened(handmade('A1'));
    await expect(build(changes ? [page(0, changes)] : [])).rejects.toThrow(sentence);
  });
});

test.each([
  ['a page', /(Kids\[ \d+ 0 R +)\d/, '$10'],
  ['the content of a page', /\d+ 0 obj(?=.{1,40}stream.{1,40}A2)/s, ''],
])('a file that has lost %s keeps the others in their places, and saves them without it', async (_, found, put) => {
  const { build, save } = await opened(latin1Bytes(latin1(handmade('A1 A2 A3')).replace(found, put)));
  const names = new Map([['s1', 'a.pdf']]);
  await expect(build(undefined, undefined, { names })).rejects.toThrow('La page 2 de « a.pdf »');
  expect(pageNames((await save([0, 2])).pages())).toEqual(['A1', 'A3']);
});

test('a page that a stage has deleted as a field makes no shorter file', async () => {
  const { build, page } = await opened(handmade('A1 A2 A3', { catalog: '/AcroForm<</Fields[@A2]>>' }));
  await expect(build([page(0), page(1)])).rejects.toThrow('du document est endommagée');
});

test('without settings the document keeps its information, and a failing journal stops nothing', async () => {
  const steps: string[] = [];
  const onStep = (text: string) => {
    throw steps.push(text);
  };
  const bytes = await buildPdf(new Map([['s', richPdf()]]), pagesFromSource('s', 2), { title: 'Autre', onStep });
  expect(pdfReaders(bytes).carries().metadata).toContain('/Title u:Rapport');
  expect(steps).toEqual(expect.arrayContaining(['copie des pages du fichier source 1/1, balisé', 'page 2/2']));
});

test.each([
  // The file's, the second file's, the user's choice; then the header and what the catalogue says.
  ['1.4', '1.4', '1.4', '1.4', undefined],
  ['1.4', '2.0', '1.4', '1.4', '2.0'],
  ['1.7', '2.0', '1.3', '1.3', undefined],
  ['1.4', '1.4', '1.10', '1.7', undefined],
])('versions %s and %s saved as %s', async (first, second, pdfVersion, header, inCatalogue) => {
  const { extras, save } = await opened(handmade('A1', {}, first), handmade('B1', {}, second));
  const { bytes, has } = await save(undefined, { info: { ...extras.info, pdfVersion } });
  const text = Buffer.from(bytes).toString('latin1');
  expect(text.slice(5, 8)).toBe(header);
  expect(has.metadata.find(line => line.startsWith('/Version'))?.slice(-3)).toBe(inCatalogue);
  expect(text.includes('/ObjStm')).toBe(header >= '1.5');
});

test('a stamp that was deleted leaves no picture where the file lists looks by name', async () => {
  const look = (text: string) => `<</Subtype/Form/BBox[0 0 9 9]>> stream %${text}`;
  const file = handmade('A1', {
    catalog: '/Names<</AP<</Names[(a)@stampLook(b)@icon]>>>>',
    A1: '/Annots[@stamp]',
    stamp: '<</Type/Annot/Subtype/Stamp/Name/SBNotApproved/Rect[20 20 40 40]/AP<</N @stampLook>>>>',
    stampLook: look('signature'),
    icon: look('icon'),
  });
  const { pages, build } = await openDocument([file]);
  const textOf = async (page: object) =>
    pdfReaders((await build([{ ...(pages[0] as PageRef), ...page }])).bytes).everything();
  expect(await textOf({})).toContain('signature');
  const text = await textOf({ annotations: [] });
  expect([text.includes('signature'), text.includes('icon')]).toEqual([false, true]);
});

test('a page taken out leaves behind what only other pages led to, through whatever tables they share', async () => {
  const font = (name: string) => `<</Type/Font/Subtype/TrueType/BaseFont/${name}/FontDescriptor @${name}Descriptor>>`;
  const names = ['Noted', 'Classed', 'Written', 'Shown', 'Spoken'];
  const fonts = names.flatMap(name => [
    [name, font(name)],
    [`${name}Descriptor`, `<</Type/FontDescriptor/FontName/${name}/FontFile2 @${name}File>>`],
    [`${name}File`, `<<>> stream ${name}`],
  ]);
  const field = (name: string, used: string) =>
    `<</Type/Annot/Subtype/Widget/Rect[0 0 9 9]/FT/Tx/T(${name})/DA(/${used} 9 Tf)/AP<</N @look>>>>`;
  const { save } = await opened(
    handmade('A1 A2', {
      ...Object.fromEntries(fonts),
      A1: '/StructParents 0/Annots[@f1]',
      A2: '/StructParents 1/Annots[@f2]',
      f1: field('un', 'Written'),
      f2: field('deux', 'Spoken'),
      look: '<</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> stream BT /Gros#20titre 9 Tf (a) Tj ET',
      catalog:
        '/StructTreeRoot @tags/AcroForm<</Fields[@f1 @f2]/DR<</Font<</Written @Written/Gros#20titre @Shown/Spoken @Spoken>>>>>>',
      tags: '<</K[@p1 @p2]/ClassMap<</One<</O/Layout/Font @Noted/LineHeight 8>>/Two<</O/Layout/Font @Classed>>>>>>',
      p1: '<</S/P/Pg @A1/K 0/C/One>>',
      p2: '<</S/P/Pg @A2/K 0/C/Two>>',
    }),
  );
  const all = (await save()).everything();
  expect(names.filter(name => all.includes(`/FontName /${name}`))).toEqual(names);
  const first = (await save([0])).everything();
  expect(names.filter(name => first.includes(name))).toEqual(['Written', 'Shown']);
  expect(first).toMatch(/\/One <<\s*\/LineHeight 8/);
});
