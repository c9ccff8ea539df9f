/*
 * Plays PDFs through the attachments feature and checks what comes of it in the app's state, in
 * the messages to the user and in the saved bytes. `play` opens its bytes as /a.pdf and adds
 * `names`, which reads the current list from the state; `drawPanel` draws the panel over the same
 * app and presses keys on its rows. Saved files are read back with `pdfReaders`, so that what was
 * written is judged by readers other than the app's own state. What happens after a key press or a
 * question is asynchronous, and is therefore waited for with `vi.waitFor` or `answer`.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { handmade, outline } from '../../../../test/fixtures/handmade';
import { richPdf } from '../../../../test/fixtures/richPdf';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { DocumentToOpen } from '../../../bridge/documents';
import type { Attachment } from '../../../core/document/attachment';
import type { Bookmark } from '../../../core/document/bookmarks';
import type { NewLink } from '../../../core/links/newLink';
import { latin1Bytes } from '../../../core/pdf/strings';
import { compact } from '../../../shared/compact';
import { attachmentPrefs } from '../../state/attachments/attachmentPrefs';
import { attachments, loadAttachments } from '../../state/attachments/attachments';
import { loadBookmarks } from '../../state/document/sourceLists';
import { panelState } from '../../state/frame/panels';
import { openFiles } from '../files/opening/openDocuments';
import { save } from '../files/saving/save';
import AttachmentsPanel from './AttachmentsPanel';
import { attachFiles } from './attachFiles';
import { openAttached, renameAttached } from './attachmentActions';
import { attachmentsFeature } from './feature';

/**
 * Two entries in the name tree. The stream of `a` can be read and holds the two letters `MZ`; that
 * of `b` names a filter which doesn't exist, so only its declared size of 2048 is known and its
 * contents can't be had.
 */
const DAMAGED = {
  catalog: '/Names<</EmbeddedFiles<</Names[(a)@a(b)@b]>>>>',
  a: '<</Type/Filespec/F(virus.exe)/EF<</F @data>>>>',
  b: '<</Type/Filespec/F(b.txt)/Desc(Plan)/EF<</F @lost>>>>',
  data: '<</Type/EmbeddedFile>> stream MZ',
  lost: '<</Type/EmbeddedFile/Filter/Unknown/Params<</Size 2048>>>> stream ?',
};
/**
 * The content is the name unless another is given, so a file that is read back tells which one it
 * was.
 */
const given = (name: string, content = name) => ({ name, bytes: latin1Bytes(content) });

async function play(bytes: Uint8Array, members?: Parameters<typeof playDocuments>[1]) {
  const played = playDocuments([attachmentsFeature], members);
  await played.open('/a.pdf', bytes);
  // Undefined as long as the state holds no list, which differs from an empty one.
  const names = () => played.app.get(attachments)?.map(({ name }) => name);
  return { ...played, names };
}

function drawPanel(app: Parameters<typeof draw>[0]) {
  const panel = draw(app, <AttachmentsPanel />);
  const rows = () => [...panel.querySelectorAll('tr')];
  // `flushSync` has React draw what the focus has changed before the key arrives, so the key meets
  // handlers that know the row in hand. The rows are looked up anew each time, as a drawing may
  // have replaced them.
  function press(key: string, at = 0) {
    flushSync(() => rows()[at]?.focus());
    flushSync(() => rows()[at]?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })));
  }
  return { panel, rows, press };
}

test('files attached before the list was read join those that the document has, and are saved with them', async () => {
  const { app, files, names, said } = await play(richPdf());
  // Two files of one name in the same go are both kept. The saved PDF needs distinct names for
  // them: further down the second is found as `b (2).txt`.
  await attachFiles(app, [given('b.txt'), given('b.txt', 'autre')]);
  expect(names()).toEqual(['facture.xml', 'b.txt', 'b.txt']);
  expect([said(), app.get(panelState).open]).toEqual([expect.stringContaining('2 fichier(s) joint(s)'), 'attachments']);

  // One namesake is replaced, and the new file goes to the end: `facture.xml` leaves the first
  // place for the third. `b.txt` has two namesakes, so both stay and a third is added.
  await attachFiles(app, [given('facture.xml', 'neuve'), given('b.txt', 'troisième')]);
  // Nobody knows which of the two was meant.
  expect(names()).toEqual(['b.txt', 'b.txt', 'facture.xml', 'b.txt']);
  await save(app, 'save');
  const { qpdf } = pdfReaders(files.get('/a.pdf') as Uint8Array);
  expect([qpdf('--show-attachment=facture.xml'), qpdf('--show-attachment=b (2).txt')]).toEqual(['neuve', 'autre']);

  // Each call of `attachFiles` is one step, however many files it brought, and the save in between
  // adds none. Two steps back leave what the document came with.
  app.doc.undo();
  app.doc.undo();
  expect(names()).toEqual(['facture.xml']);
  // Only the first of the two steps is done again, so `b.txt` in the saved file is the first one
  // given, whose content is its name.
  app.doc.redo();
  await save(app, 'save');
  expect(pdfReaders(files.get('/a.pdf') as Uint8Array).qpdf('--show-attachment=b.txt')).toBe('b.txt');
});

test('the panel opens, names, describes and removes the entry in hand', async () => {
  const opened = vi.fn(async () => {});
  const { app, said, names } = await play(handmade('A', DAMAGED), { openAttachment: opened });
  await loadAttachments(app);
  const { panel, rows, press } = drawPanel(app);
  // The size of the first is that of its two bytes. The second shows 2048 / 1024 = 2 Ko, though
  // its stream can't be decoded.
  expect(rows().map(row => row.textContent)).toEqual(['virus.exe2 o', 'b.txtPlan2 Ko']);

  // Even with `exe` among the user's types, Enter on `virus.exe` is expected to open nothing.
  app.set(attachmentPrefs, { types: ['exe'] });
  press('Enter');
  press('Enter', 1);
  // The message on `b.txt` has to come first: checked at once, `opened` would be uncalled merely
  // because nothing had run yet.
  await vi.waitFor(() => expect(said()).toContain('« b.txt » est illisible'));
  expect(opened).not.toHaveBeenCalled();

  // The field is there as soon as `press` returns, since that draws synchronously. Its value is
  // set directly and taken by Enter.
  async function type(key: string, text: string) {
    press(key);
    const field = panel.querySelector('tr input') as HTMLInputElement;
    field.value = text;
    flushSync(() =>
      field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })),
    );
  }
  // A colon is refused with a message, and the entry keeps its name: the next F2 starts from
  // `virus.exe` again.
  await type('F2', 'a:b.exe');
  await vi.waitFor(() => expect(said()).toContain('ne sont pas permis'));
  // From `.exe` to `.txt` the extension changes, which has to be confirmed. After that the same
  // two bytes open under the new name.
  await type('F2', 'notice.txt');
  await answer('risque de ne plus s’ouvrir', 'Changer l’extension');
  await vi.waitFor(() => expect(names()).toEqual(['notice.txt', 'b.txt']));
  press('Enter');
  await vi.waitFor(() => expect(opened).toHaveBeenCalledWith('notice.txt', latin1Bytes('MZ'), []));

  press('Delete');
  await vi.waitFor(() => expect(names()).toEqual(['b.txt']));
  expect(app.get(panelState).open).toBe('attachments');
});

test('whoever changes and saves a PDF out of the list learns that the document keeps the old one', async () => {
  let opened: DocumentToOpen = [];
  // Keeps the files that would go to another window; the loop below opens them in this one.
  const openElsewhere = async ([files = []]: DocumentToOpen[]) => {
    opened = files;
  };
  const { app, picks, said, reverse, ready } = await play(handmade('A'), { openElsewhere });
  await ready();
  await attachFiles(app, [{ name: 'b.pdf', bytes: handmade('B C') }]);
  await save(app, 'save');
  await openAttached(app, app.get(attachments)?.[0] as Attachment);
  // The attached PDF is opened twice and saved as /b.pdf. The first time it is saved as it came
  // and the message must be missing; the second time it is changed before, and the message must
  // name `a.pdf`.
  for (const isChanged of [false, true]) {
    await openFiles(app, opened, true);
    if (isChanged) reverse();
    picks.push('/b.pdf');
    await save(app, 'save');
    expect(said().includes('Le fichier joint à « a.pdf » n’a pas changé')).toBe(isChanged);
  }
  // By now the document is /b.pdf itself, so another change is saved there with the plain message
  // and no word about the attachment.
  reverse();
  await save(app, 'save');
  expect(said()).toBe('Enregistré : /b.pdf');
});

test('nothing is attached where the author forbids changes', async () => {
  const { app, names, said } = await play(protectedByQpdf(richPdf(), '', ['256', '--modify=none']));
  await attachFiles(app, [given('b.txt')]);
  expect(said()).toContain('n’autorise pas « Pièce jointe »');
  // The list can still be read where it can't be changed: the names are there while the command is
  // disabled.
  await loadAttachments(app);
  expect([names(), app.enabled('attachFile')]).toEqual([['facture.xml'], false]);
});

test.each([
  ['attachments', richPdf(), {}],
  ['nothing', handmade('A'), {}],
  ['attachments, where that was switched off', richPdf(), { opensPanel: false }],
  ['a portfolio', handmade('A', { catalog: '/Collection<<>>' }), { opensPanel: false }],
])('a document with %s is opened with the panel, or without', async (what, bytes, prefs) => {
  // A plain document is opened first, so that the preferences are set before the document under
  // test arrives.
  const { app, open } = await play(handmade('A'));
  app.set(attachmentPrefs, prefs);
  await open('/b.pdf', bytes);
  await loadAttachments(app);
  // Lets what is still queued run, without which a panel that opens late would go unnoticed.
  await new Promise(done => setTimeout(done));
  // Switching `opensPanel` off holds for ordinary attachments but not for a portfolio, which shows
  // the panel even with an empty `/Collection`.
  expect(app.get(panelState).open).toBe(what === 'attachments' || what === 'a portfolio' ? 'attachments' : 'pages');
});

test('the panel of the attachments takes the place of none that the user has opened meanwhile', async () => {
  const { app, open } = await play(handmade('A'));
  // Not awaited yet: the user turns to the search while the document is still being opened.
  const opened = open('/b.pdf', richPdf());
  app.set(panelState, { open: 'search' });
  await opened;
  await loadAttachments(app);
  await new Promise(done => setTimeout(done));
  expect(app.get(panelState).open).toBe('search');
});

test('what leads to an attachment follows its new name, in the same step', async () => {
  // An action that leads into the attached file by its name, and so would lead nowhere once the
  // file has another.
  const aim = '/A<</S/GoToE/T<</R/C/N(facture.xml)>>>>';
  const { app, state, files } = await play(richPdf('A', outline([`/Title(Facture)${aim}`])));
  const [bookmark] = (await loadBookmarks(app)) as [Bookmark];
  const target = { kind: 'attachment', name: 'facture.xml' } as const;
  const newLink: NewLink = { id: 'l', rect: [0, 0, 9, 9], target };
  // Adds the other two ways to point at the file: a link on the first page only, and a copy of the
  // bookmark without `origin`, as if it had been made here rather than read from the file.
  app.doc.updateBoth(({ pages, extras }) => ({
    pages: pages.map((page, index) => (index ? page : { ...page, newLinks: [newLink] })),
    extras: { ...extras, outline: [bookmark, compact({ ...bookmark, id: 'own', origin: undefined })] },
  }));
  const [invoice] = (await loadAttachments(app)) as [Attachment];
  await renameAttached(app, invoice, 'eau.xml');
  await save(app, 'save');
  const { bookmarks, links } = pdfReaders(files.get('/a.pdf') as Uint8Array).carries();
  // Three lines carry the new name: the bookmark of the file, its copy and the link.
  expect([...bookmarks, ...links].filter(line => line.includes('u:eau.xml'))).toHaveLength(3);
  // A single undo gives the link its old target back, so the rename and what follows it are one
  // step.
  app.doc.undo();
  expect(state().pages[0]?.newLinks[0]?.target).toEqual(target);
});
