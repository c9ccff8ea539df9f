import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import type { Standard } from '../../metadata/standard';
import { asStream, dictAt, dictsAt, entryAt, listAt, nameAt, numberAt, objectAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { savePdf } from '../../pdf/savePdf';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1, toHex } from '../../pdf/strings';
import { inspect } from '../inspection/inspection';
import { colorRules } from '../rules/colorRules';
import { transparencyRules } from '../rules/transparencyRules';
import { applyColorProfile } from './applyColorProfile';
import { iccProfile, textDescription } from './iccProfile';
import { srgbProfile } from './ownProfiles';
import { attachedCmyk, settleColors } from './settleColors';

const profile = (space: string, components: number, deviceClass = 'prtr') => {
  const bytes = iccProfile(deviceClass, space, 'Lab ', [['desc', textDescription('Theirs')]]);
  return `<</N ${components}/Filter/ASCIIHexDecode>> stream ${toHex(bytes)}>`;
};
const intent = (kind = 'GTS_PDFA1') =>
  `/OutputIntents[<</S/${kind}/OutputConditionIdentifier(Theirs)/DestOutputProfile @output>>]`;

const painted = (content: string, objects: Record<string, string> = {}) =>
  openPdf(
    handmade('a', { resources: '<<>>', output: profile('CMYK', 4), ...objects, atext: `<<>> stream ${content}` }),
  );
const findings = (doc: PDFDocument, standard: Standard) =>
  colorRules.flatMap(rules => rules.check(inspect(doc), standard)).map(({ clause }) => clause);

const tint = '<</FunctionType 2/Domain[0 1]/N 1/C0[0 0 0 0]/C1[0 1 1 0]>>';
const spot = (name: string, space = '/DeviceCMYK') => `[/Separation/${name} ${space} ${tint}]`;

const PROFILED = { resources: '<</ColorSpace<</C[/ICCBased @output]/DefaultCMYK[/ICCBased @output]>>>>' };
const MIXING = '/Group<</S/Transparency/CS[/ICCBased @output]>>';
const TWICE = ['6.2.4.2'];

test.each<[string, string, Record<string, string>, Standard, string[]]>([
  ['nothing is painted', '1 0 0 rg', {}, 'A-2b', []],
  ['grey without an output profile', '0 0 9 9 re f', {}, 'A-2b', ['6.2.4.3']],
  ['inks that the output profile describes', '0 0 0 1 k 0 0 9 9 re f', { catalog: intent() }, 'A-1b', []],
  ['a screen’s colours beside it', '1 0 0 rg 0 0 9 9 re f', { catalog: intent() }, 'A-1b', ['6.2.3.3']],
  [
    'those with a profile of their own, also in a form that was given them',
    '1 0 0 rg /F Do',
    {
      resources: '<</ColorSpace<</DefaultRGB[/ICCBased @rgb]>>/XObject<</F @form>>>>',
      rgb: profile('RGB ', 3),
      form: '<</Subtype/Form/BBox[0 0 9 9]/Resources<<>>>> stream 0 0 9 9 re f',
    },
    'A-2b',
    [],
  ],
  [
    'a profile for other colours',
    '/C cs 0 0 9 9 re f',
    { resources: '<</ColorSpace<</C[/ICCBased @output]>>>>', output: profile('CMYK', 3) },
    'A-2b',
    ['6.2.4.2'],
  ],
  [
    'overprinted inks with a profile',
    '/G gs /C cs 0 0 9 9 re f',
    { resources: '<</ColorSpace<</C[/ICCBased @output]>>/ExtGState<</G<</OP true/OPM 1>>>>>>' },
    'A-2b',
    ['6.2.4.2'],
  ],
  [
    'one name for two inks',
    '/A cs 0 0 9 9 re f /B cs 0 0 9 9 re f',
    { catalog: intent(), resources: `<</ColorSpace<</A ${spot('Red')}/B ${spot('Red', '[/ICCBased @output]')}>>>>` },
    'A-3b',
    ['6.2.4.4'],
  ],
  [
    'inks that have the output profile themselves',
    '/C cs 0 0 9 9 re f',
    { catalog: intent(), ...PROFILED },
    'A-4',
    TWICE,
  ],
  [
    'inks that have that of the inks in which they are mixed',
    '/C cs 0 0 9 9 re f',
    { a: MIXING, ...PROFILED },
    'A-4',
    TWICE,
  ],
])('%s', async (_, content, objects, standard, clauses) => {
  expect(findings(await painted(content, objects), standard)).toEqual(clauses);
});

const MIXED = {
  resources: `<</ColorSpace<</S ${spot('Red')}/N[/DeviceN[/Cyan/Gold]/DeviceCMYK @tint]>>/XObject<</I @image/P @palette/F @form>>/ExtGState<</G @overprint>>>>`,
  tint: '<</FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1 0 1]>> stream { 0 exch 0 }',
  overprint: '<</OP true/OPM 1>>',
  image: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceCMYK>> stream abcd',
  palette:
    '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace[/Indexed/DeviceCMYK 0<00000000>]>> stream a',
  form: '<</Subtype/Form/BBox[0 0 9 9]/Group<</S/Transparency/CS/DeviceCMYK>>/Resources<<>>>> stream 0 1 0 0 k 0 0 9 9 re f',
};
const CONTENT =
  '/G gs /I Do /P Do /F Do /S cs 1 scn 0 0 9 9 re f /N cs 1 1 scn 0 0 9 9 re f 1 0 0 RG 0 0 9 9 re S BI /W 1/H 1/BPC 8/CS/CMYK ID abcd EI';

const outputOf = (doc: PDFDocument) => {
  const intents = dictsAt(doc.catalog, 'OutputIntents') as PDFDict[];
  expect(intents.map(dict => nameAt(dict, 'S'))).toEqual(['GTS_PDFA1']);
  return asStream(objectAt(intents[0], 'DestOutputProfile'));
};

test.each<[Standard, number]>([
  ['A-1b', 3],
  ['A-2b', 3],
  // Where transparent things are mixed in inks, none of these may have a profile of its own.
  ['A-4', 4],
])('in a copy for %s, a profile tells what all colours are', async (standard, components) => {
  const doc = await painted(CONTENT, MIXED);
  const seen = inspect(doc);
  await settleColors(seen, standard);
  expect(seen.once(attachedCmyk)).toEqual({ images: 1, content: true });
  const saved = await openPdf(await savePdf(doc));
  expect(findings(saved, standard)).toEqual([]);
  expect(numberAt(outputOf(saved)?.dict, 'N')).toBe(components);
  const page = saved.getPages()[0]?.node;
  expect(latin1(readableBytes(asStream(objectAt(page, 'Contents'))) ?? new Uint8Array())).toContain(CONTENT);
});

test('a profile also tells in which colours transparent things are mixed', async () => {
  const doc = await painted('', { a: '/Group @group', group: '<</S/Transparency/CS/DeviceCMYK>>' });
  await settleColors(inspect(doc), 'A-2b');
  const group = dictAt(doc.getPages()[0]?.node, 'Group');
  expect(asStream(listAt(group, 'CS')?.[1])).toBeDefined();
});

test('a document’s own print profile stays, and its inks belong to it', async () => {
  const doc = await painted(CONTENT, { ...MIXED, catalog: intent('GTS_PDFX') });
  const seen = inspect(doc);
  await settleColors(seen, 'A-2b');
  expect(seen.once(attachedCmyk)).toEqual({ images: 0, content: false });
  expect(findings(doc, 'A-2b')).toEqual([]);
  expect(latin1(readableBytes(outputOf(doc)) ?? new Uint8Array())).toContain('Theirs');
  const resources = dictAt(doc.getPages()[0]?.node.Parent(), 'Resources');
  expect(dictAt(resources, 'ColorSpace')?.keys().map(String)).toEqual(['/S', '/N', '/DefaultRGB']);
  expect(nameAt(asStream(objectAt(dictAt(resources, 'XObject'), 'I'))?.dict, 'ColorSpace')).toBe('DeviceCMYK');
  // Inks that leave what is under them go on doing so.
  expect(numberAt(dictAt(dictAt(resources, 'ExtGState'), 'G'), 'OPM')).toBe(1);
});

test.each(['', intent()])('in PDF/A-4, inks have no profile beside that of the output (%s)', async catalog => {
  const doc = await painted('/C cs 0 0 9 9 re f 0 0 0 1 k 0 0 9 9 re f', { catalog, a: MIXING, ...PROFILED });
  await settleColors(inspect(doc), 'A-4');
  expect([...findings(doc, 'A-4'), ...transparencyRules.flatMap(rules => rules.check(inspect(doc), 'A-4'))]).toEqual(
    [],
  );
  expect(latin1(readableBytes(outputOf(doc)) ?? new Uint8Array())).toContain('Theirs');
});

test('a chosen profile becomes that of the output, and describes colours that have none', async () => {
  const doc = await painted('', {
    ...MIXED,
    catalog: intent(),
    a: '/Resources<</ColorSpace<</DefaultRGB/DeviceRGB>>>>',
  });
  await expect(applyColorProfile(doc, new Uint8Array(200))).rejects.toThrow('pas un profil de couleur');
  expect(latin1(readableBytes(outputOf(doc)) ?? new Uint8Array())).toContain('Theirs');

  const { description } = await applyColorProfile(doc, srgbProfile());
  expect(description).toBe('sRGB IEC61966-2.1 (Ostrel PDF)');
  expect(readableBytes(outputOf(doc))).toEqual(srgbProfile());
  const spacesOf = (holder: PDFDict | undefined) => dictAt(dictAt(holder, 'Resources'), 'ColorSpace');
  expect(nameAt(spacesOf(doc.getPages()[0]?.node), 'DefaultRGB')).toBe('DeviceRGB');
  const form = doc.context
    .enumerateIndirectObjects()
    .find(([, object]) => nameAt(asStream(object)?.dict, 'Subtype') === 'Form');
  expect(listAt(spacesOf(asStream(form?.[1])?.dict), 'DefaultRGB')?.[1]).toBe(outputOf(doc));
  expect(entryAt(spacesOf(asStream(form?.[1])?.dict), 'DefaultCMYK')).toBeUndefined();
});
