/*
 * Signs a settings file inside the program, serves it from a local server and has the program load
 * it through its options. The first part prepares two identities: Admin, whom this program
 * approves, and Zoé, who is named only within the signed settings. The second part types the
 * address, consents, and checks that the contact, the envelope model and Zoé have arrived.
 */
import { expect, test } from 'vitest';
import { settingsFile } from '../../src/core/protectionSettings/protectionSettings';
import { startServer } from '../localServer';
import { startProgram } from '../program';

test('the settings that an approved administrator has signed come from a server, with whom he trusts', async () => {
  const program = await startProgram();
  const page = program.firstPage();
  const envelope = { id: 'e1', name: 'Marchés', description: '', color: '#123456', fields: ['Lot'] };
  const settings = settingsFile({ envelopes: [envelope], contact: '17' });
  // Not awaited yet: the promise settles once the question answered further down is closed, so
  // waiting for it here would hang the test.
  const signing = page.evaluate(async settings => {
    const { desktop } = window;
    if (!desktop) throw new Error('no core');
    const password = 'secret';
    const person = async (name: string) => {
      const request = { name, organization: '', email: `${name}@mairie.fr`, years: 1, password };
      const p12 = await desktop.createSelfSignedCertificate(request);
      return { p12, der: (await desktop.publicCertificate({ p12, password })).der };
    };
    const [admin, zoe] = [await person('Admin'), await person('Zoé')];
    // btoa takes a string with one character for each byte, hence the detour through fromCharCode.
    const approved = [{ der: btoa(String.fromCharCode(...zoe.der)), root: false }];
    // The approved list is added before signing, so that the signature covers it too.
    const plain = new TextEncoder().encode(JSON.stringify({ ...JSON.parse(settings), approved }));
    const file = await desktop.signSettings(plain, { p12: admin.p12, password });
    await desktop.trustAdd([admin.der], false);
    return new TextDecoder().decode(file);
  }, settings);
  await program.answer('Approuver cette identité', 'Approuver');
  const file = await signing;
  // Whatever path is asked for, the server answers with the same signed file.
  const { address } = await startServer((_, response) => response.end(file));

  await page.getByRole('button', { name: 'Fichier', exact: true }).click();
  await page.getByRole('button', { name: 'Options', exact: true }).click();
  await page.getByRole('tab', { name: 'Signature et protection' }).click();
  await page.getByLabel('Charger les paramètres depuis un serveur (adresse)').fill(address);
  await page.getByText('Vérifier maintenant').click();
  await program.answer('Charger les paramètres de protection de ce poste', 'Autoriser');
  // One identity is new, Zoé, since Admin was approved before the file was loaded.
  await page
    .getByText(
      'Appliqué : contact des signatures, 1 identité approuvée, 1 modèle d’enveloppe (1 identité(s) nouvelle(s)) ; signé par Admin (identité approuvée).',
    )
    .waitFor();
  // The order counts in this comparison: Admin was added first, Zoé came with the settings.
  const trusted = await page.evaluate(() => window.desktop?.trustList());
  expect(trusted?.map(({ name }) => name)).toEqual(['Admin', 'Zoé']);
  expect(await page.getByLabel('Contact écrit dans vos signatures').inputValue()).toBe('17');
});
