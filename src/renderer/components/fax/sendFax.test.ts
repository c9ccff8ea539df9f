import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { MailExtras } from '../../../bridge/mail';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { openedEncryption, openPdf } from '../../../core/pdf/openPdf';
import { encryptPdf } from '../../../core/protection/encryptDocument';
import { loadPrefs } from '../../state/fax';
import { faxFeature } from './feature';

const OWN = handmade('A B');

async function play(bytes = OWN) {
  const sent: { name: string; bytes: Uint8Array; extras: MailExtras }[] = [];
  const played = playDocuments([faxFeature], {
    async mailDocument(name, bytes, extras) {
      sent.push({ name, bytes, extras });
      return { result: 'unavailable', name };
    },
  });
  await played.open('/Devis.pdf', bytes);
  const field = (name: string) =>
    vi.waitFor(() => {
      const found = document.querySelector<HTMLInputElement>(`[aria-label="${name}"]`);
      return found ?? Promise.reject(new Error(`no field « ${name} »`));
    });
  return {
    ...played,
    sent,
    field,
    async fill() {
      localStorage.setItem('ostrel.fax', '{"template":"{numero}@fax.fr"}');
      played.app.command('sendFax');
      await type(await field('Nom'), 'Mairie');
      await type(await field('Numéro de fax'), '03 20');
      document.querySelector<HTMLElement>('.fax-recipient button')?.click();
    },
    check: (label: string) => {
      const box = [...document.querySelectorAll('label')].find(({ textContent }) => textContent === label);
      box?.click();
    },
  };
}

test('a protected document stays so behind its cover, and the opened one has no page more', async () => {
  const permissions = { ...ALL_PERMISSIONS, copying: false };
  const { fill, sent, said, state } = await play(
    await encryptPdf(OWN, { userPassword: '', ownerPassword: 'o', permissions }),
  );
  await fill();
  await answer('Destinataires', 'Préparer le message');
  await vi.waitFor(() => expect(said()).toContain('envoyez-le à 0320@fax.fr'));
  const [{ bytes, extras }] = sent as [(typeof sent)[0]];
  expect(extras).toEqual({
    to: [{ name: 'Mairie', address: '0320@fax.fr' }],
    subject: 'Devis',
    body: 'Fax : 3 page(s).',
    tiff: false,
  });
  expect(openedEncryption(await openPdf(bytes))?.rights.copying).toBe(false);
  expect(
    pdfReaders(bytes)
      .pages()
      .map(text => text.trim().split(/\s/)[0]),
  ).toEqual(['TÉLÉCOPIE', 'A', 'B']);
  expect([state().pages.length, state().sources.length, state().dirty]).toEqual([2, 1, false]);
});

test('who stands in the fields and was not added gets the fax too', async () => {
  const { fill, field, sent } = await play();
  await fill();
  await type(await field('Nom'), 'Notaire');
  await type(await field('Numéro de fax'), '03 21');
  await answer('Destinataires', 'Préparer le message');
  const to = await vi.waitFor(() => sent[0]?.extras.to ?? Promise.reject(new Error('not sent')));
  expect(to.map(({ name }) => name)).toEqual(['Mairie', 'Notaire']);
});

test('what another tab keeps while the dialog is open stays kept', async () => {
  const { fill, sent } = await play();
  await fill();
  const other = {
    template: '{numero}@fax.fr',
    formats: ['{numero}@fax.de'],
    saved: [{ name: 'Notaire', number: '1' }],
  };
  localStorage.setItem('ostrel.fax', JSON.stringify(other));
  await answer('Destinataires', 'Préparer le message');
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  const { formats, saved } = loadPrefs('');
  expect([formats, saved.map(({ name }) => name)]).toEqual([['{numero}@fax.de'], ['Notaire', 'Mairie']]);
});

test('what the author forbids is refused beside the button; without a cover the file leaves as it is', async () => {
  const permissions = { ...ALL_PERMISSIONS, modifying: false };
  const locked = await encryptPdf(OWN, { userPassword: '', ownerPassword: 'o', permissions });
  const { fill, sent, check } = await play(locked);
  await fill();
  await vi.waitFor(() => expect(document.body.textContent).toContain('retirez la page de garde'));
  check('Page de garde');
  await answer('Destinataires', 'Préparer le message');
  await vi.waitFor(() => expect(sent.map(({ bytes }) => bytes === locked)).toEqual([true]));
});

test('a document that asks for a password can’t be faxed', async () => {
  const { app, said } = await play();
  const security = { userPassword: 'u', ownerPassword: '', permissions: ALL_PERMISSIONS };
  app.doc.updateExtras(extras => ({ ...extras, security }));
  app.command('sendFax');
  expect(said()).toContain('Fax impossible');
});
