/*
 * Plays the dialogs, the options and the question about scans in a test window. The tests act
 * through the French labels that the user sees, then check the stored choice, the language and the
 * state of the dialogs. Those that depend on whether scans are asked about set this first with
 * `setScanPrompt`.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { playWindow } from '../../../../test/playWindow';
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import { looksScanned } from '../../pdf/ocr/looksScanned';
import { documentState } from '../../state/document/document';
import { askOcrChoice, loadOcrChoice, loadOcrLanguage, ocrLanguage, saveOcrChoice } from '../../state/ocr/ocr';
import { loadScanPrompt, scanPrompt, setScanPrompt } from '../../state/ocr/scanPrompt';
import type { Feature } from '../../window/feature';
import { untilDrawn } from '../files/opening/openDocuments';
import { save } from '../files/saving/save';
import { ocrFeature } from './feature';
import { AddedLanguages } from './options/AddedLanguages';
import { OcrOptions } from './options/OcrOptions';

/**
 * Has to be the key that the loading code reads: with another one the damaged values below would
 * never reach it, and their test would pass on the defaults alone.
 */
const STORED = 'quorvin-pdf.ocrOptions';

/** A window whose recognition only says what it was asked. */
function play(languages: string[] = []) {
  const run = vi.fn<(choice: OcrChoice) => void>();
  const recognition: Feature = { commands: { runOcr: app => askOcrChoice(app, run) } };
  // `languages` is what the platform lists: the first test passes 'pol' so that « Polonais » can
  // be chosen.
  return { run, ...playDocuments([ocrFeature, recognition], { ocrLanguagesList: async () => languages }) };
}

/**
 * Objects that both pages of the handmade PDF use: a font, and a grey picture of a single pixel.
 */
const SCAN = {
  resources: '<</Font<</F @font>>/XObject<</Scan @scan>>>>',
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  scan: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream x',
};
/**
 * The matrix before `cm` stretches the picture to 300 by 200; `further` adds operators after it.
 */
const page = (further = '') => `<<>> stream q 300 0 0 200 0 0 cm /Scan Do Q ${further}`;
/**
 * Page A shows the picture alone, page B the text « 12 » as well. The tests below expect the
 * document to be taken for a scan in spite of these two digits.
 */
const scanned = handmade('A B', { ...SCAN, Atext: page(), Btext: page('BT /F 9 Tf (12) Tj ET') });

/**
 * Looks for the start of a label, as more text may follow. Without a match the result is undefined
 * despite the cast, so reading `checked` throws; inside `vi.waitFor` that just leads to another
 * try.
 */
const labelled = (host: ParentNode, words: string) => {
  const label = [...host.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(words));
  return label?.querySelector('input') as HTMLInputElement;
};
/**
 * `flushSync` has React draw the outcome of the click before the next line looks at it.
 */
const tick = (words: string, host: ParentNode = document) => flushSync(() => labelled(host, words).click());
const choose = (select: Element | null, label: string) => {
  const options = [...(select?.querySelectorAll('option') ?? [])];
  (select as HTMLSelectElement).value = options.find(({ textContent }) => textContent === label)?.value ?? '';
  // Setting `value` from a script raises no event, so React's `onChange` would not run without
  // this one. It has to bubble, because React listens at the root.
  flushSync(() => select?.dispatchEvent(new Event('change', { bubbles: true })));
};

test('a choice is carried out, and proposed again for the next document', async () => {
  const { app, run, open, select } = play(['pol']);
  setScanPrompt(false);
  await open('/scan.pdf', scanned);
  select(1);
  app.command('runOcr');
  // The dialog comes through a dynamic import, so it isn't there yet when the command returns.
  await vi.waitFor(() => expect(labelled(document, 'Pages sélectionnées (1)').checked).toBe(true));
  tick('Redresser les pages');
  // `deskew` is on by default, so the click above has turned it off.
  expect(labelled(document, '… et redresser').disabled).toBe(true);
  tick('Remplacer leur texte');
  choose(document.querySelector('[aria-label=Langue]'), 'Polonais');
  await answer('Reconnaître le texte', 'Reconnaître');

  const chosen = { existing: 'replace', language: 'pol', deskew: false, detection: { layout: 'block', tables: true } };
  expect(run.mock.calls).toEqual([[expect.objectContaining({ ...chosen, scope: 'selection' })]]);
  expect(app.get(ocrLanguage).language).toBe('pol');
  expect(loadOcrLanguage()).toBe('pol');
  // Two things aren't proposed again as they were chosen: the scope goes back from 'selection' to
  // 'textless', and the language is the one passed in, 'eng', though 'pol' was stored.
  expect(loadOcrChoice('eng')).toMatchObject({ ...chosen, scope: 'textless', language: 'eng' });
  expect(document.querySelector('[role=dialog]')).toBeNull();
});

// The last row parses as JSON but holds unusable values, so catching a parse error isn't enough to
// pass.
test.each([
  ['nothing', null],
  ['no JSON', '{'],
  ['nonsense', '{"scope":"selection","language":"../x","deskew":"no","detection":[]}'],
])('%s in the storage gives the usual choice', (_, stored) => {
  if (stored) localStorage.setItem(STORED, stored);
  expect(loadOcrLanguage()).toBe('fra');
  expect(loadOcrChoice('fra')).toMatchObject({ scope: 'textless', deskew: true, detection: { tables: true } });
  // Keeps the value of one row from reaching the next.
  localStorage.clear();
});

test('several languages are read in the order in which they were ticked', async () => {
  saveOcrChoice({ ...loadOcrChoice('auto') });
  const host = draw(playWindow().app, <OcrOptions />);
  choose(host.querySelector('select'), 'Plusieurs langues…');
  await vi.waitFor(() => expect(labelled(document, 'Français').checked).toBe(true));
  // Français is ticked at the start: the first click takes it away, the third puts it back behind
  // Anglais. That leaves eng, fra, ita, kor, where a fixed order or one that remembered the first
  // tick would begin with fra.
  for (const name of ['Français', 'Anglais', 'Français', 'Italien', 'Coréen'])
    tick(name, document.querySelector('[role=dialog]') as Element);
  // Four languages are ticked now, and a fifth is refused.
  expect(labelled(document, 'Japonais').disabled).toBe(true);
  await answer('Plusieurs langues', 'OK');
  expect(loadOcrLanguage()).toBe('eng+fra+ita+kor');
  expect(host.querySelector('select')?.selectedOptions[0]?.textContent).toBe('Anglais + Français + Italien + Coréen');
});

test('of several language files, those refused are named beside those added', async () => {
  const file = (name: string) => ({
    path: `/${name}`,
    name,
    bytes: new Uint8Array(),
    version: { device: '', size: 0 },
  });
  // The language list is answered in turn: empty at first, with 'pol' after the addition, then
  // empty after the removal. One more call to it in between would shift these answers and break
  // the test.
  const { app } = playWindow([ocrFeature], {
    openFiles: async () => [file('fra.traineddata'), file('pol.traineddata')],
    ocrLanguagesAdd: async name =>
      name.startsWith('pol') ? 'pol' : Promise.reject(new Error('Cette langue est déjà fournie avec le logiciel.')),
    ocrLanguagesList: vi.fn().mockResolvedValueOnce([]).mockResolvedValueOnce(['pol']).mockResolvedValue([]),
    ocrLanguagesRemove: async () => {},
  });
  const host = draw(app, <AddedLanguages />);
  host.querySelector('button')?.click();
  const said = () => Array.from(host.querySelectorAll('[role=status] p'), ({ textContent }) => textContent);
  // Both sentences have to appear together, although the French file is refused before the Polish
  // one is added.
  await vi.waitFor(() =>
    expect(said()).toEqual([
      'Langue ajoutée : Polonais.',
      'fra.traineddata : Cette langue est déjà fournie avec le logiciel.',
    ]),
  );
  expect(host.querySelector('li')?.textContent).toBe('Polonais (pol)');
  host.querySelector<HTMLElement>('[aria-label="Retirer la langue « Polonais »"]')?.click();
  await vi.waitFor(() => expect(host.querySelector('li')).toBeNull());
});

const DRAWN_PAGE = (
  <div className="viewer-page">
    <i data-state="drawn" />
  </div>
);

test('whoever opens a scan is asked what to do with it, once for each file, until he wants no more questions', async () => {
  const { app, open, picks } = play();
  draw(app, DRAWN_PAGE);
  setScanPrompt(true);
  const isAskedFor = async (path: string) => {
    await open(path, scanned);
    // As long as it takes to find out.
    await untilDrawn(app);
    await looksScanned(app.get(documentState).sources[0] ?? expect.unreachable());
    return app.get(scanPrompt).open;
  };
  expect(await isAskedFor('/facture.pdf')).toBe(true);
  await answer('Ce document semble numérisé', 'Laisser tel quel');
  // The path that the « save as » below will be given.
  picks.push('/copie.pdf');
  await save(app, 'saveAs');
  // The first file was asked about already, and the second is the copy saved from it; neither
  // brings the question again.
  expect([await isAskedFor('/facture.pdf'), await isAskedFor('/copie.pdf')]).toEqual([false, false]);

  await open('/scan.pdf', scanned);
  await vi.waitFor(() => expect(document.body.textContent).toContain('Ce document semble numérisé'));
  tick('Ne plus proposer');
  await answer('Ce document semble numérisé', 'Laisser tel quel');
  expect(loadScanPrompt()).toBe(false);
  expect(document.querySelector('[role=dialog]')).toBeNull();

  setScanPrompt(true);
  expect(await isAskedFor('/plan.pdf')).toBe(true);
  // In another tab.
  setScanPrompt(false);
  // A browser sends this event to the other windows of the same origin, not to the one that wrote
  // the value, so the test has to send it itself.
  dispatchEvent(new StorageEvent('storage'));
  expect(app.get(scanPrompt).open).toBe(false);

  setScanPrompt(true);
  // He has asked for the recognition before the program has found out.
  const asked = isAskedFor('/courrier.pdf');
  // Runs before `asked` is awaited, thus while the document is still being opened.
  askOcrChoice(app, () => {});
  expect(await asked).toBe(false);
});

test('a scan that came as a picture, and is no PDF on the disk yet, brings the same question', async () => {
  const { app, open } = play();
  draw(app, DRAWN_PAGE);
  setScanPrompt(true);
  // `unsaved` is what sets this opening apart from those above; the question has to come all the
  // same.
  await open('/courrier.pdf', scanned, { unsaved: true });
  await vi.waitFor(() => expect(app.get(scanPrompt).open).toBe(true));
});
