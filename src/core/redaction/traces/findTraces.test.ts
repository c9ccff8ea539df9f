import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade, outline } from '../../../../test/fixtures/handmade';
import { photograph } from '../../../../test/fixtures/photograph';
import type { AddedImage, AddedText } from '../../addedObjects/addedObject';
import type { Rect } from '../../geometry/geometry';
import { openPdf } from '../../pdf/openPdf';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import { findTraces } from './findTraces';
import { lostWords } from './lostWords';
import { createWordFinder } from './wordFinder';

/** Around the first line of a page. */
const ZONE: Rect = [5, 45, 290, 68];
const line = (text: string, y = 50) => `BT /F 20 Tf 20 ${y} Td (${text}) Tj ET`;

async function left(entries: Parameters<typeof handmade>[1], fileName = 'acte') {
  const { page, save } = await opened(handmade('A1 A2', entries));
  const built = await save([page(0, { redactions: [ZONE] }), 1]);
  const report = await findTraces(await openPdf(built.bytes), built.removedTexts, fileName);
  return {
    ...report,
    told: [...new Set(report.traces.map(({ kind, text, pages }) => `${kind}: ${text ?? pages}`))],
  };
}

test('each place that still holds a removed word is told, and what the redaction itself takes is not', async () => {
  const { told } = await left(
    {
      info: '/Title(Dossier Dupont)/Author(J. DUPONT)/Keywords(recours; dupont)/Service(Mme Dupont)',
      ...outline(['/Title(Page 1 Dupont)/Dest[@A1/Fit]', '/Title(Suites Dupont)/Dest[@A2/Fit]/SE @figure']),
      catalog: `/Outlines @outlines/PageLabels<</Nums[0<</P(Dupont-)/S/D>>]>>/AcroForm<</Fields[@answer]>>
        /Names<</Dests<</Names[(dupont_1)[@A2/Fit]]>>/EmbeddedFiles<</Names[(1)@file]>>
        /JavaScript<</Names[(1)<</S/JavaScript/JS(app.alert\\('Dupont'\\))>>]>>>>/Metadata @xmp
        /OCProperties<</OCGs[@layer]/D<</Order[@layer]>>>>/StructTreeRoot @tags`,
      A1text: `<<>> stream ${line('Dupont')}`,
      A2: '/Annots[@note @answer @link @stamp]',
      A2text: `<<>> stream ${line('du Dupont-Martin')} /Span<</ActualText(Dupond)>>BDC ${line('x', 90)} EMC`,
      note: '<</Subtype/Text/Rect[1 1 9 9]/Contents(Voir Dupont)>>',
      answer: '<</Subtype/Widget/Rect[9 1 19 9]/FT/Tx/T(nom)/V(Dupont)>>',
      link: '<</Subtype/Link/Rect[30 1 39 9]/A<</S/URI/URI(mailto:jean.dupont\\100a.fr)>>>>',
      stamp: '<</Subtype/Stamp/Rect[50 1 99 9]/Contents(vu)/AP<</N @look>>>>',
      look: `<</Subtype/Form/BBox[0 0 300 200]/Resources @resources>> stream ${line('Vu par Dupont')}`,
      file: '<</Type/Filespec/F(a.txt)/Desc(Lettre de Dupont)/EF<</F @text>>>>',
      text: '<</Type/EmbeddedFile>> stream Madame Dupont',
      layer: '<</Type/OCG/Name(Plan Dupont)>>',
      tags: '<</Type/StructTreeRoot/K @figure>>',
      xmp: '<</Type/Metadata>> stream <dc:title>Dossier Dupont</dc:title><dc:source>Registre Dupont</dc:source>',
      figure: '<</Type/StructElem/S/Figure/P @tags/Pg @A2/Alt(Portrait de Dupont)>>',
    },
    'courrier_dupont',
  );
  expect(told).toEqual([
    'fileName: courrier_dupont',
    'title: Dossier Dupont',
    'author: J. DUPONT',
    'keywords: recours; dupont',
    'property: Mme Dupont',
    'page: 1',
    'comment: Voir Dupont',
    'field: Dupont',
    'link: mailto:jean.dupont@a.fr',
    'comment: Vu par Dupont',
    'bookmark: Page 1 Dupont',
    'bookmark: Suites Dupont',
    'attachment: Lettre de Dupont',
    'destination: dupont_1',
    'pageLabel: Dupont-',
    'layer: Plan Dupont',
    'tag: Portrait de Dupont',
    'script: ',
    'attachment: a.txt',
    'metadata: ',
  ]);
});

test.each([
  ['on the next page', `${line('Le 2 mai', 90)} ${line('Me Du-', 25)} ${line('page 1', 2)}`, 'pont, avocat', 'page: 0'],
  ['behind a hyphen that was copied', line('Le 2 mai', 90), 'Me Du-pont', 'page: 1'],
])('a removed word that goes on %s is told', async (_, first, second, expected) => {
  const { told } = await left({
    A1text: `<<>> stream ${line('Dupont')} ${first}`,
    A2text: `<<>> stream ${line('Mairie', 120)} ${line(second, 90)}`,
  });
  expect(told).toEqual([expected]);
});

test.each<[string, Parameters<typeof handmade>[1], string]>([
  ['in the name of a property', { info: '/Dupont(x)' }, 'property: Dupont'],
  ['in an old destination', { catalog: '/Dests<</Dupont[@A2/Fit]>>' }, 'destination: Dupont'],
  [
    'beside what only programs read',
    { catalog: '/OutputIntents[<</Type/OutputIntent/Info(x)>>]/Legal<</Attestation(Dupont)>>' },
    'other: ',
  ],
  [
    'in a choice that nobody has made',
    {
      A2: '/Annots[@button]',
      button: '<</Subtype/Widget/Rect[9 1 19 9]/FT/Btn/T(a)/AS/Off/AP<</N<</Dupont @look>>>>>>',
      look: '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f',
    },
    'field: Dupont',
  ],
  [
    'in a file that hangs on a comment',
    {
      A2: '/Annots[@pin]',
      pin: '<</Subtype/FileAttachment/Rect[1 1 9 9]/FS<</F(a.txt)/EF<</F @text>>>>>>',
      text: '<</Type/EmbeddedFile>> stream Madame Dupont',
    },
    'attachment: a.txt',
  ],
  ['in a remark between the operations', { A2text: `<<>> stream % M. Dupont\n${line('x')}` }, 'page: 1'],
  ['in a title whose letters stand apart', { A2text: `<<>> stream ${line('M E D U P O N T')}` }, 'page: 1'],
  [
    'behind the numbers of its lines',
    {
      A2text: `<<>> stream ${['1) Tj 30 0 Td (Vu par', '2) Tj 30 0 Td (Me Du-', '3) Tj 30 0 Td (pont'].map((text, at) => line(text, 150 - 24 * at)).join(' ')}`,
    },
    'page: 1',
  ],
  ['in a mark between them', { A2text: `<<>> stream /Note<</Of(Dupont)>>DP ${line('x')}` }, 'page: 1'],
])('a removed word is told %s', async (_, entries, place) => {
  expect((await left({ A1text: `<<>> stream ${line('Dupont')}`, ...entries })).told).toEqual([place]);
});

test.each([
  ['whose letters stand apart', line('M. D U P O N T')],
  ['whose letters stand apart, with another', line('J e a n D u p o n t')],
  [
    'in a sentence that is said as a whole',
    `/Span<</ActualText(Vu par Dupont)>>BDC ${line('Vu par', 90)} ${line('Dupont')} EMC`,
  ],
])('a word is known as removed %s', async (_, A1text) => {
  const { told } = await left({ A1text: `<<>> stream ${A1text}`, info: '/Keywords(dupont)' });
  expect(told).toEqual(['keywords: dupont']);
});

const latin1 = (bytes: Uint8Array) => Buffer.from(bytes).toString('latin1');
const attached = (name: string, data: string) => ({
  catalog: '/Names<</EmbeddedFiles<</Names[(1)@file]>>>>',
  file: `<</Type/Filespec/F(${name})/EF<</F @data>>>>`,
  data: `<</Type/EmbeddedFile>> stream ${data}`,
});
const form = handmade('A', {
  A: '/Annots[@answer]',
  catalog: '/AcroForm<</Fields[@answer]>>',
  answer: '<</Subtype/Widget/Rect[9 1 19 9]/FT/Tx/T(nom)/V(Dupont)>>',
});
const mail = (type: string, bytes: Uint8Array) =>
  `Subject: vu\nContent-Type: ${type}\nContent-Transfer-Encoding: base64\n\n${Buffer.from(bytes).toString('base64')}`;
const scan = handmade('A', {
  info: '/Producer(Copieur)',
  resources: '<</XObject<</Scan @scan>>>>',
  scan: '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
  Atext: '<<>> stream q 300 0 0 200 0 0 cm /Scan Do Q',
});

test.each<[string, string, string, string[], boolean]>([
  ['the field of a form', 'a.pdf', latin1(form), ['attachment: a.pdf'], false],
  ['a mail', 'a.eml', mail('text/plain', strToU8('M. Dupont')), ['attachment: a.eml'], false],
  ['what was sent with it', 'a.eml', mail('application/pdf; name=b.pdf', form), ['attachment: a.eml'], false],
  ['an archive', 'a.zip', latin1(zipSync({ 'b/c.pdf': form })), ['attachment: a.zip'], false],
  ['a list in the code page of Windows', 'a.csv', 'n\xe9;Dupont', ['attachment: a.csv'], false],
  ['a scan, which nobody can read', 'a.pdf', latin1(scan), [], true],
  ['a scan in an archive', 'a.zip', latin1(zipSync({ 'b.pdf': scan, 'c.txt': strToU8('vu') })), [], true],
])('attached files are read through: %s', async (_, name, data, told, hasAttachments) => {
  const report = await left({ A1text: `<<>> stream ${line('Dupont')}`, ...attached(name, data) });
  expect([report.told, report.hasAttachments]).toEqual([told, hasAttachments]);
});

test('of a long passage, only words count that are no common ones elsewhere', async () => {
  const passage = 'Le contrat de Rose Martin porte sur un studio, son loyer et la caution';
  const { told, isClean } = await left({
    info: '/Title(Contrat de location)/Keywords(loyer, Martin)',
    A1text: `<<>> stream BT /F 8 Tf 10 58 Td (${passage}) Tj 0 -10 Td (et un jardin.) Tj ET`,
    A2text: `<<>> stream ${line('Un contrat, un jardin et une rose')}`,
  });
  expect([told, isClean]).toEqual([['keywords: loyer, Martin'], false]);
});

test('a common word counts neither at the beginning of a line, nor when it was removed there', async () => {
  const { traces } = await left({
    A1text: `<<>> stream ${line('Lettre de Rose au service')}`,
    A2text: `<<>> stream ${line('Service des eaux')} ${line('Votre lettre, Rose', 90)}`,
  });
  expect(traces.map(({ word }) => word)).toEqual(['Rose']);
});

test.each(['Rose Dupont', 'Rose-Dupont'])('the neighbour of a removed word is none: %s', async text => {
  const font = `<</Type/Font/Subtype/Type1/BaseFont/F/FirstChar 0/LastChar 255/Widths[${'500 '.repeat(256)}]>>`;
  const { traces } = await left({
    font,
    // The zone ends in the middle of the sign after "Rose".
    A1text: `<<>> stream BT /F 20 Tf 245 50 Td (${text}) Tj ET`,
    A2text: `<<>> stream ${line('Rose, Dupont')}`,
  });
  expect(traces.map(({ word }) => word)).toEqual(['Rose']);
});

test('a part that was cut out of a longer word is told by itself, too', async () => {
  const font = `<</Type/Font/Subtype/Type1/BaseFont/F/FirstChar 0/LastChar 255/Widths[${'500 '.repeat(256)}]>>`;
  const { told } = await left({
    font,
    info: '/Title(Note sur Zorbla)/Subject(Des textes)',
    // The zone ends behind its sixth letter.
    A1text: `<<>> stream BT /F 20 Tf 230 50 Td (Zorblatexte) Tj ET`,
    A2text: `<<>> stream ${line('Un texte')}`,
  });
  expect(told).toEqual(['title: Note sur Zorbla']);
});

test('that nothing is left is only said where all could be read', async () => {
  const A1text = `<<>> stream ${line('Dupont')}`;
  const resources = '<</Font<</F @font>>/XObject<</Scan @scan>>>>';
  const scan = '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x';
  const sheet = '<<>> stream q 300 0 0 200 0 0 cm /Scan Do Q';
  const header = 'BT /F 5 Tf 5 190 Td (Ville de Nulle-Part, dossier 93) Tj ET';
  const croppedAway = `<<>> stream q 0 0 1 1 re W n 300 0 0 200 9 9 cm /Scan Do Q`;
  const [clean, dashes, scanned, numbered, cropped, nothing] = [
    await left({ A1text }),
    await left({ A1text: `<<>> stream ${line('Dupont - - -')}` }),
    await left({ A1text, resources, scan, A2text: sheet }),
    await left({ A1text, resources, scan, A2text: `${sheet} ${header}` }),
    await left({ A1text, resources, scan, A2text: croppedAway }),
    await left({ A1text: `<<>> stream ${line('de la')}` }),
  ];
  for (const { isClean, unreadPages } of [clean, dashes]) expect([isClean, unreadPages]).toEqual([true, []]);
  for (const { isClean, unreadPages } of [scanned, numbered, cropped])
    expect([isClean, unreadPages]).toEqual([false, [1]]);
  expect(nothing.isClean).toBe(false);
});

test.each<[string, string, string[]]>([
  ['Mercier', 'remercier, merciers, jmercier, Mercierville', ['jmercier', 'Mercierville']],
  ['Zorbla', 'Plan zorblatexte', ['Plan zorblatexte']],
  ['Li', 'Lieu, Oliba', []],
  ['田中', '田中太郎', ['田中太郎']],
  ['AB 123456', 'dossierAB123456x', ['dossierAB123456x']],
  ['1234', 'A12345', []],
  ['5108', 'quantité 5\n108\u00a0€, 5 108 €', ['5 108 €']],
  ['GK-482-\nTR', 'vu GK 482 TR, dossier_GK482TR, GK-4820-TR, TR 12', ['vu GK 482 TR', 'dossier_GK482TR']],
])('« %s » is also found as a part of longer words, but not of ordinary ones', (removed, said, expected) => {
  const { longer, find } = createWordFinder(lostWords([removed]));
  const texts = said.split(', ');
  const ordinary = new Set(texts.flatMap(longer).filter(word => ['remercier', 'merciers'].includes(word)));
  expect(texts.filter(text => find(text, ordinary).size > 0)).toEqual(expected);
});

test.each<[string, number]>([
  ['un petit retard', 0],
  ['un petit retard de Claire Petit', 1],
  ['petit@exemple.fr, pour un petit retard', 1],
])('a name is not told for the ordinary word that it also is: %s', async (text, count) => {
  const doc = await openPdf(handmade('A', { Atext: `<<>> stream ${line(text)}` }));
  const knownWords = async (words: readonly string[]) => new Set(words.filter(word => word === 'petit'));
  const { traces, isClean } = await findTraces(doc, ['Mme Petit'], 'acte', knownWords);
  expect([traces.length, isClean]).toEqual([count, false]);
});

test('a short name is also told where its letters stand apart', async () => {
  const doc = await openPdf(handmade('A', { Atext: `<<>> stream ${line('R O Y')}` }));
  const { traces } = await findTraces(doc, ['Roy'], 'acte');
  expect(traces.map(({ word, kind }) => [word, kind])).toEqual([['Roy', 'page']]);
});

test("a word is told in the styles of a file's author, and not as a usual tag that is listed with them", async () => {
  const doc = await openPdf(handmade('A', { catalog: '/StructTreeRoot<</RoleMap<</Dupont/P/TR/TR>>>>' }));
  const { traces } = await findTraces(doc, ['Dupont', 'TR'], 'acte');
  expect(traces.map(({ word, kind }) => [word, kind])).toEqual([['Dupont', 'tag']]);
});

test('what was added to a page since counts too', async () => {
  const { page, save } = await opened(handmade('A1 A2', { A1text: `<<>> stream ${line('Dupont')}` }));
  const place = { rect: [0, 0, 300, 200], rotation: 0, opacity: 1 } as const;
  const text: AddedText = { ...place, id: 'text', kind: 'text', text: 'Dossier Dupont', style: DEFAULT_TEXT_STYLE };
  const scan: AddedImage = { ...place, id: 'scan', kind: 'image', format: 'jpg', binary: 'scan' };
  const reports = [text, scan].map(async object => {
    const pages = [page(0, { redactions: [ZONE] }), page(1, { objects: [object] })];
    const { bytes, removedTexts } = await save(pages, {}, { binaries: new Map([['scan', photograph(1)]]) });
    return findTraces(await openPdf(bytes), removedTexts, 'acte');
  });
  const [written, scanned] = await Promise.all(reports);
  expect(written?.traces.map(({ kind, pages }) => [kind, pages])).toEqual([['page', [1]]]);
  expect(scanned?.unreadPages).toEqual([1]);
});

test('of what was added, only texts count, each where it is read, and no part of a longer number', async () => {
  const tags = '/StructTreeRoot<</K<</S/Form/Pg @A2/K<</Type/OBJR/Obj @A2text>>>>>>';
  const { page, save } = await opened(handmade('A1 A2', { catalog: tags, A1text: `<<>> stream ${line('4417')}` }));
  const place = { kind: 'text', rotation: 0, opacity: 1, style: DEFAULT_TEXT_STYLE } as const;
  const traces = async (...texts: string[]) => {
    const objects = texts.map((text, at): AddedText => {
      return { ...place, id: `ae-table-a1-4417-${at}`, text, rect: [10.4417, 30 * at, 300, 30 * at + 20] };
    });
    const { bytes, removedTexts } = await save([page(0, { redactions: [ZONE] }), page(1, { objects })]);
    return (await findTraces(await openPdf(bytes), removedTexts, 'acte')).traces;
  };
  expect(await traces('Vu', '44 170')).toEqual([]);
  expect(await traces('Vu', '4 417')).toEqual([{ word: '4417', isMeant: true, kind: 'page', pages: [1] }]);
});

test.each<[string, string[], string[], string[]]>([
  ['a name with its company', ['M. Jean Dupont'], ['Jean', 'Dupont'], []],
  ['an address', ['12 rue des Lilas 75012 Paris'], ['75012', 'Lilas', 'Paris'], []],
  [
    'an e-mail address that names somebody, and one that does not',
    ['jeanne.martin@ville.fr', 'accueil@ville.fr'],
    ['jeanne.martin@ville.fr', 'accueil@ville.fr'],
    ['jeanne', 'martin'],
  ],
  ['a date, in words and in digits', ['né le 12 mars 1975', '12/03/1975'], ['12 mars 1975', '12/03/1975'], ['mars']],
  ['a number in groups', ['06 12 34 56 78'], ['06 12 34 56 78'], []],
  ['a number plate', ['immatriculée GK-482-TR,', 'FB 119 QZ'], ['GK-482-TR', 'FB 119 QZ'], ['immatriculée']],
  ['a word that tells by itself', ['diabète'], ['diabète'], []],
  ['what tells nobody', ['de la', '12', 'en 2024', 'Mme'], [], []],
])('of %s', (_, texts, sure, common) => {
  const words = lostWords(texts);
  expect(words.flatMap(({ text, isCommon }) => (isCommon ? [] : text))).toEqual(sure);
  expect(words.flatMap(({ text, isCommon }) => (isCommon ? text : []))).toEqual(common);
});

test.each([
  ['in a narrow cell', ['Vandenbrou', 'cke'], ['page: 1'], false],
  ['anywhere', ['Mme Vanden', 'broucke est venue'], [], false],
  ['not at all', ['Mme Vanden', 'est venue'], [], true],
])('a removed name that is broken without a hyphen: %s', async (_, lines, places, clean) => {
  const A2text = `<<>> stream ${lines.map((text, at) => line(text, 90 - 24 * at)).join(' ')}`;
  const { told, isClean } = await left({ A1text: `<<>> stream ${line('Vandenbroucke')}`, A2text });
  expect([told, isClean]).toEqual([places, clean]);
});
