import { expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { Annotation } from '../../../core/comments/annotation';
import type { PageRef } from '../../../core/document/pageRef';
import { DEFAULT_REDACTION_STYLE } from '../../../core/redaction/coverStyle';
import { changeZone } from '../../../core/redaction/zones';
import { DEFAULT_TEXT_STYLE } from '../../../core/textStyle/textStyle';
import { selectionZones } from '../../pdf/editing/pageEditing';
import { editUi } from '../../state/editUi';
import { readForms } from '../../state/forms/forms';
import { pageDialogs } from '../../state/pages/pageDialogs';
import { aboutGoingWhole } from '../../state/redaction/goingWhole';
import { redactionNote } from '../../state/redaction/redaction';
import { loadRedactionStyle, saveRedactionStyle } from '../../state/redaction/redactionStyle';
import { selection } from '../../state/selection';
import { readStoredJson, writeStoredJson } from '../../state/storage/storage';
import { chooseTool } from '../../state/tools';
import { keepChanges } from '../document/keepChanges';
import { addFiles } from '../files/incoming/addFiles';
import { writeNow } from '../files/saving/autoSave';
import { save } from '../files/saving/save';
import { recoveryFeature } from '../recovery/feature';
import { PATIENCE_MS } from './applyEverywhere';
import { applyRedactions } from './applyRedactions';
import { redactionFeature } from './feature';
import { tellGoingWhole } from './tellGoingWhole';

vi.mock('../../pdf/editing/pageEditing');

/** Covers the name of its page. */
const ON_TEXT = [10, 140, 290, 190] as const;
const BELOW = [10, 10, 50, 50] as const;

const wordsOf = (file?: Uint8Array) =>
  pdfReaders(file as Uint8Array)
    .pages()
    .join(' ')
    .match(/\S+/g);

async function play(bytes = handmade('Dupont Martin'), password?: string) {
  const copies = new Map<string, Uint8Array>();
  let command = (_: string) => {};
  const played = playDocuments([redactionFeature, recoveryFeature], {
    recoveryList: async () => [],
    recoveryWrite: async (key, _, bytes) => void copies.set(key, bytes),
    recoveryClear: async key => void copies.delete(key),
    onRunCommand(listener) {
      command = listener;
      return () => {};
    },
  });
  const { app, files, state, open, idle } = played;
  const opening = open('/a.pdf', bytes);
  if (password) await answer('mot de passe', 'Ouvrir', password);
  await opening;
  // With the password it opens anew, which nobody awaits.
  await vi.waitFor(() => expect(state().pages).not.toHaveLength(0));
  await idle();
  return {
    ...played,
    copies,
    askFromOtherTab: () => command('applyRedactionsQuiet'),
    mark(rect: readonly [number, number, number, number], page = 0) {
      const record = state().pages[page];
      if (record) app.get(editUi).addRedaction?.(record, rect);
    },
    zones: () => state().pages.map(page => page.redactions.length),
    /** What the document would be written as. */
    built: async () => wordsOf((await app.doc.build()).bytes),
    onDisk: () => wordsOf(files.get('/a.pdf')),
  };
}

test('one zone is applied at once: its text is gone, all else of the document stays, and undo begins anew', async () => {
  const { app, state, mark, zones, built, onDisk, said, idle, copies } = await play();
  mark(ON_TEXT);
  mark(BELOW, 1);
  const redactionStyle = { ...DEFAULT_REDACTION_STYLE, text: 'L311-5' };
  app.doc.updateExtras(extras => ({ ...extras, redactionStyle }));
  const [first, second] = state().pages.map(({ id }) => id);
  app.doc.update(pages => changeZone(pages, second ?? '', 0, () => ({ text: 'Secret' })));
  Object.assign(state().sources[0] ?? {}, { signatureCount: 2 });
  const { edition, file } = state();
  await writeNow(app);
  const [copy] = copies.keys();

  app.get(editUi).applyRedaction?.(first ?? '', 0);
  await answer('Caviarder tout de suite 1 zone(s) ?', 'Caviarder');
  await idle();
  expect(said()).toContain('1 zone(s) caviardée(s)');
  expect(state()).toMatchObject({
    pages: [{ id: first }, { id: second, redactionTexts: ['Secret'], redactionNotes: [{ author: '' }] }],
    extras: { redactionStyle },
    sources: [{ signatureCount: 2 }],
    edition,
    file,
    dirty: true,
    canUndo: false,
    canRevert: false,
  });
  expect([zones(), await built(), onDisk()]).toEqual([
    [0, 1],
    ['L311-5', 'Martin', 'Secret'],
    ['Dupont', 'Martin'],
  ]);
  expect(app.get(redactionNote)).toMatchObject({ redactedUncleaned: true, isOnlyHere: true, needsWholeSave: true });
  // The file from before is closed, with all its pictures.
  expect(app.doc.sources()).toHaveLength(1);

  await vi.waitFor(() => expect([copies.size, copies.has(copy ?? '')]).toEqual([1, false]));
  expect(wordsOf([...copies.values()][0])).toEqual(['L311-5', 'Martin']);
});

test('a save removes what is marked, asks first, and leaves nothing to undo', async () => {
  const { app, state, mark, zones, onDisk, said } = await play();
  const [thumbnails, others] = ['quorvin-pdf.recent-thumbnails', { '/b.pdf|2026': 'data:' }];
  writeStoredJson(thumbnails, { '/a.pdf|2026': 'data:', ...others });
  mark(ON_TEXT);
  await Promise.all([save(app, 'save'), answer('va être supprimé définitivement du fichier', 'Remplacer')]);
  // The sentence gets longer once the removed words have been looked for.
  expect(said()).toMatch(/^Enregistré et caviardé \(1 page\(s\)\) : \/a\.pdf/);
  expect([zones(), onDisk(), state().dirty, state().canUndo]).toEqual([[0, 0], ['Martin'], false, false]);
  expect(app.get(redactionNote)).toMatchObject({
    redactedUncleaned: true,
    isOnlyHere: false,
    needsWholeSave: false,
    redactedFile: { location: '/a.pdf' },
  });
  expect(readStoredJson(thumbnails)).toEqual(others);
});

test('a text that was added on an earlier day can still be changed after a redaction right after the opening', async () => {
  const { app, open, files, state, mark, idle } = await play();
  const text = { kind: 'text', id: 'o', text: 'Relu', rotation: 0, style: DEFAULT_TEXT_STYLE } as const;
  app.doc.update(pages => pages.map(page => ({ ...page, objects: [{ ...text, rect: [20, 60, 120, 80] }] })));
  await save(app, 'save');
  await open('/b.pdf', files.get('/a.pdf') as Uint8Array);
  mark(ON_TEXT);
  await applyRedactions(app, undefined, false);
  await idle();
  await vi.waitFor(() => expect(state().commentsRead).toBe(true));
  expect(state().pages[0]?.objects).toMatchObject([{ kind: 'text', text: 'Relu' }]);
});

test('a save after a redaction leaves the original where the user wants that, and asks once', async () => {
  const { app, mark, onDisk, files, picks, idle } = await play();
  mark(ON_TEXT);
  app.command('applyRedactions');
  await answer('Caviarder tout de suite', 'Caviarder');
  await idle();
  await Promise.all([save(app, 'save'), answer('garde aussi l’original entier', 'Annuler')]);
  picks.push('/b.pdf');
  await Promise.all([save(app, 'save'), answer('garde aussi l’original entier', 'Enregistrer sous…')]);
  expect([onDisk(), wordsOf(files.get('/b.pdf'))]).toEqual([['Dupont', 'Martin'], ['Martin']]);
  app.doc.update(pages => pages.slice(0, 1));
  expect(await save(app, 'save')).toBe(true);
});

test.each<[string, { password?: string; bySave: boolean }]>([
  ['applied at once', { bySave: false }],
  ['applied by a save', { bySave: true }],
  ['applied to a protected file', { bySave: false, password: 'ouvrir' }],
  ['applied by the save of a protected file', { bySave: true, password: 'ouvrir' }],
])('where a removed word still stands is shown until it is gone: %s', async (_, { password, bySave }) => {
  const file = handmade('Dupont Martin', { info: '/Title(Dossier Dupont-Petit)' });
  const { app, mark, said, idle } = await play(
    password ? new Uint8Array(protectedByQpdf(file, password, ['256'])) : file,
    password,
  );
  mark(ON_TEXT);
  if (bySave) await Promise.all([save(app, 'save'), answer('va être supprimé définitivement', 'Remplacer')]);
  else {
    app.command('applyRedactions');
    await answer('Caviarder tout de suite', 'Caviarder');
    await idle();
  }
  const place = await vi.waitFor(() => {
    const [found] = Array.from(document.querySelectorAll<HTMLElement>('.traces button'));
    return found ?? Promise.reject(new Error('no trace'));
  });
  expect(place.textContent).toBe('Titre Dossier Dupont-Petit');
  expect(said()).toContain('se lisent encore ailleurs');
  place.click();
  expect(app.get(pageDialogs).open).toBe('properties');

  app.doc.updateExtras(extras => ({ ...extras, info: { ...extras.info, title: 'Dossier' } }));
  await Promise.all([save(app, 'save'), !bySave && answer('garde aussi l’original entier', 'Remplacer')]);
  await vi.waitFor(() => expect(said()).toContain('ne se lisent plus nulle part'));
  expect(document.querySelector('.traces')).toBeNull();
  expect(JSON.stringify({ ...localStorage })).not.toContain('Dupont');
});

test('what comes into the document after its redaction is looked through when it is saved', async () => {
  const { app, mark, said, idle } = await play();
  mark(ON_TEXT);
  await Promise.all([save(app, 'save'), answer('va être supprimé définitivement', 'Remplacer')]);
  await vi.waitFor(() => expect(said()).toContain('ne se lisent plus nulle part'));
  await addFiles(app, [{ name: 'b.pdf', bytes: handmade('Dupont') }]);
  await idle();
  await save(app, 'save');
  await vi.waitFor(() => expect(said()).toContain('se lisent encore ailleurs'));
});

test('a text for covers that was chosen for another document is told before it is written', async () => {
  const { app, mark } = await play();
  saveRedactionStyle({ ...DEFAULT_REDACTION_STYLE, text: 'L311-5' });
  onTestFinished(() => localStorage.clear());
  mark(ON_TEXT);
  await Promise.all([save(app, 'save'), answer('Les caches porteront « L311-5 »', 'Annuler')]);
  app.doc.updateExtras(extras => ({ ...extras, redactionStyle: loadRedactionStyle() }));
  await Promise.all([save(app, 'save'), answer('CaviardageCe qui se trouve', 'Annuler')]);
});

test('words whose list was closed are looked for again after the next redaction', async () => {
  const { app, mark, said } = await play(handmade('Dupont Martin', { info: '/Title(Dossier Dupont)' }));
  const list = (title: string) =>
    vi.waitFor(() => expect(document.querySelector('.traces')?.textContent).toContain(title));
  // Of a file that has been replaced once there is no original any more.
  for (const [page, agrees] of ['Remplacer', 'Enregistrer'].entries()) {
    mark(ON_TEXT, page);
    await Promise.all([save(app, 'save'), answer('va être supprimé définitivement', agrees)]);
    await list('Dossier Dupont');
    document.querySelector<HTMLElement>('.traces-window [aria-label=Fermer]')?.click();
    await vi.waitFor(() => expect(document.querySelector('.traces')).toBeNull());
  }
  expect(said()).toContain('se lisent encore ailleurs');
});

test('a tab that is saved to be closed stays once if it has such places to show', async () => {
  const { app, mark, zones } = await play(handmade('Dupont Martin', { info: '/Author(Dupont)' }));
  mark(ON_TEXT);
  const close = () => keepChanges(app, 'save');
  const [stays] = await Promise.all([close(), answer('va être supprimé définitivement', 'Remplacer')]);
  expect([stays, zones(), await close()]).toEqual([false, [0, 0], true]);
});

test('a failure says why and leaves the zones; what changes meanwhile is not lost', async () => {
  const { app, state, mark, zones, built, said, idle } = await play();
  mark(ON_TEXT);
  const { build } = app.doc;
  const building = vi.spyOn(app.doc, 'build').mockRejectedValueOnce(new Error('La page 1 est endommagée.'));
  const apply = async () => {
    app.command('applyRedactions');
    await answer('Caviarder tout de suite', 'Caviarder');
    await idle();
  };
  await apply();
  expect([said(), zones()]).toEqual([expect.stringContaining('La page 1 est endommagée.'), [1, 0]]);

  building.mockImplementationOnce((...asked) => {
    const built = build(...asked);
    app.doc.update(pages => [...pages].reverse());
    return built;
  });
  await apply();
  expect([zones(), await built(), state().canUndo]).toEqual([[0, 0], ['Martin'], false]);
});

test('what another tab asks for waits until no question is open here, and asks none itself', async () => {
  const { app, mark, zones, askFromOtherTab, said } = await play();
  mark(ON_TEXT);
  app.command('applyRedactionsAll');
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).not.toBeNull());
  const waits = vi.spyOn(globalThis, 'setTimeout');
  askFromOtherTab();
  // It has looked twice whether the window is free.
  await vi.waitFor(() => expect(waits.mock.calls.filter(([, ms]) => ms === PATIENCE_MS).length).toBeGreaterThan(1));
  waits.mockRestore();
  expect(zones()).toEqual([1, 0]);
  await answer('tous les PDF ouverts', 'Annuler');
  await vi.waitFor(() => expect(said()).toContain('1 zone(s) caviardée(s)'));
  expect(zones()).toEqual([0, 0]);
});

test('selected text is marked at once, then by its own letters, in one step', async () => {
  const { app, state } = await play();
  const letters = [[21, 149, 80, 165]] as const;
  let found = (_: typeof letters) => {};
  vi.mocked(selectionZones).mockReturnValueOnce(new Promise(resolve => (found = resolve)));
  const mark = () =>
    app.get(editUi).addRedactions?.([{ page: state().pages[0] as PageRef, rects: [[20, 148, 82, 168]] }]);
  mark();
  expect(state().pages[0]?.redactions).toEqual([[20, 148, 82, 168]]);
  found(letters);
  await vi.waitFor(() => expect(state().pages[0]?.redactions).toEqual(letters));
  app.doc.undo();
  expect([state().pages[0]?.redactions, state().dirty]).toEqual([[], false]);
  app.doc.redo();
  expect(state().pages[0]?.redactions).toEqual(letters);

  vi.mocked(selectionZones).mockRejectedValueOnce(new Error('unreadable'));
  mark();
  await Promise.resolve();
  expect(state().pages[0]?.redactions).toHaveLength(2);
});

test('a drawn zone is selected and deleted by the key; where the author forbids changes there is none', async () => {
  const { app, state, mark, zones } = await play();
  mark(BELOW);
  mark(ON_TEXT);
  expect(app.get(selection).content).toMatchObject({ redactionIndex: 1 });
  app.command('delete');
  app.command('delete');
  expect([zones(), app.get(selection).content]).toEqual([[1, 0], null]);
  app.doc.undo();
  const pageId = state().pages[0]?.id ?? '';
  app.get(editUi).select({ pageId, redactionIndex: 1 });
  app.get(editUi).removeRedaction?.(pageId, 0);
  expect(app.get(selection).content).toMatchObject({ redactionIndex: 0 });

  const bytes = protectedByQpdf(handmade('A'), '', ['256', '--modify=none']);
  const locked = await play(new Uint8Array(bytes));
  chooseTool(locked.app, 'redact');
  locked.mark(ON_TEXT);
  expect([locked.app.get(editUi).tool, locked.zones()]).toEqual(['select', [0]]);
  expect(locked.said()).toContain('L’auteur de ce document interdit');
});

test('a field or text box that a zone covers only in part is told: it goes as a whole', async () => {
  const { app, state, mark, said } = await play(
    handmade('A1', {
      catalog: '/AcroForm<</Fields[@street @empty]>>',
      A1: '/Annots[@street @empty]',
      street: '<</Subtype/Widget/Rect[100 10 290 30]/FT/Tx/T(rue)/TU(Adresse)/V(3, rue Haute)>>',
      empty: '<</Subtype/Widget/Rect[100 40 290 60]/FT/Tx/T(ville)>>',
    }),
  );
  await readForms(app);
  const [page] = state().pages as [PageRef];
  const [whole, part] = [
    [95, 5, 295, 35],
    [95, 5, 180, 65],
  ] as const;
  for (const zone of [whole, part]) mark(zone);
  tellGoingWhole(app, page, whole);
  expect(said()).not.toContain('Adresse');
  tellGoingWhole(app, page, part);
  expect(said()).toBe('Un champ partira avec toute sa réponse, même hors de la zone : Adresse.');
  const box: Annotation = {
    ...{ id: 'a', author: '', created: '', modified: '', contents: 'Vu', color: [0, 0, 0], opacity: 1 },
    ...{ kind: 'freetext', rect: [100, 70, 290, 90], rotation: 0, fontSize: 12 },
  };
  const commented = { ...page, annotations: [box] };
  expect(aboutGoingWhole(app, [[commented, [95, 65, 295, 95]]])).toBe('');
  expect(aboutGoingWhole(app, [[commented, [95, 65, 150, 95]]])).toMatch(/^Une zone de texte partira/);
});
