/*
 * Plays the opening of documents in an app whose platform calls a test can replace, and judges the
 * outcome by the document state, the status sentence, and what went to other tabs. A test opens
 * something, answers the dialogs that come up and then reads the result. Where a call asks before
 * it goes on, it runs side by side with its answer; a password is answered afterwards, because
 * opening returns while that question is still up. Within a test the steps build on each other:
 * unsaved changes, kept views and the edition carry over from one opening to the next.
 */
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { DocumentToOpen, PlatformFile } from '../../../../bridge/documents';
import { commentsUi } from '../../../state/comments/comments';
import { currentView, loadLastView, loadOpenPrefs, saveOpenPrefs } from '../../../state/files/openingView';
import { busy, setStatus } from '../../../state/frame/status';
import { tabsState } from '../../../state/frame/tabs';
import { isAnswered, keepAnswered } from '../../../state/ocr/scanPrompt';
import { chooseTool, toolSettings } from '../../../state/tools';
import { viewPosition, zoomTo } from '../../../state/viewer/viewer';
import { watch } from '../../../window/slices';
import { siblingFile } from '../../actions/openInPlace';
import { forgetRecent, openRecent } from '../../backstage/recentFiles';
import { askedAgain } from '../../document/askedAgain';
import { tellNewer } from '../../document/tellNewer';
import { formFillingFeature } from '../../forms/filling/feature';
import { openDocuments, openFiles, openPaths, showsStartPage } from './openDocuments';

/**
 * Gives a list of one, because openDocuments takes a list of such groups rather than of single
 * files.
 */
const file = (name: string, bytes = handmade('A')) => [{ name, bytes }];
/**
 * The password that opens it is "user", so any other answer brings the question back.
 */
const locked = () => protectedByQpdf(handmade('Secret'), 'user', ['256']);

test('of documents that come close together one opens here, also while it waits for its password', async () => {
  const { app, state, elsewhere, idle, ready } = playDocuments();
  await ready();
  // Both calls start before either has finished, and a.pdf cannot open without its password. They
  // must still return here, or the answers further down would never be given.
  await Promise.all([
    openDocuments(app, [file('a.pdf', locked()), file('b.pdf')]),
    openDocuments(app, [file('c.pdf')]),
  ]);
  // No password has been given yet, so a.pdf only waits. The tab must count as taken all the same,
  // and d.pdf goes elsewhere.
  await openDocuments(app, [file('d.pdf')]);
  await answer('« a.pdf » est protégé', 'Ouvrir', 'faux');
  await answer('Mot de passe incorrect.', 'Ouvrir', 'user');
  await idle();
  // Sorted, because the order in which the other documents leave is not part of the rule.
  expect([state().file?.name, elsewhere.sort()]).toEqual(['a.pdf', ['b.pdf', 'c.pdf', 'd.pdf']]);
});

test('a file that a tab has does not open again, but those that came with it do, and so does a copy of its changes', async () => {
  const releaseFiles = vi.fn();
  // Answers for each path whether this tab may have the file. The false for /a.pdf plays a file
  // that another tab holds already.
  const claimFiles = vi.fn(async (files: { path: string }[]) => files.map(({ path }) => path !== '/a.pdf'));
  const openElsewhere = vi.fn(async (_documents: DocumentToOpen[]) => {});
  const openPathsElsewhere = vi.fn(async () => {});
  const { app, state } = playDocuments([], { claimFiles, releaseFiles, openElsewhere, openPathsElsewhere });
  await vi.waitFor(() => expect(app.get(showsStartPage)).toBe(true));
  const [a, b, c] = ['a', 'b', 'c'].map(name => ({ ...file(`${name}.pdf`)[0], location: `/${name}.pdf` })) as [
    PlatformFile,
    PlatformFile,
    PlatformFile,
  ];
  // The plain a.pdf drops out, so b.pdf is the first that may open and takes this tab. The last
  // entry has the same location as the first, but its recovery key marks it as a copy with changes
  // of its own, and the refused claim must not hold it back.
  await openDocuments(app, [[a], [b], [c], [{ ...a, recovery: { key: 'copie-0001' } }]]);
  expect(state().file?.name).toBe('b.pdf');
  expect(openElsewhere.mock.lastCall?.[0].flat().map(({ name }) => name)).toEqual(['c.pdf', 'a.pdf']);
  // Just the two claims that were granted are given back, in one call. /a.pdf is not among them,
  // as its claim was refused.
  expect(releaseFiles).toHaveBeenCalledExactlyOnceWith(['/b.pdf', '/c.pdf']);

  await openFiles(app, [a], true);
  // Of the two paths only /d.pdf may be passed on: /a.pdf is refused as before, and b.pdf stays
  // where it is.
  await openPaths(app, ['/a.pdf', '/d.pdf']);
  expect([state().file?.name, openPathsElsewhere.mock.calls]).toEqual(['b.pdf', [[['/d.pdf'], 'tabs']]]);
});

test('the file that is being opened is known to the core, also while its password is asked for', async () => {
  const setDirty = vi.fn();
  const { app, idle } = playDocuments([], { setDirty });
  await vi.waitFor(() => expect(app.get(showsStartPage)).toBe(true));
  await openDocuments(app, [[{ name: 'a.pdf', bytes: locked(), location: '/a.pdf' }]]);
  // The last argument carries the path. It is there before the document is, since the password has
  // not been given.
  expect(setDirty).toHaveBeenLastCalledWith(false, '', false, '/a.pdf');
  await answer('« a.pdf » est protégé', 'Annuler');
  await idle();
  // Once the question is cancelled the path must be withdrawn, or the file would still count as
  // open in this tab.
  expect(setDirty).toHaveBeenLastCalledWith(false, '', false, undefined);
});

test('a document that is asked for again is read again if its file has changed, but never loses changes', async () => {
  const { app, open, files, state, reverse, said } = playDocuments([], {
    // A file counts as changed when its length differs from the size the document was read with,
    // so the contents below need different lengths.
    hasChanged: async (path, { size }) => files.get(path)?.length !== size,
  });
  await open('/a.pdf', handmade('A B'));
  const { edition } = state();
  await askedAgain(app, {});
  // The same edition shows that the document was not read a second time.
  expect([said(), state().edition]).toEqual(['Déjà ouvert : a.pdf', edition]);

  files.set('/a.pdf', handmade('A B C'));
  await askedAgain(app, {});
  // Three pages instead of two: without changes to lose, the new contents replace the old ones
  // unasked.
  expect([state().pages.length, state().dirty]).toEqual([3, false]);
  // One page now, so a page count of three further down proves that this version was not taken
  // over.
  files.set('/a.pdf', handmade('A'));
  // He begins to work on it while its file is being opened.
  const stop = watch(
    app,
    busy,
    isBusy => isBusy,
    isBusy => isBusy && queueMicrotask(reverse),
  );
  await askedAgain(app, {});
  // Ends the watch, so that the next request meets a document that was changed beforehand, not one
  // that changes during the opening.
  stop();
  expect([state().pages.length, said()]).toEqual([3, expect.stringContaining('avec vos modifications')]);
  await askedAgain(app, {});
  expect([state().pages.length, said()]).toEqual([3, expect.stringContaining('avec vos modifications')]);
});

test('who comes back to his window is told once that others have written its file', async () => {
  const { app, open, files, said } = playDocuments([], {
    hasChanged: async (path, { size }) => files.get(path)?.length !== size,
    // A missing file has the size null here, while hasChanged would call it changed, as undefined
    // differs from any size.
    fileVersion: async path => ({ device: '', size: files.get(path)?.length ?? null }),
  });
  await open('/a.pdf', handmade('A B'));
  const before = said();
  await tellNewer(app);
  // A file that is gone is not a newer one, so the sentence in the status must stay as it was.
  files.delete('/a.pdf');
  await tellNewer(app);
  expect(said()).toBe(before);
  files.set('/a.pdf', handmade('A B C'));
  await tellNewer(app);
  expect(said()).toContain('« a.pdf » a changé sur le disque');
  // Emptied first: a second telling would put the same words back, and could not be told from the
  // first if they still stood there.
  setStatus(app, '');
  await tellNewer(app);
  expect(said()).toBe('');
});

// Each row gives a name, a way to make the bytes and the sentence expected. Nine zero bytes are no
// PDF at all, while the first 30 bytes of a real one are a beginning without its end. No sentence
// means that a password is asked for and refused, which is the user's own choice and needs no
// explanation.
test.each([
  ['damaged', () => new Uint8Array(9), "« a.pdf » ne peut pas être ouvert : ce fichier n'est pas un PDF valide."],
  [
    'cut short',
    () => handmade('A').subarray(0, 30),
    '« a.pdf » ne peut pas être ouvert : sa fin manque. Copiez-le ou téléchargez-le de nouveau.',
  ],
  ['locked, and its password not given', locked, undefined],
])('a tab was made for a file that is %s', async (_, make, sentence) => {
  const openedNothing = vi.fn();
  const tabReady = vi.fn();
  const { notOpened } = playDocuments([], {
    initialDocuments: async () => [file('a.pdf', make())],
    openedNothing,
    tabReady,
  });
  if (!sentence) {
    // The tab has to be ready while the question is up, though nothing is open in it; only the
    // refusal counts as having opened nothing.
    await vi.waitFor(() => expect(tabReady).toHaveBeenCalled());
    expect(openedNothing).not.toHaveBeenCalled();
    await answer('« a.pdf » est protégé', 'Annuler');
  }
  await vi.waitFor(() => expect(openedNothing).toHaveBeenCalledOnce());
  expect(notOpened[0]).toBe(sentence);
});

test('an empty tab closes, unless it is the last one', async () => {
  const closeDocument = vi.fn(async () => false);
  const { app, ready } = playDocuments([], { closeDocument });
  await ready();
  const tab = { title: '', dirty: false, hasDoc: false };
  const window = { id: 1, title: '', tabCount: 1, current: true };
  const own = { ...tab, id: 7, active: true };
  // One tab in one window: closing it would leave nothing behind, so the command must do nothing.
  app.set(tabsState, { tabs: [own], windows: [window] });
  app.command('close');
  expect(closeDocument).not.toHaveBeenCalled();
  app.set(tabsState, { tabs: [{ ...tab, id: 6, active: false }, own] });
  app.command('close');
  // Again a single tab, but now with a second window beside it, so it may close. Together with the
  // second tab above this makes the two calls expected.
  app.set(tabsState, { tabs: [own], windows: [window, { ...window, id: 2, current: false }] });
  app.command('close');
  expect(closeDocument).toHaveBeenCalledTimes(2);
});

test('changes are abandoned after one question, and only for a file that does open', async () => {
  const { open, reverse, state, said, idle } = playDocuments();
  await open('/a.pdf', handmade('A B'));
  reverse();
  // Names a security handler that is not known. Both spellings are 17 characters long, so the byte
  // offsets in the file still hold, and latin1 maps each byte to one character and back, which
  // keeps the binary parts intact.
  const unknown = Buffer.from(locked()).toString('latin1').replace('/Filter /Standard', '/Filter/Elsewhere');
  for (const [bytes, button] of [
    [handmade('C'), 'Annuler'],
    [Buffer.from(unknown, 'latin1'), 'Abandonner'],
  ] as const) {
    await Promise.all([open('/b.pdf', bytes), answer('Abandonner les modifications', button)]);
    // Both rounds end alike: in the first the user keeps his changes, in the second he gives them
    // up, but the new file fails to open and they must still be there.
    expect([state().file?.name, state().dirty]).toEqual(['a.pdf', true]);
  }
  expect(said()).toContain('« b.pdf » ne peut pas être ouvert');

  // The question about the changes comes before the one for the password, and is not repeated
  // after it.
  await Promise.all([open('/b.pdf', locked()), answer('Abandonner les modifications', 'Abandonner')]);
  await answer('est protégé', 'Ouvrir', 'user');
  await idle();
  expect([state().file?.name, state().dirty]).toEqual(['b.pdf', false]);
});

test('a file that only talks of certificates opens', async () => {
  const { open, said } = playDocuments();
  // The name of the public-key security handler stands in a title here, without any encryption.
  // Looking for that name in the raw bytes would take this file for a protected one.
  await open('/a.pdf', handmade('A', { info: '/Title(/Adobe.PubSec)' }));
  expect(said()).toBe('Ouvert : a.pdf');
});

test('of a file that was cut short, one learns on opening that something may be missing', async () => {
  const { said, open } = playDocuments();
  const whole = handmade('A');
  await open('/whole.pdf', whole);
  expect(said()).not.toContain('incomplet');
  // Cuts off the closing pointer to the cross-reference table but leaves what comes before it, so
  // the file can still be read, unlike one that ends after 30 bytes. The Buffer is needed because
  // indexOf of a plain Uint8Array finds single bytes, not text.
  await open('/cut.pdf', whole.subarray(0, Buffer.from(whole).indexOf('startxref')));
  expect(said()).toContain('« cut.pdf » est incomplet');
});

/**
 * An @ before a name refers to the object of that name. The mark is a redaction annotation that
 * has been drawn but not applied.
 */
const FORM = {
  catalog: '/AcroForm<</Fields[@nom]>>',
  nom: widget('/FT/Tx/T(nom)/F 4'),
  mark: '<</Type/Annot/Subtype/Redact/Rect[10 140 290 190]>>',
};

// The first pattern is anchored at both ends, so an invitation to fill in fields beside the marks
// would fail it. In the second row the page lists the same mark twice, hence the count of 2, and
// the signature warning has to come first.
test.each([
  [
    'in place of the invitation to fill in fields',
    FORM,
    '@nom @mark',
    /^Ce document contient 1 marque.* dans le fichier\.$/,
  ],
  [
    'after what else must be known',
    { ...FORM, nom: widget('/FT/Sig/T(nom)/V<</Type/Sig/ByteRange[0 1 2 3]>>') },
    '@nom @mark @mark',
    /toute modification l’invalidera\. Ce document contient 2 marque/,
  ],
  ['not without any', FORM, '@nom', /^Ce document contient 1 champ/],
])('marks of another program that wait to be applied are told of %s', async (_, objects, annots, sentence) => {
  const { open, said, state } = playDocuments([formFillingFeature]);
  await open('/a.pdf', handmade('A', { ...objects, A: `/Annots[${annots}]` }));
  await vi.waitFor(() => expect(said()).toMatch(sentence));
  // The comments may be read after the sentence has appeared. Checking it again afterwards makes
  // sure that reading them does not replace it.
  await vi.waitUntil(() => state().commentsRead);
  expect(said()).toMatch(sentence);
});

test('signatures do not hide the way to an XFA form', async () => {
  const { open, said } = playDocuments();
  const signed = widget('/FT/Sig/T(visa)/V<</Type/Sig/ByteRange[0 1 2 3]>>');
  // The XFA entry is an empty array: its presence is enough for the form to be mentioned, after
  // the warning about the signature.
  await open(
    '/a.pdf',
    handmade('A', { visa: signed, A: '/Annots[@visa]', catalog: '/AcroForm<</Fields[@visa]/XFA[]>>' }),
  );
  expect(said()).toMatch(/toute modification l’invalidera\. Ce document contient un formulaire XFA/);
});

test('the next file of the folder comes after a save, and not after one that fails', async () => {
  const { app, core, open, files, reverse, state, said } = playDocuments([], {
    listFolder: async () => ['/a.pdf', '/b.pdf'],
  });
  files.set('/b.pdf', handmade('B'));
  await open('/a.pdf', handmade('A B'));
  await siblingFile(app, -1);
  expect(said()).toBe('C’est le premier PDF du dossier.');
  reverse();
  // Fails one save only; the next call reaches the real saveCommit again, so the second attempt
  // can succeed.
  vi.spyOn(core, 'saveCommit').mockResolvedValueOnce({
    ok: false,
    cause: 'diskFull',
    code: 'ENOSPC',
    path: '/a.pdf',
  } as never);
  await Promise.all([siblingFile(app, 1), answer('avant d’ouvrir « b.pdf »', 'Enregistrer')]);
  await answer('Enregistrement impossible', 'Fermer');
  // The changes are still unsaved after the failure, so moving on to b.pdf would have lost them.
  expect(state().dirty).toBe(true);
  await Promise.all([siblingFile(app, 1), answer('avant d’ouvrir', 'Enregistrer')]);
  expect(state().file?.name).toBe('b.pdf');
});

test('what was in hand, and what was hidden, ends with its document', async () => {
  const { app, open } = playDocuments();
  await open('/a.pdf', handmade('A'));
  chooseTool(app, 'fieldEdit');
  app.set(commentsUi, { hidden: true });
  await open('/b.pdf', handmade('B'));
  expect([app.get(toolSettings).tool, app.get(commentsUi).hidden]).toEqual(['select', false]);
});

test('a document opens in its own view, in the last one, or at the page of a link', async () => {
  const { app, open, said } = playDocuments();
  // The file asks for two columns with a cover page, and for its second page at full width; this
  // is the view expected first.
  const bytes = handmade('A B C', { catalog: '/PageLayout/TwoColumnRight/OpenAction[@B/FitH null]' });
  await open('/a.pdf', bytes);
  expect(app.get(currentView)).toEqual({ layout: 'twoContinuous', cover: true, zoom: 'width', page: 2 });

  zoomTo(app, 2);
  // Positions count from 0 and pages from 1, so this is page 3. Opening b.pdf makes the view of
  // a.pdf be kept, with zoom 2.
  app.set(viewPosition, { current: 2 });
  await open('/b.pdf', bytes);
  // An interrupted file returns to its last view even though the preference still says otherwise,
  // so page 3 wins over the page 2 that the file asks for.
  await open('/a.pdf', bytes, { interrupted: { location: '/a.pdf', dirty: true } });
  expect(app.get(currentView)).toMatchObject({ zoom: 2, page: 3 });
  expect(said()).toContain('« a.pdf » est de nouveau ouvert, sans ses dernières modifications');
  saveOpenPrefs({ ...loadOpenPrefs(), source: 'last' });
  // Page 9 of a link is limited to the 3 pages there are. The zoom still comes from the kept view
  // of b.pdf, which was never changed from the full width.
  await open('/b.pdf', bytes, { startPage: 9 });
  expect(app.get(currentView)).toMatchObject({ zoom: 'width', page: 3 });
  // The view of /a.pdf is found under a path that differs only in its capitals.
  await open('/A.PDF', bytes);
  expect(app.get(currentView)).toMatchObject({ zoom: 2, page: 3 });
});

test('a file taken off the recent ones leaves no path behind, though it is still open', async () => {
  const { app, open } = playDocuments();
  // Searches the stored values whatever their key, so a path left behind by some other setting
  // would be noticed too.
  const holdsPath = () => Object.values({ ...localStorage }).some(value => value.includes('/secret.pdf'));
  await open('/secret.pdf', handmade('A'));
  keepAnswered('/secret.pdf');
  // Leaving the page keeps the view at once, without the wait for it to stand still.
  dispatchEvent(new Event('pagehide'));
  expect([!!loadLastView('/secret.pdf'), isAnswered('/secret.pdf')]).toEqual([true, true]);

  forgetRecent(app, { name: 'secret.pdf', location: '/secret.pdf', date: '' });
  expect(holdsPath()).toBe(false);
  // Changes the view of the forgotten file and so starts a new wait; opening b.pdf then ends it
  // early. The view must not be stored: it was kept before and is now missing, which shows that
  // the user had it removed.
  zoomTo(app, 2);
  await open('/b.pdf', handmade('B'));
  expect(holdsPath()).toBe(false);
  // Opening the file anew starts afresh, so its view may be kept again.
  await open('/secret.pdf', handmade('A'));
  dispatchEvent(new Event('pagehide'));
  expect(loadLastView('/secret.pdf')).toBeDefined();
});

// Only a file known to be gone leaves the recent ones. If it merely cannot be read, it stays in
// the list and no change is sent.
test.each([
  [true, 'Fichier introuvable : /a.pdf (retiré des récents)', [[{ kind: 'forget', location: '/a.pdf' }, 15]]],
  [false, '« a.pdf » est introuvable', []],
])('a recent file that cannot be read, and is gone: %s', async (isGone, words, changes) => {
  const recentsChange = vi.fn(async () => []);
  const { app, notOpened, ready } = playDocuments([], { missingFiles: async () => [isGone], recentsChange });
  await ready();
  await openRecent(app, { name: 'a.pdf', location: '/a.pdf', date: '' });
  expect([notOpened, recentsChange.mock.calls]).toEqual([[words], changes]);
});

// With 200 pages the last one is at first taken to be as wide as the first; with 3 its real width
// of 900 is known from the start.
test.each([
  [200, 'like the first'],
  [3, 900],
])(
  'a document of %i pages is shown before it is read: what is asked of it meanwhile is done, and no setting is lost',
  async (count, last) => {
    const { app, open, state } = playDocuments();
    const names = Array.from({ length: count }, (_, index) => `P${index + 1}`);
    const pdf = handmade(names.join(' '), { info: '/Title(Rapport)', [`P${count}`]: '/MediaBox[0 0 900 800]' });
    const sizes = () => state().sources[0]?.sizes.map(({ width }) => width);

    const opening = open('/a.pdf', pdf);
    // From here until the opening is awaited, the pages are on show while the document is still
    // being read.
    await vi.waitFor(() => expect(state().arriving).toBe(true));
    const [first = 0] = sizes() ?? [];
    const early = last === 900 ? last : first;
    expect([state().pages.length, state().extras.info.title, sizes()?.at(-1)]).toEqual([count, '', early]);
    // Takes the first page away and starts a build in the same moment. Neither takes effect yet:
    // the page count stays whole and the document unchanged until the reading ends.
    app.doc.update(pages => pages.slice(1));
    const built = app.doc.build();
    expect([state().pages.length, state().pristine]).toEqual([count, true]);

    await opening;
    expect([state().arriving, state().extras.info.title, sizes()?.at(-1)]).toEqual([false, 'Rapport', 900]);
    // Although the build was asked for early, its result lacks the removed page and has the title,
    // which became known only later.
    const saved = pdfReaders((await built).bytes);
    expect([saved.pages().length, saved.everything().includes('Rapport')]).toEqual([count - 1, true]);
    app.doc.undo();
    // One undo brings back the removed page and leaves nothing more to undo, so the arrival of the
    // rest is no step of its own.
    expect([state().pages.length, state().pristine, state().canUndo]).toEqual([count, true, false]);
  },
);

test('a document that another replaces while it is still being read leaves that one open', async () => {
  const { open, state, notOpened } = playDocuments();
  const first = open('/a.pdf', handmade('A '.repeat(200).trim()));
  await vi.waitFor(() => expect(state().arriving).toBe(true));
  // The first opening has to end too, without an error and without reporting a.pdf as not opened;
  // its late pages must not reach b.pdf.
  await Promise.all([open('/b.pdf', handmade('B '.repeat(200).trim())), first]);
  expect([state().file?.name, state().pages.length, notOpened]).toEqual(['b.pdf', 200, []]);
});

test('a long document that its author protects is shown only with its restrictions', async () => {
  const { app, open, state } = playDocuments();
  const early = vi.fn();
  // Notes any moment in which the document would be on show before it is fully read.
  app.subscribe(() => state().arriving && early());
  // The empty password lets it open without a question, yet changes are forbidden. Shown early, it
  // would seem free to edit until its restrictions were known.
  const restricted = protectedByQpdf(handmade('A '.repeat(200).trim()), '', ['256', '--modify=none']);
  await open('/a.pdf', restricted);
  expect([state().pages.length, state().sources[0]?.readOnly, early.mock.calls]).toEqual([200, true, []]);
});
