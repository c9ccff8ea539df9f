import { expect, onTestFinished, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, link, outline, widget } from '../../../test/fixtures/handmade';
import type { AddedText } from '../addedObjects/addedObject';
import { placeText } from '../addedObjects/placeText';
import type { Rect } from '../geometry/geometry';
import { packHere, setPacker } from '../pdf/streams/deflate';
import { type TextBlock, textBlocks } from '../text/lines/textBlocks';
import { readPageText } from '../text/readPageText';
import { DEFAULT_TEXT_STYLE } from '../textStyle/textStyle';

/** Around the name that the pages show. */
const ZONE: Rect = [15, 45, 100, 68];
const NAME = 'BT /F 20 Tf 20 50 Td (DUPONT) Tj ET';
/** As it stands in the file, or as hexadecimal digits. */
const SECRET = /DUPONT|4455504f4e54/i;
const under = (entries: string) => `<</Rect[30 50 60 60]/Note(DUPONT)${entries}>>`;
const beside = (entries: string) => `<</Rect[200 50 230 60]${entries}>>`;

test('what repeats a name that is blacked out goes with it, and all else of the page stays', async () => {
  const { page, save } = await opened(
    handmade('A1 A2', {
      info: '/Title(Dossier DUPONT)/Subject(Dossier DUPONT)',
      ...outline(['/Title(Dossier DUPONT)/Dest[@A1/Fit]']),
      catalog: `/Outlines @outlines/PieceInfo @copy/SpiderInfo @copy/AF[@copy]/StructTreeRoot @tags/MarkInfo<</Marked true>>
        /Names<</AP<</Names[(1)@look]>>/EmbeddedFiles<</Names[(a.txt)@file]>>>>
        /AcroForm<</Fields[@answer @group @town @near]/CO[@answer @town]/XFA[(datasets)@xfa]/DR<</XObject<</X @look>>>>>>`,
      A1: `/StructParents 0/Thumb @look/PieceInfo @copy/Metadata @copy/AF[@copy]
        /Annots[@mark @window @reply @further @other @attached @one @yes @no @town @near @here @there @lines]`,
      A1text: `<<>> stream BT /F 20 Tf 110 50 Td (Dossier ) Tj ET % (DUPONT
        /P<</MCID 0/ActualText(DUPONT)/Contents(DUPONT)>>BDC ${NAME} EMC /Note<</Of(DUPONT)>>DP
        /Span<</MCID 1/ActualText(Suite)>>BDC BT /F 20 Tf 20 150 Td (Sui) Tj ET EMC /Foot Do`,
      resources: '<</Font<</F @font>>/XObject<</Foot @foot>>>>',
      foot: '<</Subtype/Form/BBox[0 0 9 9]/PieceInfo<</App(DUPONT)>>>> stream 0 0 9 9 re f',
      copy: '<</Note(DUPONT)>>',
      look: '<</Subtype/Form/BBox[0 0 9 9]>> stream %DUPONT',
      xfa: '<<>> stream <data>DUPONT</data>',

      mark: under('/Subtype/Highlight/AP<</N @look>>/Popup @window'),
      window: beside('/Subtype/Popup/Parent @mark'),
      reply: beside('/Subtype/Text/IRT @mark/Contents(DUPONT ?)'),
      further: beside('/Subtype/Text/IRT @reply/Contents(DUPONT !)'),
      other: beside('/Subtype/Text/Contents(vu)'),
      attached: under('/Subtype/FileAttachment/FS @copy'),
      file: '<</Type/Filespec/F(a.txt)/EF<</F @text>>>>',
      text: '<</Type/EmbeddedFile>> stream a',
      here: under('/Subtype/Link/A<</S/URI/URI(mailto:DUPONT)>>'),
      there: beside('/Subtype/Link/A<</S/URI/URI(https://a.fr)>>'),
      lines: `<</Subtype/Link/Rect[10 30 290 80]/A<</S/URI/URI(https://b.fr)>>
        /QuadPoints[150 80 290 80 150 68 290 68 10 42 90 42 10 30 90 30]>>`,

      answer: '<</T(nom)/FT/Tx/V(DUPONT)/DV(DUPONT)/Kids[@one]>>',
      one: under('/Subtype/Widget/Parent @answer'),
      group: '<</T(choix)/FT/Btn/Ff 49152/V/DUPONT/Opt[(DUPONT)(non)]/Kids[@yes @no]>>',
      yes: under('/Subtype/Widget/Parent @group/AS/DUPONT/AP<</N<</DUPONT @look/Off @look>>>>'),
      no: beside('/Subtype/Widget/Parent @group/AS/Off/AP<</N<</non @plain/Off @plain>>>>'),
      plain: '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f',
      town: beside('/Subtype/Widget/T(ville)/FT/Tx/V(Lyon)'),
      near: '<</Subtype/Widget/T(rue)/FT/Tx/V(Lilas)/Rect[20 67 90 80]>>',

      tags: '<</Type/StructTreeRoot/K @document/ParentTree<</Nums[0[@first @second]]>>>>',
      document: '<</S/Document/P @tags/K[@first @second]>>',
      first:
        '<</S/P/P @document/Pg @A1/Alt(DUPONT)/T(DUPONT)/A<</O/UserProperties/P[<</N(nom)/V(DUPONT)>>]>>/K[0<</Type/OBJR/Obj @mark>>]>>',
      second: '<</S/P/P @document/Pg @A1/Alt(la suite)/K[1<</Type/OBJR/Obj @there>>]>>',
    }),
  );
  const { everything, has, pages, pagesAsPictures } = await save([page(0, { redactions: [ZONE] }), 1]);

  expect(everything()).not.toMatch(SECRET);
  expect(pagesAsPictures).toBe(0);
  expect(has).toMatchObject({
    comments: [expect.stringContaining('vu')],
    fieldTree: ['choix', ' ·', 'ville', 'rue'],
    bookmarks: [expect.stringContaining('Dossier █████')],
    links: [expect.stringContaining('a.fr'), expect.stringContaining('b.fr')],
    attachments: [expect.stringContaining('a.txt')],
    tags: ['</S /Document> ', expect.stringContaining('la suite')],
  });
  expect(has.form).toContain('/CO ville');
  expect(pages()[0]).toBe('Suite\n\nDossier');
});

test('another program’s mark stays while the zones leave a part of what it covers', async () => {
  const { page, save } = await opened(
    handmade('A1', {
      A1: '/Annots[@part @whole @answer]',
      A1text: `<<>> stream ${NAME}`,
      part: '<</Subtype/Redact/Rect[15 45 190 68]/Contents(DUPONT)/OverlayText(L311-6)>>',
      whole: '<</Subtype/Redact/Rect[20 48 90 66]/Contents(DUPONT)>>',
      answer: '<</Subtype/Text/Rect[250 9 259 18]/IRT @part/Contents(DUPONT porte plainte)>>',
    }),
  );
  const { everything, has } = await save([page(0, { redactions: [ZONE] })]);
  expect(everything()).not.toMatch(SECRET);
  expect(has.comments).toEqual([expect.stringContaining('L311-6')]);
});

test('pages that share what they draw keep what was redacted elsewhere, but nothing that they only list', async () => {
  const { page, save } = await opened(
    handmade('A1 A2 A3', {
      resources: '<</Font<</F @font>>/XObject<</Stamp @stamp/Foot @foot>>/Properties<</Said @said>>>>',
      said: '<</ActualText(DUPONT)>>',
      A1text: '<<>> stream /Span/Said BDC /Stamp Do EMC /Foot Do',
      A2text: '<<>> stream /Foot Do',
      stamp: `<</Subtype/Form/BBox[0 0 300 200]/Resources @resources>> stream 
        ${NAME} BT /F 20 Tf 20 150 Td (Voirie) Tj ET`,
      foot: `<</Subtype/Form/BBox[0 0 300 200]/Resources @resources>> stream 
        ${NAME} BT /F 20 Tf 20 100 Td (Mairie) Tj ET`,
    }),
  );
  const redacted = page(0, { redactions: [ZONE] });
  const once = await save([redacted, 1, 2]);
  expect(once.pages()).toEqual(['Voirie\nMairie', 'Mairie\nDUPONT', 'A3']);
  expect(once.everything().match(/DUPONT/g)).toHaveLength(1);

  const twice = await save([redacted, page(0, { id: 'again' })]);
  expect(twice.pages()).toEqual(['Voirie\nMairie', expect.stringContaining('DUPONT')]);
});

test('the end of a redacted text that a table cuts off goes too', async () => {
  const cell = (x: number, text: string) => `q ${x} 45 60 25 re W n BT /F 20 Tf ${x} 50 Td (${text}) Tj ET Q`;
  const { page, save } = await opened(
    handmade('A1', { A1text: `<<>> stream ${cell(20, 'DUPONT Jean')} ${cell(200, 'LYON Cedex')}` }),
  );
  const { everything } = await save([page(0, { redactions: [ZONE] })]);
  expect(everything().match(/DUPONT|Jean|4a65616e|LYON|Cedex/gi)).toEqual(['LYON', 'Cedex']);
});

test('words of marked content that shows nothing go where they would stand under a zone', async () => {
  const said = (text: string) => `/Span<</ActualText(${text})>>BDC`;
  const { page, save } = await opened(
    handmade('A1', {
      A1text: `<<>> stream BT /F 20 Tf 20 50 Td ${said('DUPONT')} EMC (Dupuis) Tj ${said('DUPONT')} EMC ET
        ${said('DUPONT')} BT 30 50 Td [-9] TJ ET EMC ${said('LOGO')} 200 100 9 9 re f EMC
        BT 20 150 Td ${said('LYON')} EMC (Suite) Tj ET`,
    }),
  );
  const { everything } = await save([page(0, { redactions: [ZONE] })]);
  expect(everything().match(/DUPONT|Dupuis|LOGO|LYON|Suite/g)).toEqual(['LOGO', 'LYON', 'Suite']);
});

test('a signature that is a letter of its font goes with its picture where a zone covers a part of it', async () => {
  const { page, save } = await opened(
    handmade('A1', {
      resources: '<</Font<</F @font/S @signs>>>>',
      signs: `<</Type/Font/Subtype/Type3/FontBBox[0 0 0 0]/FontMatrix[.001 0 0 .001 0 0]/FirstChar 65/LastChar 66
        /Widths[600 600]/Encoding<</Differences[65/A/B]>>/CharProcs<</A @name/B @box>>/Resources<</XObject<</Scan @scan>>>>>>`,
      name: '<<>> stream 600 0 d0 q 5000 0 0 3000 0 0 cm /Scan Do Q',
      scan: '<</Subtype/Image/Width 2/Height 3/BitsPerComponent 8/ColorSpace/DeviceGray>> stream DUPONT',
      box: '<<>> stream 600 0 d0 0 0 500 700 re f',
      A1text: '<<>> stream BT /S 20 Tf 20 20 Td (AB) Tj ET',
    }),
  );
  const { everything, pages, pagesAsPictures } = await save([page(0, { redactions: [[60, 50, 130, 90]] })]);
  expect(everything()).not.toMatch(SECRET);
  expect([pages(), pagesAsPictures]).toEqual([['B'], 0]);
});

test('a corrected text under a zone goes too', async () => {
  const { page, doc, save } = await opened(handmade('A1'));
  const [{ key: id, runs, text: original }] = textBlocks(readPageText(doc.getPage(0))) as [TextBlock];
  const textEdits = [{ id, runs, original, text: 'Łucja DUPONT', offset: [0, 0] }] as const;
  const redacted = page(0, { textEdits, redactions: [[10, 140, 290, 170]] });
  const built = await save([redacted, page(0, { id: 'again', textEdits })]);
  expect(built.pages()).toEqual(['Łucja DUPONT']);
  expect(built.pagesAsPictures).toBe(0);
});

test('of a paragraph and a rule that were added, only what lies under a zone goes', async () => {
  const { page, save } = await opened(handmade('A1'));
  const place = { rotation: 0, opacity: 1 };
  const style = { ...DEFAULT_TEXT_STYLE, size: 10 };
  const text = 'Le vendeur donne\nDUPONT\nla quittance';
  const paragraph: AddedText = { ...place, id: 'text', kind: 'text', text, style, rect: [20, 20, 200, 70] };
  const { y = 0 } = placeText(paragraph).runs[1] ?? {};
  const zone: Rect = [15, 69 - y, 100, 77 - y];
  const rule = [10, zone[1] - 0.2, 290, zone[1] + 0.3] as const;
  const objects = [
    paragraph,
    { ...place, id: 'rule', kind: 'shape', shape: 'rectangle', width: 0, fill: [0, 0, 0], rect: rule } as const,
  ];
  const { everything, pages, pagesAsPictures } = await save([page(0, { objects, redactions: [zone] })]);
  expect(everything()).not.toMatch(SECRET);
  expect([pages()[0], pagesAsPictures]).toEqual([expect.stringMatching(/Le vendeur donne\s+la quittance/), 0]);
  expect(everything()).toContain('280 ');
});

const PNG = Uint8Array.from(
  Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNgAAAAAgABSK+kcQAAAABJRU5ErkJggg==', 'base64'),
);

test('where the content can only become a picture, links, comments and answers stay', async () => {
  const { page, save } = await opened(
    handmade('A1', {
      // No reader can tell what this font shows.
      A1text: `<<>> stream ${NAME} BT /Lost 20 Tf 20 150 Td (DUPONT) Tj ET`,
      A1: '/CropBox[0 0 200 200]/Annots[@to @town @note]',
      catalog: '/AcroForm<</Fields[@town]>>',
      to: link('/A<</S/URI/URI(https://a.fr)>>'),
      town: widget('/T(ville)/FT/Tx/V(Lyon)'),
      note: beside('/Subtype/Text/Contents(vu)'),
    }),
  );
  const redacted = page(0, { redactions: [ZONE], redactionTexts: ['Ł. art. 9'] });
  await expect(save([redacted])).rejects.toThrow('Caviardage impossible');

  const asked: unknown[] = [];
  const pictures = {
    page: async (...question: unknown[]) => {
      asked.push(question);
      return PNG;
    },
    unpack: () => Promise.reject(new Error('not asked')),
  };
  const { everything, has, pages, picture, pagesAsPictures } = await save([redacted], {}, { pictures });
  expect(asked).toEqual([[redacted, [ZONE]]]);
  expect(pagesAsPictures).toBe(1);
  expect(everything()).not.toMatch(SECRET);
  expect(pages()[0]).toContain('art. 9');
  expect(has).toMatchObject({
    links: [expect.anything()],
    comments: [expect.anything()],
    fields: [expect.stringContaining('Lyon')],
  });
  const { greys, width } = picture(1);
  expect([greys[0], greys[width - 1]]).toEqual([0, 255]);
});

test('bookmarks lose what was under the zone, even if a part of the page can’t be read', async () => {
  const { page, save } = await opened(
    handmade('A1', {
      ...outline(['/Title(Dossier DUPONT)/Dest[@A1/Fit]']),
      catalog: '/Outlines @outlines',
      A1: '/Contents[@A1text @damaged]',
      A1text: `<<>> stream BT /F 20 Tf 110 50 Td (Dossier ) Tj ET ${NAME}`,
      damaged: '<</Filter/Unknown>> stream x',
    }),
  );
  const pictures = { page: async () => PNG, unpack: () => Promise.reject(new Error('not asked')) };
  const { everything, has, pagesAsPictures } = await save([page(0, { redactions: [ZONE] })], {}, { pictures });
  expect(pagesAsPictures).toBe(1);
  expect(everything()).not.toMatch(SECRET);
  expect(has.bookmarks).toEqual([expect.stringContaining('█████')]);
});

test('of a page that is redacted as a whole, what is cropped away goes too', async () => {
  const [hidden, seen] = [
    '/Subtype/Text/Rect[0 150 9 159]/Contents(cache)',
    '/Subtype/Text/Rect[0 9 9 18]/Contents(vu)',
  ];
  const cropped = { A: '/CropBox[0 0 300 100]/Annots[@hidden @seen]', hidden: `<<${hidden}>>`, seen: `<<${seen}>>` };
  const { page, save } = await opened(handmade('A', cropped));
  const left = async (zone: Rect) =>
    (await save([page(0, { redactions: [zone] })])).everything().match(/\(A\)|cache|vu/g);
  expect(await left([0, 0, 300, 100])).toBeNull();
  expect(new Set(await left([0, 0, 300, 50]))).toEqual(new Set(['(A)', 'cache']));
});

test('of a word that the edge of the page cuts off, the unseen end goes too', async () => {
  const { page, save } = await opened(
    handmade('A1', {
      A1: '/CropBox[0 0 60 200]',
      A1text: `<<>> stream ${NAME} BT /F 20 Tf 20 100 Td (LYON) Tj 100 0 Td (Cedex) Tj ET`,
    }),
  );
  const { everything } = await save([page(0, { redactions: [[15, 45, 57, 68]] })]);
  expect(everything().match(/DU|PONT|ONT|NT|LYON|Cedex/g)).toEqual(['LYON', 'Cedex']);
});

test('pages are packed beside each other, but never all at once', async () => {
  const names = Array.from({ length: 20 }, (_, index) => `A${index}`);
  const { page, save } = await opened(handmade(names.join(' ')));
  let [now, most] = [0, 0];
  setPacker(async data => {
    most = Math.max(most, ++now);
    const packed = await packHere(data);
    // As long data would take.
    await new Promise(resolve => setTimeout(resolve));
    now--;
    return packed;
  });
  onTestFinished(() => setPacker(packHere));
  const built = await save(names.map((_, index) => page(index, { redactions: [ZONE] })));
  expect(built.pages()).toEqual(names);
  expect(most).toBeGreaterThan(1);
  expect(most).toBeLessThan(names.length);
});
