/*
 * Plays the typing of comments against a document opened in a simulated desktop, from the opened
 * editor to the saved file. A text lives in the typing state until it is finished, saved or given
 * up, and the tests watch both that state and the comments of the page to see when it passes from
 * one to the other. They cover the recovery copy, undo and redo, files that are opened again by
 * saving, zones marked for redaction, protection, and notes that carry a file. Texts of messages
 * are compared in French, as the user sees them.
 */
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Desktop } from '../../../../bridge/contract';
import { readPageComments } from '../../../../core/comments/file/readComments';
import { createBinaries } from '../../../../core/document/binaries';
import { openPdf } from '../../../../core/pdf/openPdf';
import { changeComment, commentsUi, openTextEditor } from '../../../state/comments/comments';
import { toolSettings } from '../../../state/tools';
import { typing } from '../../../state/typing/commentTyping';
import { dropTyping, finishForSave, finishTyping, giveUpTyping, hasUnsaved } from '../../../state/typing/typing';
import { writeNow } from '../../files/saving/autoSave';
import { save } from '../../files/saving/save';
import { typeText, writeNote } from './editTyped';
import { typingFeature } from './feature';
import { openNoteFile } from './noteFile';
import { openAsked } from './openTyping';

/**
 * Opens a document with just the typing feature and adds helpers for its first page. The page is
 * looked up at each call, so that the helpers still work after a save has opened the document
 * again.
 */
async function play(members: Partial<Desktop> = {}, pdf = handmade('A B')) {
  const played = playDocuments([typingFeature], members);
  const { app, open, state } = played;
  await open('/a.pdf', pdf);
  const pageId = () => state().pages[0]?.id ?? '';
  return {
    ...played,
    /** As a click with the tool for notes, or a double-click on a comment. */
    write(text: string, existing?: string) {
      // Typing starts in two steps: this records what is to be edited, and openAsked then takes it
      // up for the page. With an existing id it is that comment which is changed, otherwise a new
      // one is begun.
      openTextEditor(app, {
        pageId: pageId(),
        target: 'comment',
        at: [50, 50],
        text: '',
        ...(existing && { existing }),
      });
      openAsked(app, pageId());
      writeNote(app, text, [0, 0]);
    },
    place: (annotationId: string) => ({ pageId: pageId(), annotationId }),
    comments: () => state().pages[0]?.annotations ?? [],
  };
}

/**
 * Reads the comments back from the bytes of a file instead of the app's state, so that a test sees
 * what was really written.
 */
const commentsIn = async (bytes?: Uint8Array) => {
  const [page] = (await openPdf(bytes as Uint8Array)).getPages();
  return page && readPageComments(page, createBinaries()).comments.map(({ contents }) => contents);
};

// The recovery copy is taken from the text in the field while the page still has no comment;
// saving is what turns the text into one.
test('what is being typed is asked about before closing, is in the recovery copy, and is saved', async () => {
  const copies: Uint8Array[] = [];
  const setDirty = vi.fn();
  const { app, write, comments, files, idle } = await play({
    setDirty,
    recoveryWrite: async (_key, _meta, bytes) => void copies.push(bytes),
    recoveryClear: async () => {},
  });
  write('');
  // An empty new note is nothing to lose: the window isn't marked as changed and writeNow has
  // nothing to write.
  expect([setDirty.mock.lastCall?.[0], await writeNow(app)]).toEqual([false, false]);
  writeNote(app, 'Bonj', [4, 4]);
  // The second writeNow gives false because nothing was typed since the first. So copies gets one
  // entry for 'Bonj' and one for 'Bonjour', which the indexes 0 and 1 below rely on.
  expect([setDirty.mock.lastCall?.[0], await writeNow(app), await writeNow(app)]).toEqual([true, true, false]);
  writeNote(app, 'Bonjour', [7, 7]);
  await writeNow(app);
  expect([await commentsIn(copies[0]), await commentsIn(copies[1])]).toEqual([['Bonj'], ['Bonjour']]);
  // Writing the recovery copy neither ends the typing nor puts a comment on the page.
  expect([comments(), !!app.get(typing).typed]).toEqual([[], true]);

  app.command('save');
  // The command gives no promise to wait for, so the comment is awaited first and then the rest of
  // the work, before the file is read.
  await vi.waitFor(() => expect(comments()).toMatchObject([{ contents: 'Bonjour' }]));
  await idle();
  expect(await commentsIn(files.get('/a.pdf'))).toEqual(['Bonjour']);
});

// The comment is changed from two sides at once here: by the text in the field and by other code
// that reaches the same comment.
test('a text that is changed builds on the comment as it is by then, in one step; an unchanged one makes none', async () => {
  const { app, write, comments, place, state } = await play();
  write('Un');
  finishTyping(app);
  const id = comments()[0]?.id ?? '';
  // The snapshot is compared by identity below. Going from 'Un' to 'Une' and back to 'Un' must not
  // even make an equal copy, as that would be one more step to undo.
  const { snapshot } = state();
  write('Une', id);
  writeNote(app, 'Un', [2, 2]);
  finishTyping(app);
  expect(state().snapshot).toBe(snapshot);

  write('Deux', id);
  // Happens while 'Deux' is still being typed. Finishing must change the contents only and keep
  // this mark, so it can't write back the comment as it was when the editor opened.
  changeComment(app, place(id), comment => ({ ...comment, marked: true }));
  finishTyping(app);
  expect(comments()).toMatchObject([{ contents: 'Deux', marked: true }]);
  // The first undo takes back just the emptied text, so 'Deux' stays. The second takes back 'Deux'
  // and leaves 'Un' with its mark, since marking was a step of its own before it.
  write('', id);
  app.command('undo');
  expect(comments()).toMatchObject([{ contents: 'Deux' }]);
  app.command('undo');
  expect(comments()).toMatchObject([{ contents: 'Un', marked: true }]);
});

// Giving up works like a step that is undone at once: the page shows the former state, and redo
// has the text.
test('a text that is given up comes back with redo, and an unchanged one leaves nothing to redo', async () => {
  const { app, write, comments, state } = await play();
  write('Trois pages');
  giveUpTyping(app);
  expect(comments()).toEqual([]);
  app.command('redo');
  expect(comments()).toMatchObject([{ contents: 'Trois pages' }]);

  // Opened and given up without a change, so no step may be left that redo would offer.
  write('Trois pages', comments()[0]?.id);
  giveUpTyping(app);
  expect(state().canRedo).toBe(false);
  // For an existing comment redo must bring the new text and undo the old one, just as if the
  // change had been finished.
  write('Autre', comments()[0]?.id);
  giveUpTyping(app);
  expect(comments()).toMatchObject([{ contents: 'Trois pages' }]);
  app.command('redo');
  expect(comments()).toMatchObject([{ contents: 'Autre' }]);
  app.command('undo');
  expect(comments()).toMatchObject([{ contents: 'Trois pages' }]);
});

// The text given up is put in front of what was undone earlier, so the first redo gives 'Par
// erreur' and the second 'Première'.
test('a text that is given up takes nothing from redo that was undone before', async () => {
  const { app, write, comments } = await play();
  write('Première');
  finishTyping(app);
  app.command('undo');
  write('Par erreur');
  giveUpTyping(app);
  app.command('redo');
  expect(comments()).toMatchObject([{ contents: 'Par erreur' }]);
  app.command('redo');
  expect(comments()).toMatchObject([{ contents: 'Première' }]);
});

// Typing begins in the middle of a save here, at the moment the bytes are handed over, and must
// outlast the reopening that follows.
test('a text that is typed while a protected file is saved, and so opened again, is not lost', async () => {
  const { app, write, comments, core, idle } = await play(
    {},
    protectedByQpdf(handmade('A'), '', ['256', '--extract=n']),
  );
  write('Un');
  finishTyping(app);
  // The real function is kept before it is spied on; the replacement has to call it, or nothing
  // would be saved.
  const { saveChunk } = core as Required<typeof core>;
  vi.spyOn(core as Required<typeof core>, 'saveChunk').mockImplementation((...piece) => {
    // A save may hand over several pieces, so the editor is opened only if nothing is being typed
    // yet.
    if (!app.get(typing).typed) write('Deux', comments()[0]?.id);
    return saveChunk(...piece);
  });
  await save(app, 'save');
  await idle();
  // Goes on in the same editor after the save. That one comment with the new text is the result
  // shows that it still belongs to the comment it was opened for.
  writeNote(app, 'Deux mots', [0, 0]);
  finishTyping(app);
  expect(comments()).toMatchObject([{ contents: 'Deux mots' }]);
});

// Runs for both kinds of text, since a note and a text box are typed through different functions
// but share the same state.
test.each(['comment', 'freetext'] as const)(
  'one goes on writing a %s after a save, though that opens the document again',
  async target => {
    const pdf = protectedByQpdf(handmade('A'), '', ['256']);
    const { app, state, comments, idle, place } = await play({}, pdf);
    openTextEditor(app, { pageId: place('').pageId, target, at: [50, 50], text: '' });
    openAsked(app, place('').pageId);
    // writeNote sets the whole text, whereas typeText puts the text in place of a span, here the
    // empty one at the start. The checks after the second typing therefore don't look at the text
    // in the field.
    const type = (text: string) => (target === 'comment' ? writeNote(app, text, [0, 0]) : typeText(app, [0, 0], text));
    const saveNow = async () => {
      app.command('save');
      await idle();
    };
    // Saving before a letter is typed adds no empty comment and leaves the editor open.
    await saveNow();
    expect([comments(), !!app.get(typing).typed]).toEqual([[], true]);

    type('Un');
    // Other sources after the save prove that the document was really opened again; otherwise the
    // test would pass without trying what it is for.
    const { sources } = state();
    await saveNow();
    expect(state().sources).not.toEqual(sources);
    expect([comments(), app.get(hasUnsaved)]).toMatchObject([[{ contents: 'Un' }], false]);
    // Its page doesn't show it below its field.
    expect(app.get(commentsUi).editor?.existing).toBe(comments()[0]?.id);

    // The saved comment is now the one being edited, so more typing counts as unsaved again.
    // Dropping it goes back to what was saved, 'Un', and not to an empty page.
    type('Deux');
    expect(app.get(hasUnsaved)).toBe(true);
    dropTyping(app);
    expect([comments(), app.get(hasUnsaved)]).toMatchObject([[{ contents: 'Un' }], false]);
  },
);

// The note stands at [50, 50]. The first zone covers that point and ends the typing; the second
// begins at 150 and leaves it alone.
test.each([
  [[0, 0, 200, 200], false],
  [[150, 150, 200, 200], true],
] as const)('with a zone marked at %j, a note goes on after the save: %s', async (zone, goesOn) => {
  const { app, write } = await play();
  write('Secret');
  app.doc.update(pages => pages.map(page => ({ ...page, redactions: [zone] })));
  // Not awaited, because whether the typing goes on is already settled when the call returns.
  void finishForSave(app);
  expect(!!app.get(typing).typed).toBe(goesOn);
});

// In both cases no typing starts, but the user gets something else instead: the properties of the
// locked comment, or a message that comments are forbidden.
test('a protected comment opens its properties; where the author forbids comments, nothing opens', async () => {
  const { app, write, comments, place } = await play();
  write('Un');
  finishTyping(app);
  const id = comments()[0]?.id ?? '';
  changeComment(app, place(id), comment => ({ ...comment, locked: true }));
  write('Deux', id);
  expect([app.get(typing).typed, app.get(commentsUi).properties]).toEqual([null, place(id)]);

  const forbidden = await play({}, protectedByQpdf(handmade('A'), '', ['256', '--annotate=n']));
  forbidden.write('Un');
  expect([forbidden.app.get(typing).typed, forbidden.said()]).toEqual([null, expect.stringContaining('interdit')]);
});

/**
 * A desktop whose file dialog gives exactly this one file.
 */
const file = (name: string, ...bytes: number[]) => ({
  openFiles: async () => [{ name, path: `/${name}`, bytes: Uint8Array.from(bytes) }],
});

// The first case shows that a file which isn't valid UTF-8 is still read as text: 0xe9 becomes
// 'é'. The second shows that the type is found from an ending in capitals too.
test.each([
  ['textFileNote', 'a.txt', [0xe9, 0x61], { contents: 'éa' }],
  [
    'attachComment',
    'a.PDF',
    [1, 2],
    { contents: '', icon: 'Paperclip', attachment: { mime: 'application/pdf', size: 2 } },
  ],
] as const)('%s makes a note of a file at the next click', async (command, name, bytes, note) => {
  const { app, write, comments, said } = await play(file(name, ...bytes) as object);
  app.command(command);
  await vi.waitFor(() => expect(said()).toContain(`placer « ${name} »`));
  // Stands for the click that places the note. The note is complete with it, so no field opens and
  // the tool goes back to 'select'.
  write('');
  expect([comments(), app.get(toolSettings).tool, app.get(typing).typed]).toEqual([
    [
      expect.objectContaining({
        ...note,
        ...('attachment' in note && { attachment: expect.objectContaining(note.attachment) }),
      }),
    ],
    'select',
    null,
  ]);
});

// The check for text and the check before opening are separate: the same file is refused as text,
// accepted as an attachment, and then refused again when it is to be opened.
test('a program is no text, and does not open from its note; any other file does after a yes', async () => {
  const openAttachment = vi.fn(async () => {});
  const { app, said, write, comments } = await play({
    ...file('a.exe', 0x4d, 0x5a, 0x90, 0, 3),
    openAttachment,
  } as object);
  app.command('textFileNote');
  await vi.waitFor(() => expect(said()).toBe('« a.exe » n’est pas un fichier texte.'));
  app.command('attachComment');
  await vi.waitFor(() => expect(said()).toContain('placer'));
  write('');
  const [note] = comments();
  // Narrows the type for the lines below and stops the test early if the file was not attached.
  if (note?.kind !== 'note' || !note.attachment) throw new Error('no file');
  await openNoteFile(app, note);
  expect(said()).toContain('ne s’ouvre pas depuis un commentaire');
  // The same bytes under another name are opened after the question, so it is the name that
  // decides here.
  const opening = openNoteFile(app, { ...note, attachment: { ...note.attachment, name: 'a.txt' } });
  await answer('Ouvrir le fichier joint « a.txt » ?', 'Ouvrir');
  await opening;
  // The list of calls is compared as a whole, which also proves that the refused attempt never
  // reached the desktop.
  expect(openAttachment.mock.calls).toEqual([['a.txt', Uint8Array.of(0x4d, 0x5a, 0x90, 0, 3), []]]);
});
