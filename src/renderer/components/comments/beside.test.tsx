// Comments beside the page: the panel, the properties and the ribbon's formatting.
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow, restrict, showPages } from '../../../../test/playWindow';
import type { Annotation, CommentOf } from '../../../core/comments/annotation';
import { EMPTY_EXTRAS } from '../../../core/document/extras';
import { pagesFromSource } from '../../../core/document/pageRef';
import { commentPrefs, DEFAULT_COMMENT_PREFS, loadCommentPrefs } from '../../state/comments/commentPrefs';
import { addComment, commentsUi, replyTo, selectComment } from '../../state/comments/comments';
import { loadToolDefaults } from '../../state/comments/toolDefaults';
import { documentState } from '../../state/document/document';
import { panelState } from '../../state/frame/panels';
import { ribbonInputs } from '../../state/frame/ribbonInputs';
import { selection } from '../../state/selection';
import { DialogHost } from '../frame/DialogHost';
import { Workspace } from '../frame/Workspace';
import { selectionFeature } from '../selection/feature';
import { commentsFeature } from './feature';
import { CommentOptions } from './options/CommentOptions';

/**
 * The text equals the id, so a test can name and check a comment by one word. Whatever is in
 * `more` wins over the fields above it.
 */
const box = (id: string, more: Partial<CommentOf<'rectangle'>> = {}): Annotation => ({
  kind: 'rectangle',
  id,
  author: 'Ada',
  created: '2026-01-01T10:00:00Z',
  modified: '2026-01-01T10:00:00Z',
  contents: id,
  color: [1, 0, 0],
  opacity: 1,
  rect: [10, 10, 50, 40],
  width: 1,
  ...more,
});

/** A window with the comments of two pages, and its panel open. */
async function play(...comments: Annotation[][]) {
  const { app, said } = playWindow([commentsFeature, selectionFeature]);
  // Each argument of play holds the comments of one page: play([a], [b]) puts b on the second.
  // There are two pages in any case, so a missing argument leaves its page without comments.
  const pages = pagesFromSource('s1', 2).map((page, at) => ({ ...page, annotations: comments[at] ?? [] }));
  await app.doc.mirror({ sources: [], pages, extras: EMPTY_EXTRAS, title: 'a.pdf' });
  const host = draw(app, <Workspace>{null}</Workspace>);
  const [first] = pages;
  const pageId = first?.id ?? '';

  // Looks in the DOM at each call, so a row that has been drawn anew is found too. The space
  // before the id keeps "a" from matching a row whose id merely ends in a.
  const row = (id: string) =>
    [...host.querySelectorAll<HTMLElement>('article')].find(article =>
      article.parentElement?.dataset.row?.endsWith(` ${id}`),
    ) as HTMLElement;
  const openPanel = async (open: 'comments' | null) => {
    flushSync(() => app.set(panelState, { open }));
    // Opening waits until the panel is in the DOM. Closing does not wait, so a test has to wait
    // itself for what follows from it.
    if (open) await vi.waitFor(() => expect(host.querySelector('.comments-panel')).toBeTruthy());
  };
  await openPanel('comments');
  return {
    app,
    said,
    host,
    pageId,
    row,
    openPanel,
    // Reads the state at each call, so it gives the comments as they are now, but those of the
    // first page alone.
    comments: () => app.get(documentState).pages[0]?.annotations ?? [],
    select: (annotationId: string) => flushSync(() => selectComment(app, { pageId, annotationId })),
    // The button's whole text has to match. Without such a button nothing is clicked, and it is a
    // later expectation that fails.
    press: (within: HTMLElement, label: string) =>
      flushSync(() => [...within.querySelectorAll('button')].find(button => button.textContent === label)?.click()),
  };
}

/**
 * Takes the direct child alone, as the field of an answer is a textarea further down in the same
 * row.
 */
const textOf = (row: HTMLElement) => row.querySelector(':scope > textarea') as HTMLTextAreaElement;

/** Without leaving the field. */
function write(field: HTMLElement, text: string) {
  // The field has to hold the focus, so that leaving it later is a real blur.
  field.focus();
  // React watches the value through a setter on the element itself and drops an input event whose
  // value it already knows. The setter of the prototype goes past that, so the change handler
  // runs. Taking it from the field's own prototype serves inputs and textareas alike.
  Object.getOwnPropertyDescriptor(Reflect.getPrototypeOf(field), 'value')?.set?.call(field, text);
  flushSync(() => field.dispatchEvent(new Event('input', { bubbles: true })));
}

/**
 * Bubbling brings the key to React's listener at the root, and cancelable lets a handler prevent
 * the default.
 */
const press = (field: HTMLElement, key: string, more: KeyboardEventInit = {}) =>
  flushSync(() => field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more })));

test('a tick right after typing keeps what was typed, and each is a step of its own', async () => {
  const { app, row, comments } = await play([box('a')]);
  write(textOf(row('a')), 'Corrigé');
  // Typing alone has not changed the document yet.
  expect(comments()[0]).toMatchObject({ contents: 'a' });
  const tick = row('a').querySelector('input') as HTMLInputElement;
  // A scripted click moves no focus, as a real one would. Moving it by hand makes the text field
  // blur before the tick changes.
  flushSync(() => tick.focus());
  flushSync(() => tick.click());
  expect(comments()[0]).toMatchObject({ contents: 'Corrigé', marked: true });
  // One undo takes back the tick and leaves the text, which shows that they were two steps. Had
  // they been one, the contents would be "a" again.
  app.doc.undo();
  expect(comments()[0]).toMatchObject({ contents: 'Corrigé' });
  expect(comments()[0]).not.toHaveProperty('marked');
});

test('what is typed reaches the document when the panel closes, and not after Escape', async () => {
  const { row, comments, openPanel } = await play([box('a')]);
  write(textOf(row('a')), 'Perdu');
  press(textOf(row('a')), 'Escape');
  // Escape puts the stored text back and gives the focus to the row, so keys go on working from
  // there.
  expect([textOf(row('a')).value, document.activeElement]).toEqual(['a', row('a')]);
  write(textOf(row('a')), 'Gardé');
  // The field still has the focus here, and nothing in the test blurs it: closing the panel has to
  // be enough to save the text.
  await openPanel(null);
  await vi.waitFor(() => expect(comments()[0]?.contents).toBe('Gardé'));
});

test('a half-written answer waits through another selection, a filter and a closed panel, until it is sent', async () => {
  const { app, host, pageId, row, select, press: click, openPanel, comments } = await play([box('a'), box('b')]);
  const answer = () => row('a').querySelector('.comment-discussion textarea') as HTMLTextAreaElement;
  select('a');
  click(row('a'), 'Répondre');
  await vi.waitFor(() => expect(document.activeElement).toBe(answer()));
  // The outer spaces are there on purpose: the waiting answer has to keep them as typed, while the
  // sent one loses them.
  write(answer(), ' À voir ');
  select('b');
  // With b selected, the row of a has to say that an answer in it is unfinished.
  expect(row('a').textContent).toContain('Réponse à terminer');
  write(host.querySelector('[type=search]') as HTMLElement, 'b');
  await openPanel(null);
  await openPanel('comments');
  select('a');
  expect(answer().value).toBe(' À voir ');
  // Asked for from the page, it goes on.
  flushSync(() => replyTo(app, { pageId, annotationId: 'a' }));
  // The answer already under way gets the focus again, and its text is what the next key press
  // sends.
  await vi.waitFor(() => expect(document.activeElement).toBe(answer()));
  press(answer(), 'Enter', { ctrlKey: true });
  // No author has been set in this window, hence the name "Anonyme".
  expect(comments()[0]?.replies).toMatchObject([{ contents: 'À voir', author: 'Anonyme' }]);
  expect(answer()).toBeNull();
});

test('filters reach the pages when they are to; what is drawn meanwhile stays in view', async () => {
  const { app, host, pageId } = await play([box('a', { marked: true }), box('b')]);
  // Without a filter on the pages this gives "all". An empty set would give "", so the two cannot
  // be mixed up.
  const shown = () => [...(app.get(commentsUi).shownOnly ?? ['all'])].join();
  const filter = host.querySelector('[aria-label="Case cochée"]') as HTMLSelectElement;
  // Setting the index from a script fires no event, so the change has to be sent after it.
  filter.selectedIndex = 1;
  flushSync(() => filter.dispatchEvent(new Event('change', { bubbles: true })));
  const toPages = host.querySelector('details input') as HTMLInputElement;
  flushSync(() => toPages.click());
  await vi.waitFor(() => expect(shown()).toBe('a'));
  // The new comment has no tick, so the filter by itself would leave it out. A date one second
  // ahead makes it surely later than the moment the filter was set.
  const later = new Date(Date.now() + 1000).toISOString();
  flushSync(() => addComment(app, pageId, box('new', { created: later })));
  await vi.waitFor(() => expect(shown()).toBe('a,new'));
  flushSync(() => app.set(panelState, { open: null }));
  // A filter holds on the pages only as long as the panel is open: closing it brings all comments
  // back.
  await vi.waitFor(() => expect(shown()).toBe('all'));
});

test('where the author forbids comments the panel can be read, and says why no more', async () => {
  const { app, host, row, select } = await play([box('a')]);
  showPages(app, 0);
  app.set(documentState, { pages: app.get(documentState).snapshot.pages });
  flushSync(() => restrict(app, { annotating: false }));
  select('a');
  const why = 'L’auteur de ce document interdit d’y ajouter des commentaires.';
  expect(host.querySelector('.hint')?.textContent).toBe(why);
  expect([textOf(row('a')).readOnly, textOf(row('a')).title]).toEqual([true, why]);
  // Collects the titles of the buttons that can still be pressed. Folding the row changes nothing
  // in the document, so it alone stays.
  expect([...row('a').querySelectorAll('button')].flatMap(button => (button.disabled ? [] : button.title))).toEqual([
    'Réduire',
  ]);
});

test('the ribbon formats all selected comments in one step, but no protected one', async () => {
  const { app, said, comments, select } = await play([box('a'), box('b', { locked: true }), box('c')]);
  app.get(ribbonInputs).selectPageComments?.();
  // Two of three are counted because b is locked. The first one, a, becomes the selected comment.
  expect([app.get(selection).comment?.annotationId, app.get(ribbonInputs).commentCount]).toEqual(['a', 2]);
  app.get(ribbonInputs).changeSettings({ width: 4 });
  // Reflect.get reads the width without narrowing the type, as not every kind of comment has one.
  // The locked b keeps its 1.
  await vi.waitFor(() => expect(comments().map(comment => Reflect.get(comment, 'width'))).toEqual([4, 1, 4]));
  expect(app.get(ribbonInputs).selectedComment).toMatchObject({ kind: 'rectangle', width: 4 });
  // A single undo restores both a and c, so the ribbon made one step of the two changes.
  app.doc.undo();
  expect(comments().map(comment => Reflect.get(comment, 'width'))).toEqual([1, 1, 1]);

  // The multiple selection is emptied first, so that the colour is meant for b alone and the
  // refusal has to be reported.
  app.set(commentsUi, { multi: new Set() });
  select('b');
  app.get(ribbonInputs).changeSettings({ color: [0, 0, 1] });
  await vi.waitFor(() => expect(said()).toMatch(/^Commentaire protégé/));
  expect(comments()[1]?.color).toEqual([1, 0, 0]);
});

test('a subject becomes that of the next comments of its kind, until its tick is taken away', async () => {
  const { app, pageId, comments, press: click } = await play([box('a')]);
  const dialogs = draw(app, <DialogHost />);
  // Opens the dialog afresh for each change, lets act work in it and confirms. The second round
  // therefore starts from what the first has saved.
  async function change(act: (dialog: HTMLElement) => void) {
    flushSync(() => app.set(commentsUi, { properties: { pageId, annotationId: 'a' } }));
    const dialog = await vi.waitUntil(() => dialogs.querySelector<HTMLElement>('[role=dialog]'));
    act(dialog);
    click(dialog, 'OK');
  }
  const usual = (dialog: HTMLElement) =>
    [...dialog.querySelectorAll('label')].find(({ textContent }) => textContent.startsWith('Sujet par défaut'));

  await change(dialog => {
    write(dialog.querySelector('[placeholder=Rectangle]') as HTMLElement, 'Prix');
    flushSync(() => usual(dialog)?.click());
  });
  // The subject lands in two places: in the comment itself and in the defaults for rectangles.
  expect([comments()[0]?.subject, loadToolDefaults('rectangle')?.subject]).toEqual(['Prix', 'Prix']);
  await change(dialog => flushSync(() => usual(dialog)?.click()));
  // Taking the tick away clears the default alone; the comment keeps the subject it has.
  expect([comments()[0]?.subject, loadToolDefaults('rectangle')?.subject]).toEqual(['Prix', undefined]);
});

test('the look of the next text boxes is kept without what is off, and forgotten with all options', () => {
  const { app } = playWindow();
  const host = draw(app, <CommentOptions />);
  const click = (label: string) =>
    flushSync(() =>
      [...host.querySelectorAll<HTMLElement>('label, button')]
        .find(({ textContent }) => textContent === label)
        ?.click(),
    );
  // Barré and Italique are clicked twice and end up off. What is kept must not name them at all,
  // not even as false.
  for (const label of ['Gras', 'Souligné', 'Barré', 'Barré', 'Italique', 'Italique', 'Exposant']) click(label);
  expect(loadToolDefaults('freetext')).toEqual({
    commentFont: { family: 'helvetica', bold: true },
    textStyle: { underline: true },
    textScript: 'sup',
  });
  // Changes one more preference, so that the reset has something to undo besides the text box
  // defaults.
  app.set(commentPrefs, { keepTools: true });
  click('Rétablir les valeurs par défaut');
  expect([loadToolDefaults('freetext'), loadCommentPrefs(), host.querySelectorAll('input:checked').length]).toEqual([
    undefined,
    DEFAULT_COMMENT_PREFS,
    0,
  ]);
});
