import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import { buildEnvelope } from '../../../core/envelopes/buildEnvelope';
import { cleaningUi } from '../../state/cleaning';
import { DEFAULT_DOC_OPTIONS, type DocOptions, saveDocOptions } from '../../state/files/docOptions';
import { pageDialogs } from '../../state/pages/pageDialogs';
import { redactionNote } from '../../state/redaction/redaction';
import { closeTraces } from '../../state/redaction/redactionTraces';
import { keepChanges } from '../document/keepChanges';
import { save } from '../files/saving/save';
import { mailFeature } from '../mail/feature';
import { redactionFeature } from '../redaction/feature';
import { cleaningFeature } from './feature';
import { saveCleaned } from './saveCleaned';

async function play({
  file = { info: '/Author(Anne)' } as Record<string, string>,
  options = {} as Partial<DocOptions>,
} = {}) {
  const sent: string[] = [];
  let isUncleaned: boolean | undefined;
  const played = playDocuments([redactionFeature, mailFeature, cleaningFeature], {
    setUncleaned(now) {
      isUncleaned = !!now;
    },
    async mailDocument(name) {
      sent.push(name);
      return { result: 'sent', name };
    },
  });
  saveDocOptions({ ...DEFAULT_DOC_OPTIONS, ...options });
  const { app, open, files, state } = played;
  await open('/Note.pdf', handmade('Dupont Martin', file));
  const dialogs = () =>
    Array.from(document.querySelectorAll('[role=dialog] h2, .traces-window strong'), title => title.textContent);
  const mark = () =>
    app.doc.update(pages => pages.map((page, at) => (at ? page : { ...page, redactions: [[10, 140, 290, 190]] })));
  return {
    ...played,
    sent,
    dialogs,
    /** Whether the closing of the tab would be followed by a question. */
    asksAtClosing: () => isUncleaned,
    tells: (path: string) => pdfReaders(files.get(path) as Uint8Array).everything(),
    mark,
    async redact() {
      mark();
      await Promise.all([save(app, 'save'), answer('va être supprimé définitivement', 'Remplacer')]);
      expect(state().dirty).toBe(false);
    },
  };
}

test('a redacted document is asked about once after its save, and again before each mail until a clean copy is saved', async () => {
  const { app, redact, dialogs, asksAtClosing, sent, picks, tells, said, idle } = await play();
  await redact();
  await answer('Ce qui se trouvait sous les zones', 'Non merci');
  expect([dialogs(), asksAtClosing()]).toEqual([[], false]);

  app.command('sendMail');
  await answer('pas encore nettoyé', 'Envoyer sans nettoyer');
  await answer('Envoyer par e-mail', 'Annuler');

  app.command('sendMail');
  await answer('pas encore nettoyé', 'Nettoyer le document…');
  picks.push('/Pour la presse.pdf');
  await answer('puis joint à un nouveau message', 'Nettoyer et enregistrer sous…');
  await idle();
  await vi.waitFor(() => expect(sent).toEqual(['Pour la presse.pdf']));
  expect([tells('/Pour la presse.pdf').includes('Anne'), tells('/Note.pdf').includes('Anne')]).toEqual([false, true]);
  expect(said()).toContain('a été remis à votre messagerie');
});

test('once a document was cleaned, its clean copy is what a mail proposes', async () => {
  const { app, reverse, sent, picks, files, said, idle } = await play();
  async function clean(path: string) {
    picks.push(path);
    await answer('Propriétés et métadonnées', 'Nettoyer et enregistrer sous…');
    await idle();
  }
  app.command('sanitize');
  await clean('/Note (nettoyé).pdf');
  app.command('sendMail');
  await answer('La copie nettoyée est « Note (nettoyé).pdf ».', 'Envoyer la copie nettoyée');
  await vi.waitFor(() => expect(sent).toEqual(['Note (nettoyé).pdf']));
  app.command('sendMail');
  await answer('encore tout ce qui a été retiré', 'Envoyer le document ouvert');
  await answer('Envoyer par e-mail', 'Envoyer');
  await vi.waitFor(() => expect(sent).toEqual(['Note (nettoyé).pdf', 'Note.pdf']));

  reverse();
  app.command('sendMail');
  await answer('n’a pas ces changements', 'Nettoyer le document…');
  await clean('/b.pdf');
  await vi.waitFor(() => expect(sent.at(-1)).toBe('b.pdf'));

  files.delete('/b.pdf');
  app.command('sendMail');
  await answer('La copie nettoyée est « b.pdf ».', 'Envoyer la copie nettoyée');
  await vi.waitFor(() => expect(said()).toContain('ne peut plus être lue'));
  app.command('sendMail');
  await answer('Envoyer par e-mail', 'Annuler');
  expect(sent).toHaveLength(3);
});

test('where a redacted word is still read, the list of these places takes the place of the question', async () => {
  const { app, redact, dialogs, asksAtClosing, picks, said, idle } = await play({
    file: {
      info: '/Title(Dossier Dupont)',
      Martin: '/Annots[@link]',
      link: '<</Subtype/Link/Rect[0 0 9 9]/A<</S/URI/URI(https://exemple.fr/Dupont)>>>>',
    },
  });
  await redact();
  await vi.waitFor(() => expect(dialogs()).toEqual(['Mots caviardés encore lisibles']));
  expect(asksAtClosing()).toBe(false);
  await answer('exemple.fr/Dupont', 'Nettoyer le document…');
  picks.push('/b.pdf');
  // It lies over the list, though not after it in the page.
  const button = await vi.waitFor(() => {
    const found = [...document.querySelectorAll('button')].find(({ textContent }) =>
      textContent?.startsWith('Nettoyer et'),
    );
    return found ?? Promise.reject(new Error('no dialog'));
  });
  button.click();
  await idle();
  await vi.waitFor(() =>
    expect(said()).toMatch(/^Nettoyé : 0 script.*, métadonnées effacées — \/b\.pdf — .*nulle part dans « b.pdf »/),
  );
  expect([dialogs(), app.get(redactionNote).redactedUncleaned]).toEqual([[], false]);
});

test('a tab that is saved to be closed leaves the question to the core', async () => {
  const { app, mark, dialogs, asksAtClosing } = await play();
  mark();
  const [goes] = await Promise.all([keepChanges(app, 'save'), answer('va être supprimé définitivement', 'Remplacer')]);
  expect([goes, asksAtClosing(), dialogs()]).toEqual([true, true, []]);
});

test('who wishes it is asked about any document, after a save or before a mail, and Escape sends nothing', async () => {
  const { app, reverse, dialogs } = await play({ options: { proposeClean: 'save' } });
  reverse();
  await save(app, 'save');
  await answer('avant de diffuser ce document', 'Non merci');

  saveDocOptions({ ...DEFAULT_DOC_OPTIONS, proposeClean: 'mail' });
  app.command('sendMail');
  await vi.waitFor(() => expect(dialogs()).toEqual(['Avant d’envoyer le document']));
  document
    .querySelector('[role=dialog]')
    ?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  await vi.waitFor(() => expect(dialogs()).toEqual([]));
  expect([app.get(pageDialogs).open, app.get(cleaningUi).question]).toEqual([null, null]);

  app.command('sendMail');
  await answer('commentaires, calques masqués', 'Nettoyer le document…');
  const ticked = () => Array.from(document.querySelectorAll(':checked'), box => box.closest('label')?.textContent);
  await vi.waitFor(() =>
    expect(ticked().join()).toMatch(
      /^Propriétés.*,Scripts.*,Fichiers joints.*,Tous les commentaires.*,Calques masqués/,
    ),
  );
});

test('the cover of a portfolio that loses its files names none of them', async () => {
  const { app, open, picks, files } = await play();
  const request = {
    title: 'Dossier',
    sender: '',
    message: '',
    files: [{ name: 'Durand.txt', bytes: new Uint8Array(3) }],
  };
  await open('/Lot.pdf', await buildEnvelope(request, null, { kind: 'portfolio' }));
  picks.push('/Lot nettoyé.pdf');
  await saveCleaned(app, { attachments: true });
  const { pages, everything } = pdfReaders(files.get('/Lot nettoyé.pdf') as Uint8Array);
  expect(pages()[0]).toMatch(/^Porte-documents\s+Dossier\s*$/);
  expect(everything()).not.toContain('Durand');
});

test('one question tells that a cleaned copy lacks all that is marked; a mail asks about the words that are left', async () => {
  const { app, mark, picks, sent, tells, dialogs, idle } = await play({
    file: {
      Dupont: '/Annots[@mark]',
      mark: '<</Type/Annot/Subtype/Redact/Rect[10 10 290 100]>>',
      Martintext: '<<>> stream BT /F 20 Tf 20 150 Td (Martin) Tj 0 -100 Td (Annexe Dupont) Tj ET',
      Duponttext: '<<>> stream BT /F 20 Tf 20 150 Td (Dupont) Tj 0 -100 Td (Durand) Tj ET',
    },
  });
  mark();
  app.command('sanitize');
  picks.push('/b.pdf');
  await answer('Propriétés et métadonnées', 'Nettoyer et enregistrer sous…');
  await answer('ne sera pas dans la copie', 'Enregistrer');
  await idle();
  expect([tells('/b.pdf').includes('Durand'), tells('/b.pdf').includes('Martin')]).toEqual([false, true]);

  await vi.waitFor(() => expect(dialogs()).toEqual(['Mots caviardés encore lisibles']));
  closeTraces(app);
  app.command('sendMail');
  await answer('La copie nettoyée est « b.pdf ».', 'Envoyer la copie nettoyée');
  await answer('contient encore des mots caviardés', 'Annuler');
  await idle();
  expect(sent).toEqual([]);
});
