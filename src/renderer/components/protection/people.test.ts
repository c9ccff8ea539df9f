import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { RecoveryMeta } from '../../../bridge/recovery';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { openPdf } from '../../../core/pdf/openPdf';
import { savePdf } from '../../../core/pdf/savePdf';
import { latin1, latin1Bytes } from '../../../core/pdf/strings';
import { unlockForPeople } from '../../../core/protection/people/unlockForPeople';
import { documentState } from '../../state/document/document';
import { authorRights, savingDenied } from '../../state/document/protection';
import { answerPassword, passwordState } from '../../state/files/passwordPrompt';
import { writeNow } from '../files/saving/autoSave';
import { save } from '../files/saving/save';
import { printBytes } from '../printing/printBytes';
import { recoveryFeature } from '../recovery/feature';

/** Envelopes that say in plain letters whom they are for. */
const open = (name: string) => async (envelopes: Uint8Array[]) => {
  const own = envelopes.find(envelope => latin1(envelope).includes(name));
  if (!own) throw new Error('not among the recipients');
  return own.slice(own.indexOf(0x7c) + 1);
};

const READING = { printing: false, copying: false, modifying: false, annotating: false, fillingForms: false };
const recipient = (name: string) => ({ name, email: '', issuer: '', validTo: '', der: btoa(name) });
const PEOPLE = {
  recipients: [recipient('Marie'), { ...recipient('Paul'), permissions: READING }],
  permissions: ALL_PERMISSIONS,
};

async function pagesFor(name: string, bytes: Uint8Array | undefined) {
  const file = bytes as Uint8Array;
  expect(latin1(file)).not.toMatch(/\([AB]\) ?Tj/);
  const doc = await openPdf(file, await unlockForPeople(file, open(name)));
  return pdfReaders(await savePdf(doc)).pages();
}

function play(copies = new Map<string, { meta: RecoveryMeta; bytes: Uint8Array }>(), canLock = true) {
  const played = playDocuments([recoveryFeature], {
    encryptForCertificates: async envelopes =>
      envelopes.map(({ certificates, content }) =>
        Uint8Array.from([...latin1Bytes(`${certificates.map(latin1).join()}|`), ...content]),
      ),
    isPrimaryTab: async () => true,
    recoveryList: async () => [...copies].map(([key, { meta }]) => ({ ...meta, key, size: 1 })),
    recoveryWrite: async (key, meta, bytes) => void copies.set(key, { meta, bytes }),
    recoveryClear: async key => void copies.delete(key),
    recoveryRead: async key => copies.get(key)?.bytes as Uint8Array,
    recoveryAdopt: async () => true,
    recoveryLock: async secret => (canLock ? btoa(secret) : null),
    recoveryUnlock: async form => atob(form),
  });
  const { app, files } = played;
  return {
    ...played,
    copies,
    async lockAndSave() {
      await played.open('/a.pdf', handmade('A B'));
      app.doc.updateExtras(extras => ({ ...extras, certificates: PEOPLE }));
      await save(app, 'save');
    },
    async openAs(name: string) {
      const opening = played.open('/a.pdf', files.get('/a.pdf') as Uint8Array);
      await vi.waitFor(() => expect(app.get(passwordState).prompt?.byCertificate).toBe(true));
      answerPassword(app, await unlockForPeople(files.get('/a.pdf') as Uint8Array, open(name)));
      await opening;
      await vi.waitFor(() => expect(app.get(documentState).pages).toHaveLength(2));
      await played.idle();
    },
  };
}

test('what is locked for people stays so through saves, extracts and sheets, and its author keeps all rights', async () => {
  const { app, files, reverse, state, said, lockAndSave } = play();
  await lockAndSave();
  expect(said()).toBe('Enregistré et chiffré pour 2 destinataire(s) : /a.pdf');
  reverse();
  await save(app, 'save');
  expect([state().extras.certificates, state().dirty, app.get(authorRights).restricted]).toEqual([
    PEOPLE,
    false,
    false,
  ]);
  expect(await pagesFor('Paul', files.get('/a.pdf'))).toEqual(['B', 'A']);

  const { bytes } = await app.doc.build(state().pages.slice(1));
  expect(await pagesFor('Marie', bytes)).toEqual(['A']);
  const choice = { pages: [1], layout: { kind: 'single' } } as never;
  const sheets = await printBytes(app, choice, { isFile: true }).catch(error => error);
  expect(await pagesFor('Marie', sheets.bytes)).toEqual(['B']);
});

test('each recipient has his own rights, and saves for all', async () => {
  const author = play();
  await author.lockAndSave();
  const bytes = author.files.get('/a.pdf') as Uint8Array;

  const paul = play();
  paul.files.set('/a.pdf', bytes);
  await paul.openAs('Paul');
  const { copying, printing } = paul.app.get(authorRights);
  expect([copying, printing, paul.app.get(savingDenied)]).toEqual([false, false, true]);
  expect(paul.said()).toContain('Votre certificat ouvre ce document en consultation seulement');

  const marie = play();
  marie.files.set('/a.pdf', bytes);
  await marie.openAs('Marie');
  marie.reverse();
  await save(marie.app, 'save');
  expect(marie.said()).toBe('Enregistré et chiffré pour ses destinataires d’origine : /a.pdf');
  expect(await pagesFor('Paul', marie.files.get('/a.pdf'))).toEqual(['B', 'A']);
});

test('a recovery copy is locked too, and opens without a question for an author who is no recipient', async () => {
  const first = play();
  await first.lockAndSave();
  first.reverse();
  expect(await writeNow(first.app)).toBe(true);
  const [copy] = first.copies.values();
  expect(await pagesFor('Paul', copy?.bytes)).toEqual(['B', 'A']);

  const { app, state, idle } = play(new Map(first.copies));
  await answer('2 page(s)', 'Ouvrir');
  await vi.waitFor(() => expect(state().pages).toHaveLength(2));
  await idle();
  expect([state().extras.certificates, state().dirty, app.get(authorRights).restricted]).toEqual([PEOPLE, true, false]);
});

test('where no secret can be kept there is no copy, and the user knows', async () => {
  const { app, reverse, copies, lockAndSave, said } = play(undefined, false);
  await lockAndSave();
  reverse();
  expect([await writeNow(app), copies.size]).toEqual([false, 0]);
  expect(said()).toContain('ne peut pas garder de copie de récupération');
});
