/*
 * Runs text recognition through the real feature, its commands and the document state, with only
 * the recognition engine and the speller replaced. Each test sets what `engine.read` answers for a
 * page index, starts a run through `play()` and then checks the words held in the state, the
 * status message, the search results or the saved PDF. The doubles share the hoisted objects
 * `engine` and `speller`, so a test changes their behaviour by assigning to them before, or
 * between, runs. The check of doubtful words is driven by `answer`, which expects the title that
 * counts them and then presses a button.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade, link } from '../../../../test/fixtures/handmade';
import { photograph } from '../../../../test/fixtures/photograph';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import { picturePage } from '../../../core/creation/picturePage';
import { changePage } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import { newRecognitionZone } from '../../../core/ocr/recognitionZones';
import { withZones } from '../../../core/pages/pageZones';
import { openPdf } from '../../../core/pdf/openPdf';
import type { OcrWord } from '../../../core/text/ocrWord';
import { unreadableWords } from '../../../core/text/unreadableWords';
import type { PageView } from '../../pdf/editing/pageView';
import { badlyRead } from '../../pdf/ocr/badlyRead';
import type { OcrPageResult } from '../../pdf/ocr/recognize';
import { recognizedWords } from '../../pdf/ocr/recognizedWords';
import type { DocumentSource } from '../../pdf/opening/source';
import { type PageSearch, scanDocument, searchPatterns, searchTerms } from '../../pdf/reading/search';
import { loadOcrChoice } from '../../state/ocr/ocr';
import { recognition } from '../../state/ocr/recognition';
import { cancelActions } from '../../window/runner';
import { recognitionFeature } from './recognitionFeature';
import { runOcr } from './runOcr';

/**
 * Each word is 40 wide and 10 high, so `x` alone decides whether it meets a zone, a redaction or
 * the unread area below. The default of 95 counts as sure; the tests use 60 and less, or the 79
 * given to unknown words, for doubtful ones.
 */
const word = (text: string, x = 20, confidence = 95): OcrWord => ({ text, rect: [x, 100, x + 40, 110], confidence });
const reading = (words: OcrWord[], orientation = 0): OcrPageResult => ({
  words,
  orientation,
  skew: 0,
  confidence: 90,
  language: 'fra',
});

/**
 * The mock factories are moved above the imports, so what they use must be hoisted as well. The
 * mock looks up `engine.read` at each call, which lets a test replace it after the modules were
 * loaded.
 */
const engine = vi.hoisted(() => ({
  read: (_pageIndex: number): Promise<unknown> => Promise.reject(),
}));
vi.mock('../../pdf/ocr/recognize', () => ({
  recognizePageDetailed: (view: PageView) => engine.read(view.pageIndex),
  /** Each page has a name at this place. */
  unreadAreas: async (_view: PageView, _rotation: number, words: readonly Rect[]) => {
    // The area counts as read only if a word starts exactly at x = 120, as `word('Jean', 120)`
    // does. A word elsewhere leaves [120, 100, 160, 110] unread.
    return words.some(([left]) => left === 120) ? [] : [[120, 100, 160, 110]];
  },
  // Stands for the new picture of a page: whatever the original looked like, it is 300 by 200 and
  // has no text of its own.
  straightenedPagePdf: () => picturePage({ format: 'jpg', bytes: photograph(1) }, { width: 300, height: 200 }),
}));
const speller = vi.hoisted(() => ({ unknown: new Set<string>(), added: [] as string[] }));
vi.mock('../../state/spelling/speller', () => ({
  loadFrenchSpeller: async () => ({
    // A word is unknown only if a test put exactly this spelling into `unknown`, without the
    // punctuation around it.
    misspelled: async (words: string[]) => new Set(words.filter(word => speller.unknown.has(word))),
    suggestions: async (word: string) => [word.replace('rn', 'm')],
    addWord: async (word: string) => speller.added.push(word),
  }),
}));
beforeEach(() => {
  speller.unknown = new Set();
  engine.read = async () => reading([word('Reconnu')]);
});

const page = (content: string) => `<<>> stream ${content}`;
const shown = (text: string, mode = 0) => `BT ${mode} Tr /F 9 Tf 20 150 Td (${text}) Tj ET`;
/**
 * Four kinds of page: A is a bare scan, B a scan with text in mode 3, which PDF draws invisibly,
 * as recognised text usually is, C is plain text, and D is text with a link. The tests rely on
 * this order.
 */
const FILE = handmade('A B C D', {
  resources: '<</Font<</F @font>>/XObject<</Scan @scan>>>>',
  scan: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream x',
  Atext: page('/Scan Do'),
  Btext: page(`/Scan Do ${shown('mauvaise lecture du scanner', 3)}`),
  Ctext: page(shown('une page de texte sans rien dessus')),
  D: '/Annots[@link]',
  Dtext: page(shown('une page de texte avec un lien')),
  link: link('/A<</S/URI/URI(https://a.fr)>>'),
});

async function play() {
  const played = playDocuments([recognitionFeature]);
  await played.open('/scan.pdf', FILE);
  const { app, state } = played;
  return {
    ...played,
    // The check is off unless a test asks for it, since `choice` is spread last. Otherwise
    // doubtful words would open the dialog at the end of a run.
    run: (choice: Partial<OcrChoice>) => runOcr(app, { ...loadOcrChoice('fra'), verify: false, ...choice }),
    words: () => state().pages.map(({ ocrWords }) => ocrWords.map(({ text }) => text).join(' ')),
    saved: async () => pdfReaders((await app.doc.build()).bytes),
  };
}

test('a page that becomes its picture stays cropped where it was, turned as it is shown', async () => {
  const played = playDocuments([recognitionFeature]);
  const file = handmade('A', {
    resources: '<</Font<</F @font>>>>',
    A: '/Rotate 90',
    Atext: page(shown('une page de texte sans rien dessus')),
  });
  await played.open('/tourne.pdf', file);
  const crop = { left: 30, top: 0, right: 0, bottom: 5 };
  // The page is shown turned by 90° clockwise, so its left edge is at the top and its bottom edge
  // at the left. The crop of 30 at the left thus becomes 30 at the top, and 5 at the bottom
  // becomes 5 at the left. The new picture is already upright and needs the values in that form.
  played.app.doc.update(pages => changePage(pages, pages[0]?.id ?? '', () => ({ crop })));
  await runOcr(played.app, { ...loadOcrChoice('fra'), verify: false, scope: 'all', existing: 'replace' });
  expect(played.state().pages).toMatchObject([
    { ocrWords: [{ text: 'Reconnu' }], crop: { left: 5, top: 30, right: 0, bottom: 0 } },
  ]);
});

test('wrong text is replaced: nobody finds it any more, nor the new one twice', async () => {
  const { app, state, run, saved, said, words } = await play();
  await run({ scope: 'all', existing: 'replace' });
  expect(words()).toEqual(['Reconnu', 'Reconnu', 'Reconnu', 'Reconnu']);
  // The two replaced texts are those of B and C. D keeps its text, and its link with it, but still
  // receives the recognised word.
  expect(said()).toMatch(/4 page\(s\), texte d’origine remplacé sur 2 page\(s\).*1 page garde son texte/);

  const found: string[] = [];
  await scanDocument(state().pages, app.doc.source, searchTerms(['lecture', 'Reconnu', 'rien', 'lien']), {
    onPage: results => found.push(results.map(({ excerpt }) => excerpt.match).join(' ')),
  });
  // `lecture` and `rien` no longer match, because their pages became pictures. Each page gives
  // `Reconnu` once, although the word is in the state and also gets into the file.
  expect(found).toEqual(['Reconnu', 'Reconnu', 'Reconnu', 'lien Reconnu']);
  const { pages, carries } = await saved();
  expect(pages().map(text => text.replace(/\s+/g, ' '))).toEqual([
    'Reconnu',
    'Reconnu',
    'Reconnu',
    'une page de texte avec un lien Reconnu',
  ]);
  expect(carries().links).toHaveLength(1);

  // A single step brings back the old text of both replaced pages.
  app.doc.undo();
  expect((await saved()).pages().join()).toMatch(/mauvaise lecture.*sans rien/s);
});

test('of a page of text, only what its fonts don’t explain is read; until then who redacts hears of it', async () => {
  const { app, open, run, state, words } = await play();
  // Collects the numbers of the pages that the search reports as not fully readable, counted from
  // 1, and all matches in the order of the pages.
  const unread = async () => {
    const [numbers, found]: [number[], string[]] = [[], []];
    await scanDocument(state().pages, app.doc.source, searchTerms(['recours', 'au']), {
      isThorough: true,
      onPage(results, page, isUnread) {
        if (isUnread) numbers.push(page);
        found.push(...results.map(({ excerpt }) => excerpt.match));
      },
    });
    return [numbers, found];
  };
  const heading = '/F 9 Tf 20 150 Td (Avis de la commission des recours) Tj';
  // Font G maps the codes 41 to 7a to characters from U+E000 on, which stand for no letter: `a`,
  // code 61, becomes U+E020. So `au` and `Jean` are drawn on page 2 but can't be searched, while
  // the heading in font F can.
  await open(
    '/avis.pdf',
    handmade('A B', {
      resources: '<</Font<</F @font/G @mute>>>>',
      mute: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode @none>>',
      none: '<<>> stream begincodespacerange <00> <ff> endcodespacerange beginbfrange <41> <7a> <e000> endbfrange',
      Atext: page(`BT ${heading} ET`),
      Btext: page(`BT ${heading} /G 9 Tf 0 -49 Td (au) Tj 120 0 Td (Jean) Tj ET`),
    }),
  );
  expect(await unread()).toEqual([[2], ['recours', 'recours']]);

  const au: OcrWord = { text: 'au', rect: [20, 100, 30, 107] };
  // The engine reads `recours` where the heading has it already, so only `au` may be added. If
  // both were kept, the search would find `recours` three times.
  engine.read = async () => reading([{ text: 'recours', rect: [120, 149, 155, 157] }, au]);
  await run({ scope: 'textless' });
  expect(words()).toEqual(['', 'au']);
  // A name was not read.
  expect(await unread()).toEqual([[2], ['recours', 'recours', 'au']]);
  // With `Jean` read as well, nothing on page 2 remains unexplained. The undo comes first so that
  // the page is read afresh, without the `au` of the first run.
  engine.read = async () => reading([au, { text: 'Jean', rect: [140, 100, 159, 107] }]);
  app.doc.undo();
  await run({ scope: 'textless' });
  expect(await unread()).toEqual([[], ['recours', 'recours', 'au']]);

  // The saved file must also explain all its words when it is opened without the state of this
  // window.
  const [, saved] = (await openPdf((await app.doc.build()).bytes)).getPages();
  expect(saved && unreadableWords(saved)).toEqual([]);
});

test('who redacts finds a number whole, and once, though one of its digits had to be recognised', async () => {
  const { app, open, run, state } = await play();
  // In font G only the digit 4 has no readable character, and it occurs once, in `3456`. Twenty
  // characters of 6 points each stand before this group, so it starts at 20 + 120 = 140 and ends
  // at 164, which is the place of the word that the engine reads below.
  await open(
    '/iban.pdf',
    handmade('A', {
      resources: '<</Font<</F @font/G @partly>>>>',
      partly: '<</Type/Font/Subtype/Type1/BaseFont/Courier/ToUnicode @map>>',
      map: '<<>> stream begincodespacerange <00> <ff> endcodespacerange beginbfchar <34> <e000> endbfchar',
      Atext: page(
        `BT /F 9 Tf 20 150 Td (Avis de la commission des recours) Tj
          /G 10 Tf 0 -50 Td (FR76 3000 6000 0112 3456 7890 189 de Li) Tj ET`,
      ),
    }),
  );
  engine.read = async () => reading([{ text: '3456', rect: [140, 99, 164, 107] }]);
  await run({ scope: 'textless' });
  const found: string[] = [];
  // Both searches look at the same page, one for the pattern and one for terms. `189 de Li` begins
  // inside the number and ends after it, so the text must continue unbroken behind the recognised
  // group.
  const search: PageSearch = async (...page) =>
    (await Promise.all([searchPatterns(['iban'])(...page), searchTerms(['189 de Li', 'Li'])(...page)])).flat();
  await scanDocument(state().pages, app.doc.source, search, {
    isThorough: true,
    onPage: results => found.push(...results.map(({ excerpt }) => excerpt.match)),
  });
  // The number appears once: the recognised `3456` fills the gap and isn't placed beside the drawn
  // digits as a second text.
  expect(found).toEqual(['FR76 3000 6000 0112 3456 7890 189', '189 de Li', 'Li']);
});

test('who redacts hears on which scans a name was not recognised, or badly, until he has marked it', async () => {
  const { app, open, run, state } = await play();
  await open(
    '/scans.pdf',
    handmade('A B', {
      resources: '<</XObject<</Scan @scan>>>>',
      scan: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream x',
      Atext: page('999 0 0 999 0 0 cm /Scan Do'),
      Btext: page('999 0 0 999 0 0 cm /Scan Do'),
    }),
  );
  const told = () => badlyRead(state().pages, app.doc.source, new AbortController().signal);
  // Names by page index, read at each call, so that a later assignment changes the next run. Page
  // 1 has none and leaves the area at x = 120 unread; page 2 has a sure one there.
  const names = [[], [word('Jean', 120)]];
  engine.read = async index => reading([word('Reconnu'), ...(names[index] ?? [])]);
  await run({ scope: 'all' });
  expect(await told()).toEqual([1]);
  // The redaction from 115 to 165 encloses the whole unread area from 120 to 160, so there is
  // nothing left to warn about on page 1.
  app.doc.update(pages => changePage(pages, pages[0]?.id ?? '', () => ({ redactions: [[115, 95, 165, 115]] })));
  expect(await told()).toEqual([]);

  // The place is read now, but with a confidence of 45, and that is enough to report page 2. Page
  // 1 stays quiet, as its redaction outlasts the second run.
  names[1] = [word('Jeon', 120, 45)];
  await run({ scope: 'all' });
  expect(await told()).toEqual([2]);
});

test('a page that fails and a page upside down: what was read is one step of undo', async () => {
  const { app, state, run, words, said } = await play();
  engine.read = async index => (index === 1 ? Promise.reject(new Error('panne')) : reading([word('Lu')], 180));
  await run({ scope: 'all' });
  expect(words()).toEqual(['Lu', '', 'Lu', 'Lu']);
  // The pages that were read upside down are turned with their words. The failed page keeps its
  // rotation, as it gave no orientation.
  expect(state().pages.map(({ rotation }) => rotation)).toEqual([180, 0, 180, 180]);
  expect(said()).toContain('Page(s) non lue(s) : 2 (panne)');
  app.doc.undo();
  // Words and rotations go back together: after one undo nothing is left to undo.
  expect([words().join(''), state().canUndo]).toEqual(['', false]);
});

test('words in a zone to ignore are left out, also on a page that becomes its picture, and on copies', async () => {
  const { app, run, state, words, select, idle } = await play();
  // The zone spans 15 to 65 and covers `Mairie` at 20 to 60, but not `Bonjour` at 100 to 140. It
  // is set on the first and the third page only, so the other two keep both words.
  const zone = newRecognitionZone([15, 95, 65, 115], 'ignore');
  const [scan, , text] = state().pages;
  app.doc.updateExtras(extras =>
    withZones(extras, { recognitionZones: { [scan?.id ?? '']: [zone], [text?.id ?? '']: [zone] } }),
  );
  engine.read = async () => reading([word('Mairie'), word('Bonjour', 100)]);
  await run({ scope: 'all', existing: 'replace' });
  expect(words()).toEqual(['Bonjour', 'Mairie Bonjour', 'Bonjour', 'Mairie Bonjour']);

  // Index 2 is the page that became a picture in the first run. Its copy follows it and must leave
  // out `Mairie` as well, though the zones were given to the first pages by their ids.
  select(2);
  app.command('duplicate');
  await idle();
  await run({ scope: 'all' });
  expect(words()).toEqual(['Bonjour', 'Mairie Bonjour', 'Bonjour', 'Bonjour', 'Mairie Bonjour']);
});

test('a stop keeps the pages that were read, and says so', async () => {
  const { app, run, words, said } = await play();
  let stop = (_: Error) => {};
  const endless = new Promise((_, fail) => {
    stop = fail;
  });
  // The stop may come before the page is read.
  endless.catch(() => {});
  // One page is read at once, with a doubtful word, and the others wait until `stop` rejects them.
  // The status says 2/4 when one page is done, so waiting for it ensures that there is something
  // to keep.
  engine.read = index => (index === 0 ? Promise.resolve(reading([word('Lu', 20, 50)])) : endless);
  const running = run({ scope: 'all', verify: true });
  await vi.waitFor(() => expect(said()).toContain('OCR : page 2/4'));
  // The action is cancelled before the pending reads fail, so they end as part of a stop and not
  // as pages that couldn't be read.
  cancelActions(app);
  stop(new Error());
  expect(await running).toBe(false);
  expect(words()).toEqual(['Lu', '', '', '']);
  expect(said()).toMatch(/^OCR arrêté. OCR terminé : 1 mot/);
  // The word at 50 is doubtful and `verify` was asked for, yet a stopped run opens no check.
  expect(app.get(recognition).verifying).toBe(false);
});

test('doubtful words are corrected one by one, or all that read alike, and undone', async () => {
  const { app, run, state, words } = await play();
  const read = [word('Dupond', 20, 60), word('sûr', 70), word('~', 120, 10), word('Dupond', 170, 60)];
  engine.read = async index => reading(index === 0 ? read : index === 1 ? [word('Dupond', 20, 60)] : []);
  await run({ scope: 'all' });

  app.command('verifyOcr');
  // Four words are doubtful: `Dupond` three times, once of them on the second page, and `~`.
  // Changing all that read alike settles three at once and leaves `~`, which is no longer in the
  // text after `Ignorer`.
  await answer('4 mot(s) douteux', 'Tout modifier', 'Dupont');
  await answer('1 mot(s) douteux', 'Ignorer');
  await answer('Aucun mot douteux', 'Terminé');
  expect(words().slice(0, 2)).toEqual(['Dupont sûr Dupont', 'Dupont']);
  // A correction changes the text and leaves the word in its place on the page.
  expect(state().pages[0]?.ocrWords[0]?.rect).toEqual(read[0]?.rect);
  // Two undos, one for each of the two answers that changed the words, bring back all four
  // doubtful ones.
  app.doc.undo();
  app.doc.undo();
  app.command('verifyOcr');
  // `Page prête` settles the three words of the first page at once and leaves the one on the
  // second. Neither this nor `Ignorer tout` changes the text here, and the next check counts four
  // again.
  await answer('4 mot(s) douteux', 'Page prête');
  await answer('1 mot(s) douteux', 'Ignorer tout');
  await answer('Aucun mot douteux', 'Terminé');
  expect(words().slice(0, 2)).toEqual(['Dupond sûr ~ Dupond', 'Dupond']);
  app.command('verifyOcr');
  // The typed text goes to the word that is being asked about; the remaining ones are left as they
  // were read.
  await answer('4 mot(s) douteux', 'Document prêt', 'Durand');
  expect(words()[0]).toBe('Durand sûr ~ Dupond');
});

test('a word that was read too badly for the text is shown first, and joins it in its place', async () => {
  const { app, run, state, said, saved, words } = await play();
  // Its text is empty, so it is neither searched nor saved, and `reading` holds the guess for the
  // user. At x = 70 it stands between `de` at 20 and `libre` at 120, where it must appear once
  // accepted.
  const missing = { ...word('', 70, 12), reading: 'l’expression' };
  engine.read = async index => reading(index === 0 ? [word('de', 20, 60), missing, word('libre', 120)] : [missing]);
  await run({ scope: 'textless' });
  expect(said()).toMatch(/^1 mot trop mal lu.*OCR terminé : 2 mot/);
  const found = async () => {
    const results: string[] = [];
    await scanDocument(state().pages, app.doc.source, searchTerms(['expression']), {
      onPage: hits => results.push(...hits.map(({ excerpt }) => excerpt.match)),
    });
    return [results.join(), (await saved()).pages()[0]?.replace(/\s+/g, ' ')];
  };
  expect(await found()).toEqual(['', 'de libre']);

  app.command('verifyOcr');
  const asked = () => document.querySelector<HTMLInputElement>('.ocr-verify input')?.value;
  // The dialog starts with the worst word, although `de` stands before it on the line. Waiting for
  // its value ensures that the first answer meets this word.
  await vi.waitFor(() => expect(asked()).toBe('l’expression'));
  await answer('2 mot(s) douteux', 'Ignorer');
  await answer('1 mot(s) douteux', 'Document prêt');
  expect(await found()).toEqual(['expression', 'de l’expression libre']);
  // A page on which nothing else was read has no text, and can be read again.
  expect(words()[1]).toBe('');
  app.doc.undo();
  expect(await found()).toEqual(['', 'de libre']);
});

test('a searchable copy is saved once its doubtful words were checked', async () => {
  const { app, picks, files, idle } = await play();
  engine.read = async () => reading([word('Dupond', 20, 60)]);
  // The path must be ready beforehand, because the save asks for it as soon as the check is
  // closed.
  picks.push('/copie.pdf');
  app.command('searchablePdf');
  await answer('1 mot(s) douteux', 'Modifier', 'Dupont');
  // Correcting the last word doesn't save yet: the file is written only when the check is closed,
  // so it contains the correction.
  expect(files.has('/copie.pdf')).toBe(false);
  await answer('Aucun mot douteux', 'Terminé');
  await vi.waitFor(() => expect(files.has('/copie.pdf')).toBe(true));
  await idle();
  expect(pdfReaders(files.get('/copie.pdf') as Uint8Array).pages()[0]).toBe('Dupont');
});

test('the words of a file that was recognised are shown, and a document without any says so', async () => {
  const { app, open, said, state } = await play();
  const [, scan] = state().pages as [PageRef, PageRef];
  const [source] = state().sources as [DocumentSource];
  // The invisible text of page B counts as recognised words, although no recognition was run in
  // this window.
  expect((await recognizedWords(scan, source)).map(({ text }) => text)).toEqual([
    'mauvaise',
    'lecture',
    'du',
    'scanner',
  ]);
  app.command('showOcrText');
  await open('/vide.pdf', handmade('A'));
  // The command switches the words on and off, and looks for them only when switching on. Running
  // it twice makes sure that one of the two does so on the empty file.
  app.command('showOcrText');
  app.command('showOcrText');
  await vi.waitFor(() => expect(said()).toContain('Aucun texte reconnu'));
});

test('a sure word that French doesn’t know is doubtful where French was read; the user gets suggestions, or adds it', async () => {
  const { app, run, state, words } = await play();
  speller.unknown = new Set(['cornmune', 'Orbenval']);
  const read = [word('«cornmune»'), word('Orbenval', 70), word('Orbenval', 120)];
  // Both pages carry the same words, but only the first is said to be French, so a difference
  // between them comes from the language alone.
  engine.read = async index => ({ ...reading(index < 2 ? read : []), language: index ? 'eng' : 'fra' });
  const confidences = () => state().pages.map(({ ocrWords }) => ocrWords.map(({ confidence }) => confidence));
  await run({ scope: 'all', dictionary: false });
  expect(confidences()[0]).toEqual([95, 95, 95]);
  app.doc.undo();
  await run({ scope: 'all', language: 'auto' });
  // Words unknown to the speller fall from 95 to 79 and become doubtful. `«cornmune»` is among
  // them, though the speller knows nothing of the quotes: they are taken off before it is asked.
  expect(confidences().slice(0, 2)).toEqual([
    [79, 79, 79],
    [95, 95, 95],
  ]);

  app.command('verifyOcr');
  // The suggestion replaces `rn` by `m` and gets its quotes back. Choosing it leaves the count at
  // 3; only `Modifier` applies it.
  await answer('3 mot(s) douteux', '«commune»');
  await answer('3 mot(s) douteux', 'Modifier');
  // Adding `Orbenval` settles both places where it stands, and the speller receives it once.
  await answer('2 mot(s) douteux', 'Ajouter');
  await answer('Aucun mot douteux', 'Terminé');
  expect(words()[0]).toBe('«commune» Orbenval Orbenval');
  expect(speller.added).toEqual(['Orbenval']);
});
