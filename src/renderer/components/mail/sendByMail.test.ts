/*
 * Plays whole mail sendings against real PDF bytes, with a fake `mailDocument` in place of the
 * mail program. `play` opens a document and returns helpers that work the dialog, settle the
 * pending message and read what was attached. The tests then check which bytes leave, which
 * questions come first and what the user is told. Steps within a test build on each other, since
 * the window, the `sent` list and the document state carry over from one sending to the next.
 */
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { layersOf } from '../../../../test/layersOf';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { MailResult } from '../../../bridge/mail';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { openedEncryption, openPdf } from '../../../core/pdf/openPdf';
import { encryptPdf } from '../../../core/protection/encryptDocument';
import { appendRevision } from '../../../core/revisions/appendRevision';
import { listRevisions } from '../../../core/revisions/listRevisions';
import { joinBytes } from '../../../shared/joinBytes';
import { pageDialogs } from '../../state/pages/pageDialogs';
import { mailFeature } from './feature';

/**
 * Shared by the tests as one array, so that `===` can tell the file itself from a rebuilt copy of
 * it.
 */
const OWN = handmade('A B C');

/**
 * Each call of the fake `mailDocument` is recorded in `sent` and left pending, as if the user were
 * still writing. The test decides with `end` or `fail` how it goes on.
 */
async function play(bytes = OWN) {
  const sent: [name: string, bytes: Uint8Array][] = [];
  // Does nothing until a message is opened. Each new message replaces both functions, so they
  // settle the latest one.
  let end: (result: MailResult) => void = () => {};
  let fail: (error: Error) => void = () => {};
  const played = playDocuments([mailFeature], {
    mailDocument(name, bytes) {
      sent.push([name, bytes]);
      return new Promise((resolve, reject) => {
        end = result => resolve({ result, name });
        fail = reject;
      });
    },
    logError() {},
  });
  const { app, open } = played;
  await open('/Devis.pdf', bytes);
  return {
    ...played,
    sent,
    /** The user has dealt with the message. */
    end: (result: MailResult) => end(result),
    // Wrapped, not passed on directly: the variable is reassigned when a message opens, and the
    // returned object would otherwise keep the function that does nothing.
    fail: (error: Error) => fail(error),
    // Runs the command, picks the choice whose label contains `pages` and presses the button. The
    // dialog may not be there yet, so a missing label throws, which makes `waitFor` try again.
    send(pages = 'Tout le document') {
      app.command('sendMail');
      return vi.waitFor(async () => {
        const choice = [...document.querySelectorAll('label')].find(label => label.textContent?.includes(pages));
        if (!choice) throw new Error(`no choice of « ${pages} »`);
        choice.click();
        await answer('Envoyer par e-mail', 'Envoyer');
      });
    },
    isClosed: () => vi.waitFor(() => expect(app.get(pageDialogs).open).toBe(null)),
    // Reads the latest attachment; earlier ones stay reachable through `sent`.
    texts: () => pdfReaders(sent.at(-1)?.[1] as Uint8Array).pages(),
  };
}

test('an unchanged document leaves as its file, and the user goes on while he writes', async () => {
  const { app, send, sent, isClosed, said, end, idle } = await play();
  await send();
  await isClosed();
  await idle();
  // `toEqual` compares contents, so the separate `===` is what proves that the opened bytes were
  // passed on without a rebuild.
  expect([sent, sent[0]?.[1] === OWN, said()]).toEqual([
    [['Devis.pdf', OWN]],
    true,
    'Ouverture d’un nouveau message dans votre messagerie…',
  ]);
  // The message is still pending here, yet the window already accepts commands: the dialog's work
  // ended when the attachment was made.
  expect(app.enabled('save')).toBe(true);
  end('sent');
  await vi.waitFor(() => expect(said()).toBe('« Devis.pdf » a été remis à votre messagerie.'));
});

test('what the document once was stays in its file', async () => {
  // The file is the original followed by an appended revision in which the third page reads X
  // instead of C. It therefore still carries its earlier state, which the sent bytes must keep.
  const appended = await appendRevision(OWN, handmade('A B X'), 'Relu');
  const file = joinBytes([OWN, 'update' in appended ? appended.update : OWN]);
  const { send, sent, state, isClosed, texts } = await play(file);
  await send();
  await isClosed();
  expect(texts().map(text => text.trim())).toEqual(['A', 'B', 'X']);
  expect(await listRevisions(sent[0]?.[1] as Uint8Array)).toMatchObject([{ number: 1, isKept: false }]);

  // The fixture has no signature, so the count is set by hand. With it, the sending asks about the
  // earlier versions; after a cancel the dialog is still open and can be answered again.
  Object.assign(state().sources[0] ?? {}, { signatureCount: 1 });
  await send();
  await answer('garde ses versions précédentes', 'Annuler');
  await answer('Envoyer par e-mail', 'Envoyer');
  await answer('garde ses versions précédentes', 'Continuer');
  await isClosed();
  expect([sent.length, sent[1]?.[1] === file]).toEqual([2, true]);
});

test('whoever does not want to lose the signatures stays in the dialog', async () => {
  const { app, state, send, sent, isClosed, texts } = await play();
  Object.assign(state().sources[0] ?? {}, { signatureCount: 1 });
  // Reversed pages with a redaction on each make the document differ from its file, so the
  // attachment has to be rebuilt and cannot keep the signature.
  app.doc.update(pages => pages.toReversed().map(page => ({ ...page, redactions: [[0, 100, 300, 200]] })));
  await send();
  await answer('La pièce jointe n’en aura pas', 'Annuler');
  await answer('Envoyer par e-mail', 'Envoyer');
  await answer('La pièce jointe n’en aura pas', 'Continuer');
  await answer('ne sera pas dans la pièce jointe', 'Continuer');
  await isClosed();
  await vi.waitFor(() => expect(sent.length).toBe(1));
  // The redaction covers the letter on each of the three pages, so none may be left in the text of
  // the attachment.
  expect(texts().join('')).not.toMatch(/[ABC]/);
  // Sending saves nothing: the open document is still dirty and still counts its signature.
  expect([state().dirty, state().sources[0]?.signatureCount]).toEqual([true, 1]);
});

test('nobody sends a hidden layer unawares', async () => {
  // Two layers, of which the file itself switches Owners off. The first question therefore names
  // that one and leaves out Streets.
  const { send, sent, isClosed, state } = await play(
    handmade('A', {
      catalog: '/OCProperties<</OCGs[@owners @streets]/D<</OFF[@owners]>>>>',
      owners: '<</Type/OCG/Name(Owners)>>',
      streets: '<</Type/OCG/Name(Streets)>>',
    }),
  );
  await send();
  await answer('pourra les afficher : « Owners ». Pour', 'Annuler');
  await answer('Envoyer par e-mail', 'Envoyer');
  await answer('Owners', 'Continuer');
  await isClosed();
  expect(sent.length).toBe(1);

  // Hidden by hand, a layer of an unchanged file is not seen by those who get it.
  const config = await state().sources[0]?.contentConfig;
  for (const [id] of config ?? []) config?.setVisibility(id, false);
  await send();
  await answer('« Owners », « Streets »', 'Continuer');
  await vi.waitFor(() => expect(sent.length).toBe(2));
  // What was hidden in the viewer reaches the attachment too, although no page was changed.
  expect((await layersOf(sent[1]?.[1] as Uint8Array)).shown).toEqual([]);
});

test('where the author only lets the form be filled in, the whole document leaves, protected as it was', async () => {
  // Forms may still be filled in, but pages may not be changed or annotated.
  const permissions = { ...ALL_PERMISSIONS, modifying: false, annotating: false };
  const locked = await encryptPdf(OWN, { userPassword: '', ownerPassword: 'o', permissions });
  const { app, send, sent, isClosed } = await play(locked);
  // A single page would be a changed document, so the dialog stays open with a refusal and has to
  // be cancelled before the next attempt.
  await send('Page affichée');
  await vi.waitFor(() => expect(document.body.textContent).toContain('Seul le document entier, tel quel'));
  await answer('Envoyer par e-mail', 'Annuler');

  await send();
  await isClosed();
  // Filled fields are within what the author permits. The second attachment is a new file, and it
  // must still be encrypted.
  app.doc.updateExtras(extras => ({ ...extras, formValues: { nom: 'Anne' } }));
  await send();
  await vi.waitFor(() => expect(sent.length).toBe(2));
  const filled = await openPdf(sent[1]?.[1] as Uint8Array);
  expect([sent[0]?.[1] === locked, !!openedEncryption(filled)]).toEqual([true, true]);

  // Redactions go beyond filling in a form, so now even the choice of the whole document is
  // refused.
  app.doc.update(pages => pages.map(page => ({ ...page, redactions: [[0, 0, 9, 9]] })));
  await isClosed();
  await send();
  await vi.waitFor(() => expect(document.body.textContent).toContain('Seul le document entier, tel quel'));
});

test('some pages have the title under which they leave', async () => {
  const { app, send, sent } = await play();
  // The document's own title differs from its file name. The extract must carry the attachment's
  // name as its title, not "Licenciement".
  app.doc.updateExtras(extras => ({ ...extras, info: { ...extras.info, title: 'Licenciement' } }));
  await send('Page affichée');
  await vi.waitFor(() => expect(sent.map(([name]) => name)).toEqual(['Devis.pdf']));
  expect((await openPdf(sent[0]?.[1] as Uint8Array)).getTitle()).toBe('Devis');
});

test('why no message was opened is told', async () => {
  const { send, fail, said, texts, sent } = await play();
  await send('Page affichée');
  await vi.waitFor(() => expect(sent.length).toBe(1));
  expect(texts()).toEqual([expect.stringContaining('A')]);
  // Rejects the pending message after the dialog's part is done; the reason must still reach the
  // user through the status.
  fail(new Error('Le disque est plein.'));
  await vi.waitFor(() => expect(said()).toBe('Erreur (envoi) : Le disque est plein.'));
});
