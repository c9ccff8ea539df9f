/*
 * Plays the recipients dialog as a user would, on a handmade document with a fake desktop.
 * Certificate files are short texts that the fake reader turns into recipients, so a test sets
 * name, year and failure by the text alone. Each test starts through play, presses buttons by
 * their French labels, and then checks the page, the document's extras or the kept plans.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Desktop } from '../../../../bridge/contract';
import type { CertificateProtection } from '../../../../core/pdf/encryption/certificateProtection';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import { latin1, latin1Bytes } from '../../../../core/pdf/strings';
import type { ApprovedIdentity } from '../../../../core/signing/report';
import { documentState } from '../../../state/document/document';
import { changeProtectionPlans, loadProtectionPlans } from '../../../state/protection/protectionPlans';
import { recipientsFeature } from './feature';

const title = () => document.querySelector('[role=dialog] h2')?.textContent ?? '';
/**
 * The names in the recipients list, in order; the contacts have a list of their own and aren't
 * counted.
 */
const chosen = () => Array.from(document.querySelectorAll('.recipients strong'), ({ textContent }) => textContent);
const press = (label: string) => answer('', label);

// The plans are kept outside the document, so those of one test would otherwise reach the next.
beforeEach(() => changeProtectionPlans(() => []));

/** Files of certificates say whose they are, and until when: "Marie 2031", or "PEM Marie" for the same one in another form. */
async function play(contacts: string[] = [], certificates?: CertificateProtection) {
  // Each entry is one answer of the file picker, from file name to content. A test must push it
  // before pressing the button that picks.
  const picked: Record<string, string>[] = [];
  const members: Partial<Desktop> = {
    readRecipientCertificate: async file => {
      // "PEM Marie" and "Marie" both give the name Marie and the year 2099, hence the same der.
      // "Marie 2031" gives another der: same person, different certificate.
      const [name = '', year = '2099'] = latin1(file).replace('PEM ', '').split(' ');
      if (name === 'damaged') throw new Error('Certificat illisible');
      return {
        name,
        email: '',
        issuer: 'AC',
        validTo: `${year}-06-01`,
        der: btoa(name + year),
        signsOnly: name === 'Paul',
      };
    },
    // The der holds the contact's text in base64, which the dialog decodes and passes to the
    // reader above. So 'damaged' fails there and becomes a contact with a refusal.
    trustList: async () => contacts.map(name => ({ name, der: btoa(name) }) as ApprovedIdentity),
    // Takes the next prepared answer; when none is left it returns no files, as if the user had
    // cancelled.
    openFiles: async () =>
      Object.entries(picked.shift() ?? {}).map(([name, text]) => ({
        name,
        path: `/${name}`,
        bytes: latin1Bytes(text),
      })),
  };
  const played = playDocuments([recipientsFeature], members);
  await played.open('/a.pdf', handmade('A'));
  // Set before the command runs, so that the dialog opens with these certificates.
  if (certificates) played.app.doc.updateExtras(extras => ({ ...extras, certificates }));
  played.app.command('protectCertificates');
  // The dialog is imported late, so it isn't there right after the command.
  await vi.waitFor(() => expect(title()).toContain('1. Destinataires'));
  return { ...played, picked, certificates: () => played.app.get(documentState).extras.certificates };
}

test('someone counts once, whatever his certificate came from, and a damaged file adds nobody', async () => {
  const { picked } = await play(['Marie', 'damaged']);
  // Two picks: first Marie alone, then Zoé together with a damaged file. Zoé can be read, yet she
  // must not be added either.
  picked.push({ 'marie.pem': 'PEM Marie' }, { 'zoe.cer': 'Zoé', 'x.cer': 'damaged' });
  await press('Ajouter des certificats… (.cer, .crt, .pem)');
  await vi.waitFor(() => expect(chosen()).toEqual(['Marie']));
  await press('Ajouter des certificats… (.cer, .crt, .pem)');
  await vi.waitFor(() => expect(document.body.textContent).toContain('x.cer : Certificat illisible'));

  await press('Contacts approuvés…');
  const contact = (name: string) =>
    vi.waitFor(() => {
      // Looked up again at each try, since the contacts appear only after they have been read.
      const labels = [...document.querySelectorAll('.contacts label')];
      const box = labels.find(({ textContent }) => textContent?.startsWith(name))?.querySelector('input');
      // A rejection makes waitFor try again until the box is there.
      return box ?? Promise.reject(new Error(`no ${name}`));
    });
  // Marie came from a PEM file, but her contact is ticked because the der is the same. The damaged
  // one is listed, but can't be chosen.
  expect([(await contact('Marie')).checked, (await contact('damaged')).disabled]).toEqual([true, true]);
  // Unticking a contact removes the recipient, although he was added from a file.
  (await contact('Marie')).click();
  await vi.waitFor(() => expect(chosen()).toEqual([]));
  const search = document.querySelector('[type=search]') as HTMLInputElement;
  // Lower case and only part of the name: enough to find Marie, whom Enter then adds again.
  await type(search, 'mar');
  search.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  await vi.waitFor(() => expect(chosen()).toEqual(['Marie']));
  // Enter in the search must not move the dialog on to its second step.
  expect(title()).toContain('1.');
});

test('of the certificates of one person, the newest comes first', async () => {
  await play(['Marie 2031', 'Marie 2034', 'Marie 2028', 'Anne']);
  await press('Contacts approuvés…');
  // Each entry ends with the date of validity, so the last four digits are its year.
  const years = () =>
    Array.from(document.querySelectorAll('.contacts li'), ({ textContent }) => textContent?.match(/\d{4}$/)?.[0]);
  // Anne comes first by name, with the default year 2099; the three of Marie follow from newest to
  // oldest.
  await vi.waitFor(() => expect(years()).toEqual(['2099', '2034', '2031', '2028']));
});

test('one is asked about certificates that only sign, once, before anything is locked or kept', async () => {
  const { picked, certificates } = await play();
  // A password plan whose name differs from the one typed below only in case, to show that saving
  // replaces it.
  changeProtectionPlans(() => [
    {
      id: 'own',
      name: 'CONSEIL',
      description: '',
      openPassword: true,
      restrict: false,
      permissions: ALL_PERMISSIONS,
      algorithm: 'AES-128',
    },
  ]);
  // Paul is the one whom the fake reader marks as made for signing only.
  picked.push({ 'paul.cer': 'Paul' });
  await press('Ajouter des certificats… (.cer, .crt, .pem)');
  await press('Suivant');
  await press('Suivant');
  await press('Terminer');
  await answer('Paul', 'Revoir les destinataires');
  // Whoever wants to look at the recipients again is taken back to the first step, and nothing has
  // been applied.
  await vi.waitFor(() => expect(title()).toContain('1.'));
  await press('Suivant');
  await press('Suivant');
  await type(document.querySelector('.plan-fields input') as HTMLInputElement, ' Conseil ');
  await press('Enregistrer le plan');
  // The question is still open here, so the old plan must be untouched.
  expect(loadProtectionPlans()).toMatchObject([{ name: 'CONSEIL' }]);
  await answer('Paul', 'Chiffrer quand même');
  await vi.waitFor(() => expect(document.body.textContent).toContain('Plan « Conseil » remplacé.'));
  // Paul was accepted when the plan was saved, so finishing asks nothing more: the test gives no
  // further answer.
  await press('Terminer');
  await vi.waitFor(() => expect(certificates()).toMatchObject({ recipients: [{ name: 'Paul' }] }));
  // The replaced plan keeps its id and takes the trimmed name. It no longer asks for a password
  // and holds the same certificates as the document.
  expect(loadProtectionPlans()).toEqual([
    expect.objectContaining({ id: 'own', name: 'Conseil', openPassword: false, certificates: certificates() }),
  ]);
});

test('a document that came for people stays as it is until others are chosen', async () => {
  const reopened = { userPassword: 'k', ownerPassword: '', permissions: ALL_PERMISSIONS };
  // The recipients are empty because the original ones aren't known; reopened is what tells this
  // from a document without recipients.
  const came = { recipients: [], permissions: ALL_PERMISSIONS, reopened };
  const { app, picked, certificates } = await play([], came);
  for (const label of ['Suivant', 'Suivant', 'Terminer']) await press(label);
  // toBe asks for the same object, not an equal one: going through the steps without a choice must
  // change nothing.
  expect(certificates()).toBe(came);

  app.command('protectCertificates');
  picked.push({ 'marie.cer': 'Marie' });
  await press('Ajouter des certificats… (.cer, .crt, .pem)');
  await vi.waitFor(() => expect(document.body.textContent).toContain('remplaceront ceux d’origine'));
  for (const label of ['Suivant', 'Suivant', 'Terminer']) await press(label);
  // Once somebody is chosen, reopened is gone: toEqual would fail on it, as it would on an
  // algorithm or a scope that had a value.
  expect(certificates()).toEqual({
    recipients: [expect.objectContaining({ name: 'Marie' })],
    permissions: ALL_PERMISSIONS,
  });
});
