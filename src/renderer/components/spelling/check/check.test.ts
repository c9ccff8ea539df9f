import { expect, test } from 'vitest';
import { discussed, note } from '../../../../../test/fixtures/comments';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { AddedText } from '../../../../core/addedObjects/addedObject';
import type { Annotation } from '../../../../core/comments/annotation';
import type { PageRef } from '../../../../core/document/pageRef';
import { addAnnotation, addObject } from '../../../../core/opening/pageEdits';
import { openPdf } from '../../../../core/pdf/openPdf';
import { objectTargets } from '../../../../core/spelling/targets';
import {
  correctWord,
  type FoundWord,
  foundWord,
  leaveWords,
  NEW_WALK,
  pass,
  passAll,
  type SpellWalk,
  withTexts,
} from '../../../../core/spelling/walk';
import { textBlocks } from '../../../../core/text/lines/textBlocks';
import { readPageText } from '../../../../core/text/readPageText';
import { DEFAULT_TEXT_STYLE } from '../../../../core/textStyle/textStyle';
import { documentState } from '../../../state/document/document';
import { formAnswers, readForms } from '../../../state/forms/forms';
import type { AskedSpeller } from '../../../text/spelling/askedSpeller';
import { until } from '../../../window/slices';
import { correct } from './correct';
import { documentLanguage } from './documentLanguage';
import { readTexts } from './readTexts';

/** Knows no word with a "q" that no "u" follows. */
const speller: AskedSpeller = {
  empty: false,
  misspelled: async words => new Set(words.filter(word => /q(?!u)/.test(word))),
  suggestions: async () => [],
  addWord: async () => {},
};

const HALF_BOLD = 'BT /F 12 Tf 20 150 Td (Un mo) Tj /B 12 Tf (tq gras) Tj ET BT /F 12 Tf 20 90 Td (Rien) Tj ET';
const PDF = handmade('A B', {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  bold: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font/B @bold>>>>',
  Atext: `<<>> stream ${HALF_BOLD}`,
  Btext: '<<>> stream BT /F 12 Tf 20 150 Td (Encore un motq et motq) Tj ET',
  objet: widget('/FT/Tx/T(objet)/V(Le motq)'),
  fixe: widget('/FT/Tx/T(fixe)/Ff 1/V(fixeq)'),
  A: '/Annots[@objet @fixe]',
  catalog: '/AcroForm<</Fields[@objet @fixe]>>',
});

async function play() {
  const played = playDocuments();
  const { app, state } = played;
  await played.open('/a.pdf', PDF);
  await readForms(app);
  await until(app, documentState, ({ commentsRead }) => commentsRead);
  const [{ id = '' } = {}] = state().pages;
  const reply = { ...discussed.replies?.[0], id: 'r', contents: 'une réponseq' } as const;
  const comment = { ...note, contents: 'Un motq', replies: [reply] } as Annotation;
  const text: AddedText = {
    ...{ id: 't', kind: 'text', rect: [9, 9, 90, 30], rotation: 0 },
    ...{ style: DEFAULT_TEXT_STYLE, text: 'ajoutéq' },
  };
  app.doc.update(pages =>
    addObject(
      addAnnotation(addAnnotation(pages, id, comment), id, { ...note, id: 'l', contents: 'finiq', locked: true }),
      id,
      text,
    ),
  );
  let walk = NEW_WALK;
  await readTexts(app, speller, new AbortController().signal, some => {
    walk = withTexts(walk, some);
  });
  return { ...played, walk };
}

function wordsLeft(walk: SpellWalk): string[] {
  const found = foundWord(walk);
  return found ? [`${found.text.kind} ${found.span.word}`, ...wordsLeft(pass(walk, found))] : [];
}

test('all that can be corrected is found in the order of the document, and corrected by single steps', async () => {
  const { app, state, walk } = await play();
  expect(wordsLeft(walk)).toEqual([
    'block motq',
    'annotation motq',
    'reply réponseq',
    'object ajoutéq',
    'block motq',
    'block motq',
    'field motq',
  ]);
  expect(walk.total).toBe(7);
  const texts = () => {
    const [first, second] = state().pages;
    const [comment] = first?.annotations ?? [];
    const [object] = first?.objects ?? [];
    return [
      first?.textEdits[0]?.text,
      comment?.contents,
      comment?.replies?.[0]?.contents,
      object?.kind === 'text' && object.text,
      second?.textEdits[0]?.text,
      app.get(formAnswers).objet,
    ];
  };
  const before = texts();

  let present = walk;
  let steps = 0;
  for (let found = foundWord(present); found; found = foundWord(present)) {
    const corrected = correctWord(present, found, 'juste');
    present = corrected.walk;
    await correct(app, corrected.corrections);
    steps++;
  }
  expect(texts()).toEqual(['Un juste gras', 'Un juste', 'une juste', 'juste', 'Encore un juste et juste', 'Le juste']);
  expect(state().pages[0]?.annotations[0]?.history?.at(-1)?.action).toBe('text');

  const { bytes } = await app.doc.build();
  const pages = (await openPdf(bytes)).getPages();
  const written = pages.map(page => textBlocks(readPageText(page)).find(({ flowText }) => / juste/.test(flowText)));
  expect(written.map(block => block?.flowText)).toEqual(['Un juste gras', 'Encore un juste et juste']);
  expect(written[0]?.spans.map(({ bold, start, end }) => bold && [start, end]).filter(Boolean)).toEqual([[8, 13]]);

  for (; steps > 0; steps--) app.doc.undo();
  expect(texts()).toEqual(before);
});

test('a word is corrected wherever it stands, also where it was passed, and the walk goes on behind it', async () => {
  const { app, state, walk } = await play();
  const first = foundWord(walk);
  const passed = first ? pass(walk, first) : walk;
  const second = foundWord(passed);
  if (!second) throw new Error('no word');
  const { walk: next, corrections } = correctWord(passed, second, 'motif', true);
  await correct(app, corrections);
  expect(next.count).toBe(5);
  expect(wordsLeft(next)).toEqual(['reply réponseq', 'object ajoutéq']);
  expect(state().pages[1]?.textEdits[0]?.text).toBe('Encore un motif et motif');
  expect(app.get(formAnswers).objet).toBe('Le motif');
  app.doc.undo();
  expect(state().pages[1]?.textEdits).toEqual([]);
  expect(app.get(formAnswers).objet).toBe('Le motq');
});

test('a word stays in a cell that has no room for the new one', async () => {
  const { app, state, open } = playDocuments();
  await open('/a.pdf', PDF);
  await until(app, documentState, ({ commentsRead }) => commentsRead);
  const [{ id = '' } = {}] = state().pages;
  const cell = (row: number, width: number): AddedText => ({
    ...{ id: `ae-table-1-${row}-0`, kind: 'text', rect: [9, 90 - 20 * row, 9 + width, 108 - 20 * row], rotation: 0 },
    ...{ style: DEFAULT_TEXT_STYLE, text: 'Bacq et bacq' },
  });
  app.doc.update(pages => addObject(addObject(pages, id, cell(0, 90)), id, cell(1, 300)));
  const targets = objectTargets(state().pages[0] as PageRef).map((target, at) => [at, target] as const);
  const walk = withTexts(NEW_WALK, [{ total: 2, targets, wrong: new Set(['bacq']) }]);
  const { walk: next, corrections } = correctWord(walk, foundWord(walk) as FoundWord, 'baccalauréat', true);
  const after = leaveWords(next, await correct(app, corrections));
  const texts = ['Bacq et bacq', 'Bacq et baccalauréat'];
  expect(state().pages[0]?.objects).toMatchObject(texts.map(text => ({ text })));
  expect(after).toMatchObject({ texts: texts.map(text => ({ text })), at: [0, 12], count: 1 });
});

test('a word that is ignored everywhere is still asked for with another case', () => {
  const target = { kind: 'field', id: 'a', label: '', text: 'motq Motq motq' } as const;
  const walk = withTexts(NEW_WALK, [{ total: 3, targets: [[1, target]], wrong: new Set(['motq', 'Motq']) }]);
  const found = foundWord(walk);
  expect(found?.text.rank).toBe(2);
  expect(found && wordsLeft(passAll(walk, found))).toEqual(['field Motq']);
});

test.each([
  ['what the file says, for a text that is too short to tell', '/Lang(de-DE)', 'Mahnung', 'de'],
  ['what its tags say', '/StructTreeRoot<</K<</S/Document/Lang(es-ES)>>>>', 'Factura', 'es'],
  [
    'not that of the program, for French words',
    '/Lang(en-US)',
    'Je vous prie de trouver les pages dans le dossier',
    undefined,
  ],
])('the language of a document: %s', async (_, catalog, words, language) => {
  const { app, open } = playDocuments();
  const page = { Atext: `<<>> stream BT /F 12 Tf 20 150 Td (${words}) Tj ET` };
  await open('/a.pdf', handmade('A', { font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>', ...page, catalog }));
  expect(await documentLanguage(app)).toBe(language);
});
