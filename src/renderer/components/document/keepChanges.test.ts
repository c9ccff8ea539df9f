/*
 * Checks what counts as unsaved when a tab is to close, and what `keepChanges` does about it. The
 * tests play a document in memory, put it in a state that closing would lose, and read the answer
 * together with the last value told to `setDirty`. The last one looks at the focus instead.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import type { Annotation } from '../../../core/comments/annotation';
import { addAnnotation } from '../../../core/opening/pageEdits';
import { setTyped } from '../../state/typing/typedTexts';
import { writtenDocument } from '../../state/typing/typing';
import { replyTyping } from '../comments/panel/replyTyping';
import { save } from '../files/saving/save';
import { keepChanges } from './keepChanges';

const note: Annotation = {
  id: 'note',
  kind: 'note',
  at: [100, 700],
  author: 'Anne',
  created: '2026-01-01T10:00:00Z',
  modified: '2026-01-01T10:00:00Z',
  color: [1, 0, 0],
  opacity: 1,
  contents: 'Qui signe ?',
};

test('an answer that was begun is unsaved for as long as its comment is there, and is saved with the document', async () => {
  const setDirty = vi.fn();
  const { app, open, state } = playDocuments([{ typing: replyTyping }], { setDirty });
  await open('/a.pdf', handmade('A'));
  app.doc.update(pages => addAnnotation(pages, pages[0]?.id ?? '', note));
  await save(app, 'save');
  // The first of the facts told to the platform: whether closing would lose something.
  const told = () => setDirty.mock.lastCall?.[0];
  const answers = (pages = state().pages) => pages[0]?.annotations[0]?.replies?.map(({ contents }) => contents);

  // Blanks alone are no answer, so the tab stays clean.
  setTyped(app, 'answers', 'note', ' ');
  expect(told()).toBe(false);
  setTyped(app, 'answers', 'note', 'Le maire');
  // The answer is not in the document yet, whose comment has no replies, but it is in the one that
  // would be written.
  expect([told(), answers(), answers(app.get(writtenDocument).pages)]).toEqual([true, undefined, ['Le maire']]);
  // This takes the comment away, and its answer no longer counts. Saving then leaves a page
  // without annotations.
  app.doc.undo();
  await keepChanges(app, 'save');
  expect([told(), state().pages[0]?.annotations]).toEqual([false, []]);

  // The comment is back, and so is its answer. To join only waits for a save under way, so the
  // answer stays unsaved and the tab may not close; to save writes it.
  app.doc.redo();
  expect(await keepChanges(app, 'join')).toBe(false);
  expect(await keepChanges(app, 'save')).toBe(true);
  expect([told(), answers()]).toEqual([false, ['Le maire']]);
});

test.each(['join', 'save'] as const)(
  'a save that is under way is waited for, and may be all that it takes to %s',
  async how => {
    const { app, core, open, reverse, state } = playDocuments();
    await open('/a.pdf', handmade('A B'));
    reverse();
    const commit = vi.spyOn(core, 'saveCommit');
    // Both begin together. A single commit shows that `keepChanges` found nothing left to lose
    // after the wait, and began no second save.
    const [, kept] = await Promise.all([save(app, 'save'), keepChanges(app, how)]);
    expect([kept, state().dirty, commit.mock.calls.length]).toEqual([true, false, 1]);
  },
);

test('a copy that is still being written would be lost with the tab', async () => {
  const setDirty = vi.fn();
  const { app, core, open, picks } = playDocuments([], { setDirty });
  await open('/a.pdf', handmade('A'));
  // Taken before the spy is set, or the mock would call itself.
  const { saveCommit } = core;
  vi.spyOn(core, 'saveCommit').mockImplementation(async (token: string) => {
    // The document has no changes, so only the copy being written can make this true. The commit
    // is held back until it has been told.
    await vi.waitFor(() => expect(setDirty.mock.lastCall?.[0]).toBe(true));
    return saveCommit(token);
  });
  picks.push('/b.pdf');
  expect([await save(app, 'saveAs'), setDirty.mock.lastCall?.[0]]).toEqual([true, false]);
});

test('who would rather not close goes on in the field of the form, or at the button, where he was', async () => {
  const { app } = playDocuments();
  const place = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => place.remove());
  place.innerHTML = '<div class="field-controls"><input></div><button>Ici</button>';
  const left = vi.fn();
  place.querySelector('input')?.addEventListener('blur', left);
  for (const element of place.querySelectorAll<HTMLElement>('input, button')) {
    element.focus();
    // Going on to the button blurs the input, which must not count. Only a blur caused by
    // `keepChanges` may.
    left.mockClear();
    await keepChanges(app, 'join');
    expect([document.activeElement, left.mock.calls.length]).toEqual([element, 0]);
  }
});
