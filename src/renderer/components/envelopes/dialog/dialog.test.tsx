/*
 * Drives the envelope dialog as a user would, by its labels and buttons, and checks what comes
 * out: files on a pretended disk or messages given to a pretended mail program. Each test calls
 * play, which opens a document and fills the disk, then show, which opens the dialog. The path for
 * a save is queued in `picks` before the button is pressed. Finished PDFs are read again with
 * pdfReaders, so that contents, passwords and cover are checked in the file itself and not in the
 * form.
 */
import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Desktop } from '../../../../bridge/contract';
import type { MailExtras, MailResult } from '../../../../bridge/mail';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import { latin1Bytes } from '../../../../core/pdf/strings';
import { encryptPdf } from '../../../../core/protection/encryptDocument';
import { BUILTIN_PROTECTION_PLANS } from '../../../../core/protection/plans/plan';
import type { CertificateInfo, SignatureRequest, SignatureTargets } from '../../../../core/signing/request';
import { openEnvelope } from '../../../state/envelopes/envelopeDialog';
import { envelopeFeature } from './feature';

/**
 * The answer for a PDF without any signature; tests that need a signed one override `signatures`.
 */
const TARGETS: SignatureTargets = { fields: [], certification: null, encrypted: false, signatures: 0 };

/** The dialog is open over a document, and these files lie on the disk. */
async function play(disk: Record<string, string | Uint8Array> = {}, members: Partial<Desktop> = {}) {
  // A message is recorded before its result is given, so cancelled ones are in here too.
  const sent: { name: string; bytes: Uint8Array; extras: MailExtras }[] = [];
  // Read at the moment of mailing, so willAnswer also works after the dialog has been opened.
  let result: MailResult = 'sent';
  // `members` comes last and can replace any of these pretended functions. The file choice and the
  // folder listing both answer with all paths of `disk`, whatever was asked.
  const played = playDocuments([envelopeFeature], {
    pickPaths: async () => Object.keys(disk),
    pickFolder: async () => '/dossier',
    listFolder: async () => Object.keys(disk),
    signatureTargets: async () => TARGETS,
    async mailDocument(name, bytes, extras) {
      sent.push({ name, bytes, extras });
      return { result, name };
    },
    ...members,
  });
  const { app, open, files } = played;
  // The document is open before the disk is filled, so a test may put its own '/Devis.pdf' there
  // without changing what is opened. Text becomes one byte per character.
  await open('/Devis.pdf', handmade('A B'));
  for (const [path, content] of Object.entries(disk))
    files.set(path, typeof content === 'string' ? latin1Bytes(content) : content);
  // Tries again until the element is there, because the dialog draws after its state changes. The
  // selector in the error tells which one was missing when the wait runs out.
  const find = <Found extends Element>(selector: string) =>
    vi.waitFor(() => document.querySelector<Found>(`[role=dialog] ${selector}`) ?? Promise.reject(new Error(selector)));
  const fill = async (label: string, text: string) =>
    type(await find<HTMLInputElement>(`input[aria-label="${label}"]`), text);
  return {
    ...played,
    sent,
    find,
    fill,
    // Holds for all later messages, until it is called again.
    willAnswer: (next: MailResult) => {
      result = next;
    },
    show: (portfolio = false) => openEnvelope(app, portfolio ? { portfolio } : {}),
    // Types the same password twice, so that the confirmation matches.
    async lock(password = 'clé secrète') {
      await fill('Mot de passe d’ouverture', password);
      await fill('Confirmation', password);
    },
    // Looks once without waiting, so that a test can wait for null when the dialog should close.
    dialog: () => document.querySelector('[role=dialog]'),
    text: () => document.querySelector('[role=dialog]')?.textContent ?? '',
  };
}

// Covers duplicate names, an empty file and the joined document in one envelope.
test('an envelope holds the open document as its file, and others of one name', async () => {
  const { show, lock, files, picks, said, dialog } = await play({
    '/a/Annexe.txt': 'un',
    '/b/Annexe.txt': 'deux',
    '/vide.txt': '',
    '/Devis.pdf': handmade('A B'),
  });
  show();
  await answer('Enveloppe sécurisée', 'Ajouter des fichiers…');
  await lock();
  // Queued first: the save asks for its path as soon as the button is pressed.
  picks.push('/Envoi.pdf');
  await answer('3 fichier(s)', 'Enregistrer l’enveloppe…');
  await vi.waitFor(() => expect(dialog()).toBe(null));
  expect(said()).toBe('Enveloppe sécurisée enregistrée : /Envoi.pdf. Communiquez son mot de passe à part.');

  const { qpdf, pages } = pdfReaders(files.get('/Envoi.pdf') as Uint8Array, 'clé secrète');
  // The second Annexe.txt is numbered instead of replacing the first, and the empty file is kept
  // with no content.
  const names = ['Annexe.txt', 'Annexe (2).txt', 'vide.txt'];
  expect(names.map(name => qpdf(`--show-attachment=${name}`))).toEqual(['un', 'deux', '']);
  // An unchanged document goes in byte for byte. The comparison is made in bytes because qpdf
  // returns text here.
  expect(latin1Bytes(qpdf('--show-attachment=Devis.pdf'))).toEqual(files.get('/Devis.pdf'));
  // The first page is the cover, and it names the joined document.
  expect(pages()[0]).toContain('Devis');
});

test('a piece that is open with changes is asked about: what was redacted in it since would leave with it', async () => {
  // The bytes come from the disk, so changes made in another window are not in them. `dirty: true`
  // for the same location is what brings up the question.
  const { show, lock, files, picks, dialog } = await play(
    { '/a.pdf': handmade('A') },
    { openDocuments: async () => [{ title: 'a', location: '/a.pdf', dirty: true }] },
  );
  show();
  await answer('Enveloppe sécurisée', 'Ajouter des fichiers…');
  await lock();
  picks.push('/Envoi.pdf');
  await answer('1 fichier(s)', 'Enregistrer l’enveloppe…');
  // Nothing is written until this is answered.
  await answer('pris dans sa version enregistrée : a', 'Continuer quand même');
  await vi.waitFor(() => expect(dialog()).toBe(null));
  expect(files.has('/Envoi.pdf')).toBe(true);
});

// Guards the moment at which `take` is called: if the files appeared while the work was still
// running, the fields would be inert and a second drop would be refused.
test('whoever sees the files that he has added can add more at once', async () => {
  const { show, text, find } = await play({ '/a.txt': 'un' });
  show();
  const fields = await find('.work-fields');
  // Watches from before the addition, as waiting afterwards would miss a short inert moment. A
  // promise settles once, so the first sight of '1 fichier(s)' counts and later changes don't.
  const isRefusing = new Promise(resolve => {
    const look = () => text().includes('1 fichier(s)') && resolve(fields.hasAttribute('inert'));
    new MutationObserver(look).observe(document.body, { subtree: true, childList: true, characterData: true });
  });
  await answer('Enveloppe sécurisée', 'Ajouter des fichiers…');
  expect(await isRefusing).toBe(false);
});

// Two questions follow each other, one for the signature and one for the redaction. Agreeing to
// the first and cancelling the second must stop the whole save.
test('what the open document would lose is asked, and who cancels has the dialog with all that he typed', async () => {
  const { app, show, lock, state, find, idle, picks, files } = await play();
  // Marks the source as signed without needing a really signed PDF.
  Object.assign(state().sources[0] ?? {}, { signatureCount: 1 });
  // Each page gets one redaction area that is not applied yet.
  app.doc.update(pages => pages.map(page => ({ ...page, redactions: [[0, 100, 300, 200]] })));
  show();
  await lock();
  await answer('Enveloppe sécurisée', 'Enregistrer l’enveloppe…');
  await answer('La pièce jointe n’en aura pas', 'Continuer');
  await answer('ne sera pas dans la pièce jointe', 'Annuler');
  // Lets the cancelled work end, so that the checks see the dialog at rest.
  await idle();
  const password = await find<HTMLInputElement>('input[aria-label="Mot de passe d’ouverture"]');
  // The password is still typed in, and no file has been written.
  expect([password.value, picks.length, files.has('/Envoi.pdf')]).toEqual(['clé secrète', 0, false]);
});

// The second attempt types nothing again, which shows that the form outlived the hidden dialog.
test('a cancelled message brings the dialog back, and nothing of what the envelope hides stands beside it', async () => {
  const { show, lock, sent, willAnswer, dialog, said, find } = await play();
  show();
  await lock();
  willAnswer('cancelled');
  await answer('Enveloppe sécurisée', 'Envoyer par e-mail');
  await vi.waitFor(() => expect(said()).toBe('Envoi par e-mail annulé.'));
  // The confirmation is looked at because it would be the easiest to lose: it serves no purpose in
  // the finished envelope.
  expect((await find<HTMLInputElement>('input[aria-label="Confirmation"]')).value).toBe('clé secrète');
  willAnswer('sent');
  await answer('Enveloppe sécurisée', 'Envoyer par e-mail');
  await vi.waitFor(() => expect(dialog()).toBe(null));
  expect(said()).toContain('Communiquez le mot de passe à part.');
  // Two entries, the cancelled message and the sent one, with the same name and subject. The name
  // of the open document is in neither.
  expect(sent.map(({ name, extras }) => [name, extras.subject])).toEqual(
    Array(2).fill(['Enveloppe sécurisée (enveloppe).pdf', 'Enveloppe sécurisée']),
  );
  // Subject, body and all other extras are searched at once, for the password and for the name of
  // the document.
  expect(JSON.stringify(sent.map(({ extras }) => extras))).not.toMatch(/clé secrète|Devis/);
});

// With restricted rights alone nobody needs a password to open the envelope, so telling the
// recipient about one would mislead him.
test('an envelope of which the rights alone are restricted opens freely, and no text speaks of a password', async () => {
  const { show, fill, sent, dialog, said, text } = await play();
  show();
  // Clicking the plan's button chooses it, which makes the field for the rights password appear.
  await answer('Enveloppe sécurisée', 'Aucune modification');
  await fill('Mot de passe des droits', 'droits');
  expect(text()).not.toMatch(/protégé par mot de passe|Communiquez le mot de passe/);
  await answer('Enveloppe sécurisée', 'Envoyer par e-mail');
  await vi.waitFor(() => expect(dialog()).toBe(null));
  const [{ bytes, extras }] = sent as [(typeof sent)[0]];
  // Opened without a password, which would fail if one were needed.
  const { qpdf, pages } = pdfReaders(bytes);
  expect(qpdf('--show-encryption')).toContain('modify anything: not allowed');
  // The status message, the body of the mail and the text of all pages are joined, so one check
  // covers them.
  expect([said(), extras.body, ...pages()].join()).not.toContain('mot de passe');
});

// Both a.txt lie in different folders, yet the second is numbered: real folders are off at first,
// so the names must differ across the whole portfolio.
test('a portfolio keeps the folders of the disk, and gives a piece its own password', async () => {
  const { show, fill, files, picks, said, dialog, text } = await play({
    '/dossier/Plan.pdf': handmade('P'),
    '/dossier/2024/a.txt': 'un',
    '/dossier/2025/Mars/a.txt': 'deux',
  });
  show(true);
  await answer('Porte-documents PDF', 'Ajouter un dossier…');
  await vi.waitFor(() => expect(text()).toContain('2025 › Mars › a (2).txt'));
  await fill('Mot de passe propre à Plan.pdf', 'propre');
  picks.push('/Lot.pdf');
  await answer('Porte-documents PDF', 'Enregistrer le porte-documents…');
  await vi.waitFor(() => expect(dialog()).toBe(null));
  // The message ends without the advice about a password, as the portfolio has none.
  expect(said()).toBe('Porte-documents enregistré : /Lot.pdf.');
  const { qpdf, everything } = pdfReaders(files.get('/Lot.pdf') as Uint8Array);
  expect(qpdf('--show-attachment=a (2).txt')).toBe('deux');
  const plan = latin1Bytes(qpdf('--show-attachment=Plan.pdf'));
  // The piece refuses to open without its password although the portfolio around it opens freely.
  expect(() => pdfReaders(plan)).toThrow();
  expect(pdfReaders(plan, 'propre').pages()).toEqual(['P']);
  // /Collection is the entry that makes a PDF open as a portfolio.
  expect(everything()).toContain('/Collection');
});

// The lock here limits rights only. That is enough for the piece to count as locked.
test('a piece that its author has locked keeps his lock, and takes no other', async () => {
  const security = { userPassword: '', ownerPassword: 'auteur', permissions: { ...ALL_PERMISSIONS, modifying: false } };
  const locked = await encryptPdf(handmade('A'), security);
  const { show, lock, text, sent, dialog } = await play({ '/Arrêté.pdf': locked, '/Plan.pdf': handmade('P') });
  show();
  await answer('Enveloppe sécurisée', 'Ajouter des fichiers…');
  await vi.waitFor(() => expect(text()).toContain('Il garde sa propre protection.'));
  // Of two PDFs only the unlocked one offers a field, so the list of labels has a single entry.
  const fields = [...document.querySelectorAll('.envelope-pieces input')];
  expect(fields.map(field => field.getAttribute('aria-label'))).toEqual(['Mot de passe propre à Plan.pdf']);
  await lock();
  await answer('Enveloppe sécurisée', 'Envoyer par e-mail');
  await vi.waitFor(() => expect(dialog()).toBe(null));
  const { qpdf } = pdfReaders(sent[0]?.bytes as Uint8Array, 'clé secrète');
  // The locked piece comes out with the same bytes: it was not encrypted a second time.
  expect(latin1Bytes(qpdf('--show-attachment=Arrêté.pdf'))).toEqual(locked);
});

// Encrypting a signed PDF rewrites it and would break its signatures, so the mailing stops with a
// message and nothing is sent.
test('the signatures of a piece are not lost to a password of its own', async () => {
  const signatureTargets = async () => ({ ...TARGETS, signatures: 1 });
  const { show, lock, fill, text, sent } = await play({}, { signatureTargets });
  show();
  await lock();
  await fill('Mot de passe propre à cette pièce', 'propre');
  await answer('Enveloppe sécurisée', 'Envoyer par e-mail');
  await vi.waitFor(() => expect(text()).toContain('impossible (ce document est signé'));
  expect(sent).toEqual([]);
});

test('every PDF is signed before it goes into the envelope, and only the first signature certifies', async () => {
  const plan = { id: 'p', name: 'Maire', source: 'windows', thumbprint: 'ANNE', certify: 2, reason: 'Visa' };
  localStorage.setItem('ostrel.signature.plans', JSON.stringify([plan]));
  // Browsers fire `storage` only in other windows, so the event is sent by hand to make the plans
  // be read again.
  dispatchEvent(new StorageEvent('storage', { key: 'ostrel.signature.plans' }));
  const requests: SignatureRequest[] = [];
  const { show, lock, find, sent, dialog } = await play(
    { '/a.pdf': handmade('S'), '/b.txt': 'b' },
    {
      // A PDF whose first page reads 'S' is reported as signed already. That is how a.pdf and the
      // open document are told apart.
      signatureTargets: async pdf => ({ ...TARGETS, signatures: pdfReaders(pdf).pages()[0] === 'S' ? 1 : 0 }),
      // Records the request and returns recognisable bytes in place of a signed PDF.
      async signPdf(request) {
        requests.push(request);
        return { bytes: latin1Bytes('signé'), timestamp: null, certificate: {} as CertificateInfo };
      },
    },
  );
  show();
  await answer('Enveloppe sécurisée', 'Ajouter des fichiers…');
  await lock();
  const select = await find<HTMLSelectElement>('.labelled:has(option:nth-child(2)) select');
  // Index 0 is the option for not signing, index 1 the plan stored above.
  select.selectedIndex = 1;
  // The event must bubble, because React listens at the root and not on the select.
  select.dispatchEvent(new Event('change', { bubbles: true }));
  await answer('Signature invisible de chaque PDF', 'Envoyer par e-mail');
  await vi.waitFor(() => expect(dialog()).toBe(null));
  // The document has no signature yet, so it is certified with level 2. The other PDF has one, and
  // certification is only possible as the first signature, so `certify` is dropped. The text file
  // makes no request.
  expect(requests.map(({ windowsCertificate, certify, reason }) => [windowsCertificate, certify, reason])).toEqual([
    ['ANNE', 2, 'Visa'],
    ['ANNE', undefined, 'Visa'],
  ]);
  const { qpdf } = pdfReaders(sent[0]?.bytes as Uint8Array, 'clé secrète');
  // The attachments hold what signPdf returned, which proves that signing came before packing;
  // b.txt is unchanged.
  expect(['Devis.pdf', 'a.pdf', 'b.txt'].map(name => qpdf(`--show-attachment=${name}`))).toEqual([
    'signé',
    'signé',
    'b',
  ]);
});

// A failed encryption must end the mailing, not fall back to an envelope that anyone can open.
test('a plan for people gives no envelope at all when it can’t be encrypted for them', async () => {
  const recipient = { name: 'Marie', email: '', issuer: 'AC', validTo: '2030-01-01T00:00:00Z', der: 'MAA=' };
  const certificates = { recipients: [recipient], permissions: ALL_PERMISSIONS };
  // Built on a ready-made plan and given certificates, so that the password fields are replaced by
  // the line about recipients.
  const plan = { ...BUILTIN_PROTECTION_PLANS[0], builtin: undefined, id: 'c', name: 'Pour Marie', certificates };
  localStorage.setItem('ostrel.protection.plans', JSON.stringify([plan]));
  dispatchEvent(new StorageEvent('storage', { key: 'ostrel.protection.plans' }));
  const { show, text, sent } = await play(
    {},
    { encryptForCertificates: () => Promise.reject(new Error('certificat illisible')) },
  );
  show();
  await answer('Enveloppe sécurisée', 'Pour Marie');
  await answer('Chiffrée pour 1 destinataire(s)', 'Envoyer par e-mail');
  // The reason given by the platform is shown in the dialog, which stays open.
  await vi.waitFor(() => expect(text()).toContain('Certificat illisible'));
  expect(sent).toEqual([]);
});
