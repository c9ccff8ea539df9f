/*
 * Runs whole builds on small handmade PDFs and checks the notes, the list of what is missing and
 * the bytes that come out. Each test goes through made, which turns partial options into one
 * order, builds it and adds readers for the result. Batches with several passes are played by
 * calling made again with the bytes of the first result, along with its security or removed texts
 * where the test is about those.
 */
import { expect, onTestFinished, test } from 'vitest';
import { codecInNode } from '../../../../test/codecInNode';
import { handmade, outline } from '../../../../test/fixtures/handmade';
import { liberationSans } from '../../../../test/fixtures/liberationSans';
import { pdfReaders } from '../../../../test/pdfReaders';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from '../../decorations/headerFooter';
import { DEFAULT_WATERMARK } from '../../decorations/watermark';
import { readInfo } from '../../metadata/storedInfo';
import { annotations } from '../../pdf/annotations';
import { readEncryption } from '../../pdf/encryption/encryptionInfo';
import { ALL_PERMISSIONS } from '../../pdf/encryption/permissions';
import { textAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { encryptPdf } from '../../protection/encryptDocument';
import { DEFAULT_REDACTION_STYLE } from '../../redaction/coverStyle';
import { DEFAULT_TYPE } from '../../reduction/optimizeChoice';
import { findBroken } from '../../standards/findBroken';
import { inspect } from '../../standards/inspection/inspection';
import { setFontSource } from '../../systemFonts/systemFonts';
import { activeCommands } from '../activeCommands';
import type { FileOptions } from '../options';
import { type BuildPass, EMPTY_PASS, passesOf } from '../passes';
import { DEFAULT_BATCH_STAMP } from '../stamp';
import type { BuiltFile, FileOrder } from './fileToBuild';
import { openAndBuild } from './openAndBuild';
import { requireRights } from './openBatchFile';

/**
 * With tagLayout false, the accessibility part leaves tagLayout out of the extras, even for a
 * PDF/UA copy.
 */
const own = {
  redactionStyle: DEFAULT_REDACTION_STYLE,
  author: 'Camille',
  identity: { stampModel: 'date' },
  images: { color: DEFAULT_TYPE, gray: DEFAULT_TYPE },
  tagLayout: false,
} as const;

/** With one build, as long as the order of what is chosen allows that. */
async function made(file: Uint8Array, given: Partial<FileOptions>, password = '', more: Partial<FileOrder> = {}) {
  const options: FileOptions = { output: 'pdf', ...given };
  // Options whose order needs a second build fail at the check below, instead of being tested with
  // only their first half done.
  const [pass, ...others] = passesOf(options.order, activeCommands(options)) as BuildPass[];
  expect(others).toEqual([]);
  // Without any active command there is no pass, so the empty one stands in and the file is still
  // built. What a test gives in more comes last and can replace any of these, such as isLast.
  const order: FileOrder = {
    name: 'Acte.pdf',
    options,
    own,
    isLast: true,
    shrinks: !!options.shrink,
    pass: pass ?? EMPTY_PASS,
    ...more,
  };
  const built = (await openAndBuild(file, password, order, {
    codec: codecInNode,
    // Twelve pages have their numbers already, so the first page of a file gets 13.
    numberPages: async () => 12,
  })) as BuiltFile;
  // The readers get the password that opened the input. A test that protects the file anew and
  // reads the result must therefore keep that password valid.
  return { ...built, ...pdfReaders(built.bytes, password) };
}

/**
 * A mark for redaction over the place where a handmade page shows its word. It is pending until
 * applyMarks is chosen.
 */
const MARK = '<</Type/Annot/Subtype/Redact/Rect[10 140 200 180]/Contents(x)>>';
/**
 * Nothing but the number at the bottom right, so a VEXA number found in a page's text can only
 * come from here.
 */
const BATES = {
  ...DEFAULT_HEADER_FOOTER,
  header: EMPTY_BAND,
  footer: { ...EMPTY_BAND, right: '{bates}' },
};

test('all operations on pages are done in one build, and its notes tell them in their order', async () => {
  const file = handmade('SECRET A2', { SECRET: '/Annots[@mark]', mark: MARK, A2: '/Rotate 90' });
  // The search has no terms and no patterns, so it finds nothing. Its text still matters: it is
  // what the applied mark shows on the first page.
  const { notes, pages, pageCount, everything } = await made(file, {
    redact: { terms: [], patterns: [], masks: [], text: 'ANONYME' },
    applyMarks: true,
    insertPages: { name: 'Annexe.pdf', bytes: handmade('A3'), pageCount: 1, position: 'end', after: 1 },
    headerFooter: BATES,
    watermark: { ...DEFAULT_WATERMARK, text: 'PROJET' },
    stamp: { ...DEFAULT_BATCH_STAMP, preset: { id: 'vu', label: 'VU' }, pages: 'last' },
    grayscale: true,
  });
  // The search that found nothing, the header and the watermark leave no note. Grayscale comes
  // last because it is done to the document, after all the work on pages.
  expect(notes).toEqual([
    '1 biffure(s) appliquée(s)',
    '1 page(s) insérée(s)',
    'tampon « VU » sur 1 page(s)',
    'niveaux de gris',
  ]);
  // Two pages of the file and one inserted.
  expect(pageCount).toBe(3);
  expect(everything()).not.toContain('SECRET');
  // Line breaks and runs of spaces in the extracted text would otherwise disturb the comparison.
  const texts = pages().map(text => text.replace(/\s+/g, ' '));
  expect(texts[0]).toContain('ANONYME');
  // The inserted page is numbered as well, since pages are inserted before headers and footers are
  // drawn: 12 + 1 up to 12 + 3.
  expect(texts.map(text => /VEXA-\d+/.exec(text)?.[0])).toEqual(['VEXA-000013', 'VEXA-000014', 'VEXA-000015']);
  expect(texts[2]).toContain('A3');
});

test('a comment keeps its place when the digits of that look like a phone number, and only its words are redacted', async () => {
  // The decimals of the coordinates are long enough to pass for a phone or card number, which is
  // what the patterns below look for.
  const note = (said: string) => JSON.stringify({ rect: [9.0123456789, 0.0612345678], contents: said });
  // In hex, because the fixture writes the entry as a PDF hex string between angle brackets.
  const entry = Buffer.from(note('Voir Dupont'), 'latin1').toString('hex');
  const file = handmade('A1', {
    A1: '/Annots[@note]',
    note: `<</Subtype/Text/Rect[1 1 9 9]/OPdfData<${entry}>>>`,
  });
  const redact = { terms: ['dupont'], patterns: ['phone', 'card'], masks: [], text: '' } as const;
  const { bytes, notes } = await made(file, { redact });
  const [annotation] = annotations((await openPdf(bytes)).getPage(0));
  // The entire entry is compared, so a single changed digit in rect would fail. The term in lower
  // case also finds the capital D, and five blocks stand for the six letters.
  expect(textAt(annotation?.dict, 'OPdfData')).toBe(note('Voir █████'));
  expect(notes).toEqual(['1 mention caviardée hors des pages : propriétés, signets…']);
});

test('a Bates number whose place a redaction covers is told: the report would name it, and no page shows it', async () => {
  // The mark lies on the second page only, at its foot, where the right part of the footer is
  // drawn.
  const place = { marks: '/Annots[@mark]', mark: '<</Type/Annot/Subtype/Redact/Rect[100 0 300 60]>>' };
  const file = handmade('A1 marks', place);
  const { pages, missing } = await made(file, { applyMarks: true, headerFooter: BATES });
  // The second page has its number too, but the redaction hides it. The note below must name page
  // 2, so that nobody looks there for the number in vain.
  expect(pages().map(text => /VEXA-\d+/.exec(text)?.[0])).toEqual(['VEXA-000013', undefined]);
  expect(missing).toEqual(['en-tête ou pied de page en partie caché par le caviardage, page(s) 2']);
});

/**
 * Differs from full permissions in printing alone, so the line that qpdf prints about it tells
 * whose protection a result carries.
 */
const LIMITS = { ...ALL_PERMISSIONS, printing: false };

test('a file stays as protected as it came, unless the run protects it or a standard forbids it', async () => {
  const locked = await encryptPdf(handmade('A1'), { userPassword: 'u', ownerPassword: 'o', permissions: LIMITS });
  // No security in the options: the file keeps what it came with, and nothing needs to be told.
  const kept = await made(locked, {}, 'u');
  expect(kept.notes).toEqual([]);
  expect(kept.qpdf('--show-encryption')).toContain('print low resolution: not allowed');
  // Nobody has typed the owner's password here.
  expect((await openPdf(kept.bytes, 'o')).getPageCount()).toBe(1);

  const security = { userPassword: 'u', ownerPassword: '', permissions: ALL_PERMISSIONS };
  // The same user password, but full permissions: printing is allowed now, so the settings of the
  // run have replaced those of the file.
  expect((await made(locked, { security }, 'u')).qpdf('--show-encryption')).toContain('print low resolution: allowed');
  // The input needed a password to open and the result does not, which is the one change of
  // protection that gets this note.
  const opened = await made(locked, { security: { userPassword: '', ownerPassword: 'o', permissions: LIMITS } }, 'o');
  expect(opened.notes).toEqual(['s’ouvre sans mot de passe, contrairement au fichier d’origine']);
  // PDF/A forbids encryption, so the protection is dropped and the note says so.
  const archive = await made(locked, { pdfa: '2b' }, 'u');
  expect(archive.notes[0]).toBe('protection non appliquée (PDF/A)');
  expect(archive.qpdf('--show-encryption')).toContain('File is not encrypted');
});

test('between two passes a file is open, and the last one locks it again', async () => {
  const locked = await encryptPdf(handmade('A1 A2'), { userPassword: 'u', ownerPassword: 'o', permissions: LIMITS });
  const range = { pages: '2', except: '', toPdf: true };
  const between = await made(locked, {}, 'u', { isLast: false, range });
  // New readers without a password, since those that made adds were given 'u'. That they can read
  // the page shows that the file is open.
  expect(pdfReaders(between.bytes).pages()).toEqual(['A2']);
  // The bytes are open now and no longer tell how they were protected, so the security from the
  // first result has to be handed on for the last build to apply.
  const last = await made(between.bytes, {}, 'u', { security: between.security });
  await expect(openPdf(last.bytes)).rejects.toThrow('mot de passe');
});

test('an archive that only the last pass makes one again is not told to be lost', async () => {
  const { bytes } = await made(handmade('A1'), { pdfa: '2b' });
  // Most files of an office are archives: nobody would find among them what has to be checked.
  expect(await made(bytes, {})).toMatchObject({ notes: ['n’est plus une archive PDF/A'], missing: [] });
  // The same archive and the same choice, but not the last build: neither the level nor its loss
  // is told yet, as only the last build sets the standard.
  expect((await made(bytes, { pdfa: '2b' }, '', { isLast: false })).notes).toEqual([]);
});

test('what the author of a file forbids is not done to it, unless his password is given', async () => {
  // The user password below is empty, so anyone can open the file, but without the rights of its
  // owner.
  const permissions = { ...ALL_PERMISSIONS, modifying: false };
  const locked = await encryptPdf(handmade('A1'), { userPassword: '', ownerPassword: 'o', permissions });
  await expect(made(locked, {})).rejects.toThrow('l’auteur de ce document interdit les modifications');
  // The owner's password lifts the limits, so the same file is built.
  expect((await made(locked, {}, 'o')).pageCount).toBe(1);

  // Of a closed file nobody has been asked for a password yet.
  const closed = await encryptPdf(handmade('A1'), { userPassword: 'u', ownerPassword: 'o', permissions });
  const encryption = (await readEncryption(closed)) ?? null;
  const toPdf = true;
  // The three calls go from no password, which stops at the lock, to the user's, which opens the
  // file but leaves the author's limits in force, to the owner's, which passes.
  await expect(requireRights(encryption, undefined, { toPdf })).rejects.toThrow('protégé par un mot de passe');
  await expect(requireRights(encryption, 'u', { toPdf })).rejects.toThrow('interdit les modifications');
  await requireRights(encryption, 'o', { toPdf });
});

// Each level is tied to a version of PDF: PDF/A-1 to 1.4, PDF/A-2 to 1.7 and PDF/A-4 to 2.0.
// Output for the Web must not change that header.
test.each([
  ['1b', '%PDF-1.4'],
  ['2b', '%PDF-1.7'],
  ['4', '%PDF-2.0'],
] as const)('an archive of level %s is one for the Web too', async (pdfa, header) => {
  // The page's content is replaced by an empty stream, so there is no text whose font would have
  // to be embedded for PDF/A.
  const blank = handmade('A1', { A1text: '<<>> stream ' });
  const { bytes, notes, qpdf } = await made(blank, { pdfa, web: true });
  expect(notes).toEqual([`PDF/A-${pdfa}`]);
  expect(Buffer.from(bytes).toString('latin1', 0, 8)).toBe(header);
  expect(qpdf('--check-linearization')).toContain('no linearization errors');
  // Object streams came with PDF 1.5, so an archive of level 1b has to do without them while the
  // others use them.
  expect(Buffer.from(bytes).includes('/ObjStm')).toBe(pdfa !== '1b');
  expect(findBroken(inspect(await openPdf(bytes), { file: bytes }), `A-${pdfa}`)).toEqual([]);
});

test('an attached file that an archive can’t hold is told to be gone', async () => {
  const file = handmade('A1', {
    A1text: '<<>> stream ',
    catalog: '/Names<</EmbeddedFiles<</Names[(a.csv)@attached]>>>>',
    attached: '<</Type/Filespec/F(a.csv)/EF<</F @content>>>>',
    content: '<</Type/EmbeddedFile>> stream a;b',
  });
  // PDF/A-2 takes only PDF/A files as attachments, so the CSV goes. The copy is still announced as
  // an archive, and the loss is told beside it.
  expect((await made(file, { pdfa: '2b' })).notes).toEqual(['PDF/A-2b', '1 pièce(s) jointe(s) retirée(s) de la copie']);
});

test('marks that were applied leave a note where the file still tells their words, without naming them', async () => {
  // The word is under the mark on the page and once more in the keywords, which applying marks
  // leaves as they are.
  const file = handmade('Dupont A2', { Dupont: '/Annots[@mark]', mark: MARK, info: '/Keywords(recours, Dupont)' });
  const { notes, missing } = await made(file, { applyMarks: true });
  const note = '1 mot caviardé se lit encore ailleurs dans ce fichier ou dans son nom';
  // What is missing also stands among the notes, so the sentence appears in both lists. It gives a
  // count and not the word, which would otherwise be written down again.
  expect([notes, missing]).toEqual([['1 biffure(s) appliquée(s)', note], [note]]);

  // Whoever gets the result may know its password.
  const security = { userPassword: 'u', ownerPassword: 'o', permissions: ALL_PERMISSIONS };
  expect((await made(file, { applyMarks: true, security }, 'u')).missing).toEqual([note]);
  // A file that came protected and stays so gets the note as well.
  expect((await made(await encryptPdf(file, security), { applyMarks: true }, 'o')).missing).toEqual([note]);

  // The first pass keeps quiet about the leftover word and hands it on in removedTexts, because a
  // later pass could still remove it.
  const between = await made(file, { applyMarks: true }, '', { isLast: false });
  expect(between.missing).toEqual([]);
  const { removedTexts } = between;
  // This build redacts nothing itself. It can find the word in the keywords only because the texts
  // removed earlier are given to it.
  expect((await made(between.bytes, { grayscale: true }, '', { removedTexts })).missing).toEqual([note]);
});

test('where marks are applied, attached files are told to be left as they were', async () => {
  const file = handmade('A1', {
    A1: '/Annots[@mark]',
    mark: MARK,
    catalog: '/Names<</EmbeddedFiles<</Names[(a.csv)@attached]>>>>',
    attached: '<</Type/Filespec/F(a.csv)/EF<</F @content>>>>',
    content: '<</Type/EmbeddedFile>> stream a;b',
  });
  // Only the pages are redacted: the CSV may hold the same words, so the user is told to look.
  // Without a redaction, as below, there is nothing to tell.
  expect((await made(file, { applyMarks: true })).missing).toEqual(['1 fichier joint non caviardé']);
  expect((await made(file, {})).missing).toEqual([]);
});

test('a redaction of words names the marks of other programs that nobody has applied', async () => {
  const file = handmade('A1', { A1: '/Annots[@mark]', mark: MARK });
  const redact = { terms: ['Dupont'], patterns: [], masks: [], text: '' };
  // The term isn't in the file at all, so the note comes from the pending mark alone. Applying the
  // marks in the same run settles it.
  expect((await made(file, { redact })).missing).toEqual([
    '1 biffure d’un autre logiciel non appliquée : ce qui est dessous peut rester lisible',
  ]);
  expect((await made(file, { redact, applyMarks: true })).missing).toEqual([]);
});

test('what is redacted goes from all that the file says beside its pages, and from nothing else', async () => {
  // The name is spread over the places where a PDF keeps text beside its pages: properties,
  // bookmarks, page labels, destinations, metadata, form data, scripts, comments, links, layers
  // and tags. The entries about Recours are there to stay unchanged.
  const file = handmade('A1 A2', {
    info: '/Title(Dossier Dupont)/Author(J. DUPONT)/Keywords(recours; dupont)/CreationDate(D:20200101)/Service(Adobe)',
    ...outline(['/Title(Suites Dupont)/Dest(dupont_1)', '/Title(Recours)/Dest(suite)']),
    catalog: `/Outlines @outlines/PageLabels<</Nums[0<</P(Dupont-)/S/D>>]>>/Metadata @xmp/AcroForm<</Fields[@answer]/XFA[(data)@xfa]>>
      /Names<</Dests<</Names[(dupont_1)[@A2/Fit](suite)[@A2/Fit]]>>/JavaScript<</Names[(dupont)<</S/JavaScript/JS @script>>(go)<</S/JavaScript/JS(1)>>]>>
      /EmbeddedFiles<</Names[(1)@file]>>>>/OCProperties<</OCGs[@layer]/D<</Order[@layer]>>>>/StructTreeRoot @tags`,
    A2: '/Annots[@note @answer @link]',
    xmp: '<</Type/Metadata/Subtype/XML>> stream <x:xmpmeta><rdf:RDF><a b="Dupont"/></rdf:RDF></x:xmpmeta>',
    xfa: '<<>> stream <nom>Dupont</nom>',
    script: '<<>> stream var nom = "Dupont";',
    note: '<</Subtype/Text/Rect[1 1 9 9]/Contents(Voir Dupont, demain)>>',
    answer: '<</Subtype/Widget/Rect[9 1 19 9]/FT/Tx/T(nom)/TU(Madame Dupont)/DA(/F 12 Tf)>>',
    link: '<</Subtype/Link/Rect[30 1 39 9]/A<</S/URI/URI(mailto:jean.dupont\\100a.fr)>>>>',
    file: '<</Type/Filespec/F(a.txt)/Desc(Lettre de Dupont)/EF<</F @text>>>>',
    text: '<</Type/EmbeddedFile>> stream a',
    layer: '<</Type/OCG/Name(Plan Dupont)>>',
    tags: '<</Type/StructTreeRoot/K @figure>>',
    figure: '<</Type/StructElem/S/Figure/P @tags/Pg @A2/Alt(Portrait de Dupont)>>',
  });
  const redact = { terms: ['dupont'], patterns: ['phone'], masks: [], text: '' } as const;
  const { notes, missing, everything, qpdf, bytes } = await made(file, { redact });
  // The number of mentions is left open, so the fixture can grow without changing this line.
  expect(notes[0]).toMatch(/^\d+ mentions caviardées hors des pages : propriétés, signets…$/);
  expect(missing).toEqual(['1 fichier joint non caviardé']);
  // With failsAttached, the attached file that was only noted above makes the whole build fail.
  await expect(made(file, { redact: { ...redact, failsAttached: true } })).rejects.toThrow('1 fichier joint non');
  // PDF text strings may be UTF-16 with the high byte first, while Node writes the low byte first,
  // hence the swap.
  const utf16 = Buffer.from('upont', 'utf16le').swap16();
  // Without its first letter, the word is found whether it began with D or d. Plain text,
  // capitals, raw UTF-16 and UTF-16 in hex are each searched for.
  for (const word of ['upont', 'UPONT', utf16.toString('latin1'), utf16.toString('hex')])
    expect(everything().includes(word), word).toBe(false);
  const { title, author } = readInfo(await openPdf(bytes), bytes);
  expect([title, author]).toEqual(['Dossier █████', 'J. █████']);
  expect(everything()).toContain('(Recours)');
  // The first bookmark led to a destination whose own name held the word. That name has to change
  // in both places at once, or the bookmark would no longer reach page 2.
  expect(qpdf('--json', '--json-key=outlines')).toContain('"destpageposfrom1": 2');
});

test.each([{ pdfa: '2b' }, { standard: 'X-4' }] as const)(
  'a copy with the standard %j declares PDF/UA too',
  async chosen => {
    // The page has real text, and both PDF/UA and these standards want its font embedded, so a
    // source that knows this one family is put in place.
    setFontSource(async family => (family === 'Liberation Sans' ? { bytes: liberationSans(), subset: true } : null));
    // The font source is shared by the whole module. Without this, later tests would find the font
    // as well.
    onTestFinished(() => setFontSource(null));
    const { notes } = await made(handmade('A1'), { ...chosen, pdfua: true });
    // This label appears only if the build declares PDF/UA. Otherwise the note would begin with
    // 'balisé'.
    expect(notes).toContain('PDF/UA-1');
  },
);

test('a file that still has hidden layers tells of them, unless they are cleaned out', async () => {
  // OFF lists the layers that are hidden when the file is opened.
  const plan = handmade('A1', {
    catalog: '/OCProperties<</OCGs[@owners]/D<</OFF[@owners]>>>>',
    owners: '<</Type/OCG/Name(Owners)>>',
  });
  expect((await made(plan, {})).notes).toEqual(['calques masqués encore dans le fichier : Owners']);
  // The layer's name must not turn up in any note, whatever else the cleaning may tell.
  expect((await made(plan, { sanitize: { hiddenLayers: true } })).notes.join()).not.toContain('Owners');
});
