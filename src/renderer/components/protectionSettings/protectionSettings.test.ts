/*
 * Tests the way of protection settings between workstations, by file and by server, against a
 * played window whose core is replaced by small functions. The first half exports and imports
 * files: merging with own entries, the question before an import, full storage and damaged
 * content. The second half runs checkProtectionServer with different signatures, failures and
 * clock times. The tests read the results from the same stored state that the application uses, so
 * what one step leaves there is the starting point of the next.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { playWindow } from '../../../../test/playWindow';
import type { Desktop } from '../../../bridge/contract';
import { DEFAULT_WATERMARK } from '../../../core/decorations/watermark';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { BUILTIN_PROTECTION_PLANS, type ProtectionPlan } from '../../../core/protection/plans/plan';
import type { SettingsCheck } from '../../../core/protectionSettings/format';
import { settingsFile } from '../../../core/protectionSettings/protectionSettings';
import { readLook } from '../../../core/signing/looks';
import { readPlan } from '../../../core/signing/plans';
import { watermarkTemplates } from '../../state/decorations/watermarks';
import { changeProtectionPlans, loadProtectionPlans } from '../../state/protection/protectionPlans';
import { changeServerSettings, loadServerStatus, serverCheckDue } from '../../state/protection/settingsServer';
import { changeDirectory, loadDirectory } from '../../state/signing/directory';
import { changeLooks, loadLooks } from '../../state/signing/signatureLooks';
import {
  changeTimestampSettings,
  loadDefaultContact,
  loadReasons,
  loadTimestampSettings,
  saveDefaultContact,
  saveReasonsText,
} from '../../state/signing/signatureOptions';
import { changePlans, loadPlans } from '../../state/signing/signaturePlans';
import { checkProtectionServer } from './checkServer';
import { exportSettings, importSettings } from './settingsFiles';

const encode = (text: string) => new TextEncoder().encode(text);
/**
 * Without bytes this gives an empty text, so a file that was never written fails in the
 * expectation, not here.
 */
const decode = (bytes?: Uint8Array) => new TextDecoder().decode(bytes);
const signed = (valid: boolean, approved: boolean): SettingsCheck['signature'] => ({
  name: 'Admin',
  email: '',
  fingerprint: '',
  signedAt: null,
  valid,
  approved,
});

/** The core says this of who has signed. */
function play(signature: SettingsCheck['signature'] = null, members: Partial<Desktop> = {}) {
  // The number of new identities, which comes back in the messages as "2 identité(s) nouvelle(s)".
  // It is independent of the single identity in trustList.
  const trustSettings = vi.fn(async () => 2);
  const played = playWindow([], {
    trustList: async () => [{ der: 'AAEC', root: true, name: 'Zoé' } as never],
    // The file is its own JSON text, and the signature comes from the test, so any content can be
    // paired with any signer.
    readSettings: async file => ({ json: decode(file), signature }),
    trustSettings,
    ...members,
  });
  return { ...played, trustSettings };
}

/**
 * readPlan may give null for what it can't accept; the cast relies on an id and a name being
 * enough.
 */
const plan = (id: string, name: string) => readPlan({ id, name }) as NonNullable<ReturnType<typeof readPlan>>;
/**
 * Borrows the other fields from a builtin plan, since merging looks only at id and name.
 */
const lock = (id: string, name: string): ProtectionPlan => ({
  ...(BUILTIN_PROTECTION_PLANS[0] as ProtectionPlan),
  id,
  name,
});
const look = (id: string, name: string) => readLook({ id, name }) as NonNullable<ReturnType<typeof readLook>>;
const server = (id: string, url: string) => ({ id, name: id, url });

// Plays two workstations in turn: the first exports, then the storage is emptied and filled with
// entries that clash with the file, and the second imports.
test('settings arrive on another workstation among its own, without passwords', async () => {
  const { app, files, picks, trustSettings } = play();
  changeDirectory(() => ({ server: 'annuaire.fr', base: 'dc=fr' }));
  changeProtectionPlans(() => [lock('l1', 'Interne'), lock('l2', 'Envoi')]);
  changePlans(() => [plan('a', 'Arrêtés'), plan('b', 'Baux')]);
  changeLooks(() => [look('a', 'Sobre')]);
  saveReasonsText('Visa\nAccord');
  saveDefaultContact('01 02 03');
  // The secret is a word that occurs nowhere else, so its absence from the exported text shows
  // that it was left out.
  const account = { ...server('tsa', 'https://tsa.fr'), username: 'mairie', secret: 'chiffré' };
  changeTimestampSettings(settings => ({ ...settings, servers: [account, server('ancien', 'http://b.fr')] }));
  watermarkTemplates.change(() => [{ name: 'Copie', value: DEFAULT_WATERMARK }]);
  picks.push('/p.json');
  // Export and import must both report this same list.
  const holds =
    'annuaire LDAP annuaire.fr, 2 plans de protection, 2 plans de signature, 1 apparence de signature, 2 motifs de signature, contact des signatures, 1 identité approuvée, 2 serveurs d’horodatage, 1 filigrane enregistré';
  expect(await exportSettings(app)).toBe(`Exporté : ${holds}. Ni mot de passe ni clé privée dans ce fichier.`);
  const text = decode(files.get('/p.json'));
  expect(text).toMatch(/^\{\n "format": "ostrel-pdf\/parametres-protection",\n "version": 1,\n "exportedAt": "2/);
  expect(text).not.toContain('chiffré');

  // From here on it is the other workstation. Its plans clash by id (l1) and by name (Envoi), and
  // its servers by address (tsa.fr) and by id (ancien).
  localStorage.clear();
  changeProtectionPlans(() => [lock('l1', 'Ancien nom'), lock('moi', 'Mien'), lock('l3', 'Envoi')]);
  changePlans(() => [plan('a', 'Anciens arrêtés'), plan('c', 'Courriers')]);
  saveReasonsText('Accord\nRelu');
  changeTimestampSettings(settings => ({
    ...settings,
    servers: [{ ...account, id: 'moi' }, server('ancien', 'http://c.fr')],
  }));
  const file = { name: 'p.json', bytes: files.get('/p.json') as Uint8Array };
  vi.spyOn(app.platform, 'pickFiles').mockResolvedValue([file]);
  // Not awaited yet: the import waits for the answer to its question, which comes on the next
  // line.
  const importing = importSettings(app);
  await answer('Importer ces réglages (fichier non signé) ?\n\n• annuaire LDAP annuaire.fr\n• 2 plans', 'Importer');
  expect(await importing).toBe(`Importé : ${holds} (2 identité(s) nouvelle(s)).`);

  expect(loadDirectory()).toEqual({ server: 'annuaire.fr', base: 'dc=fr' });
  // Merging by name drops the own l3, because a received plan is also called Envoi. Merging by id
  // then drops the own l1 with its old name. What is left of the own plans, moi, stands before the
  // received ones.
  expect(loadProtectionPlans().map(({ id, name }) => `${id} ${name}`)).toEqual(['moi Mien', 'l1 Interne', 'l2 Envoi']);
  // Signature plans are merged by id alone: c stays, and the received a replaces the one with the
  // old name.
  expect(loadPlans().map(({ name }) => name)).toEqual(['Courriers', 'Arrêtés', 'Baux']);
  // Own reasons come first and duplicates fall away: Accord, Relu, then Visa from the file.
  expect([loadLooks().length, loadReasons(), loadDefaultContact()]).toEqual([
    1,
    ['Accord', 'Relu', 'Visa'],
    '01 02 03',
  ]);
  const { servers } = loadTimestampSettings();
  expect(servers.map(({ url, secret }) => [url, secret])).toEqual([
    ['https://tsa.fr', 'chiffré'],
    ['http://c.fr', undefined],
    ['http://b.fr', undefined],
  ]);
  expect(new Set(servers.map(({ id }) => id)).size).toBe(3);
  expect(watermarkTemplates.load()).toHaveLength(1);
  // The core gets the bytes of the file itself, not the parsed settings.
  expect(trustSettings).toHaveBeenCalledWith(file.bytes);
});

test('whoever imports a plan for people reads first who they are', async () => {
  const { app } = play();
  const person = (name: string) => ({ name, email: '', issuer: '', validTo: '', der: 'MIIB' });
  const people = (id: string, ...names: string[]): ProtectionPlan => ({
    ...lock(id, id),
    certificates: { recipients: names.map(person), permissions: ALL_PERMISSIONS },
  });
  // Anna is in two plans but must be named once, and the plan without certificates adds nobody.
  const json = settingsFile({ protectionPlans: [people('a', 'Anna'), people('b', 'Anna', 'Bruno'), lock('c', 'c')] });
  vi.spyOn(app.platform, 'pickFiles').mockResolvedValue([{ name: 'p.json', bytes: encode(json) }]);
  const importing = importSettings(app);
  await answer('• 3 plans de protection\n• plans qui chiffrent pour : Anna, Bruno (noms', 'Annuler');
  // After a refusal the import gives undefined, which shows no message, and nothing has been
  // stored.
  expect([await importing, loadProtectionPlans()]).toEqual([undefined, []]);
});

test('an import that finds no more room keeps what has come, and says how to go on', async () => {
  const { app } = play();
  const json = settingsFile({ protectionPlans: [lock('l1', 'Interne')], signaturePlans: [plan('a', 'Arrêtés')] });
  vi.spyOn(app.platform, 'pickFiles').mockResolvedValue([{ name: 'p.json', bytes: encode(json) }]);
  // Taken before the stub goes in, because the global name means the stub afterwards.
  const storage = localStorage;
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.getItem(key),
    setItem(key: string, value: string) {
      // Only the value with the signature plan finds no room. Protection plans are applied before
      // it, so they are already stored: hence 1 and 0 at the end.
      if (value.includes('Arrêtés')) throw new DOMException('full', 'QuotaExceededError');
      storage.setItem(key, value);
    },
  });
  // Runs even if an expectation fails, so the later tests get the real storage back.
  onTestFinished(() => void vi.unstubAllGlobals());
  const importing = importSettings(app);
  await answer('Importer ces réglages', 'Importer');
  expect(await importing).toMatch(/^Import incomplet\. .* est pleine ou fermée\. .* importez de nouveau ce fichier\.$/);
  expect([loadProtectionPlans().length, loadPlans().length]).toEqual([1, 0]);
});

test('damaged entries of a file stay outside, and a file of another kind altogether', async () => {
  // Approved but not valid: the approval must not outweigh a broken signature.
  const { app } = play(signed(false, true));
  const pick = vi.spyOn(app.platform, 'pickFiles');
  const importing = (file: object | string) => {
    pick.mockResolvedValue([{ name: 'x', bytes: encode(typeof file === 'string' ? file : JSON.stringify(file)) }]);
    return importSettings(app);
  };
  // The signature is judged before the content: the empty object has no format either, yet the
  // message speaks of the signature.
  expect(await importing({})).toMatch(/^Import refusé : signature NON VALABLE .* — Admin\.$/);
  // Unsigned from here on, so that the content itself comes to be judged.
  vi.spyOn(app.platform.signing.settings, 'read').mockImplementation(async file => ({
    json: decode(file),
    signature: null,
  }));
  const format = 'ostrel-pdf/parametres-protection';
  // A file of the wrong kind rejects the promise, unlike a refused signature, which comes back as
  // text.
  await expect(importing('x')).rejects.toThrow('JSON attendu');
  await expect(importing({ format: 'ostrel-pdf/filigranes', version: 1 })).rejects.toThrow('n’est pas un fichier de');
  await expect(importing({ format, version: 2 })).rejects.toThrow('version du fichier');
  // Each entry is broken in its own way: a wrong type, a missing field, a blank text or an address
  // of another scheme. As none is left, the import ends without a question.
  const damaged = {
    ldap: { server: 1 },
    signaturePlans: [null, { id: 'a' }],
    signatureLooks: 'x',
    reasons: [' ', 5],
    contact: {},
    approved: [{ der: 'AA AA' }, { der: 3 }],
    envelopes: [{ id: 1 }],
    timestampServers: [server('a', 'file:///etc/passwd'), { url: 'http://a.fr' }],
    watermarks: { a: 1 },
  };
  expect(await importing({ format, version: 1, ...damaged })).toBe('Ce fichier ne contient aucun réglage.');
});

/**
 * A small file with two traces: the contact shows whether it was applied, and the approved
 * identity makes the core be asked to trust.
 */
const settings = (contact: string) =>
  JSON.stringify({ format: 'ostrel-pdf/parametres-protection', version: 1, contact, approved: [{ der: 'AAEC' }] });

// Some tests replace the clock; without this it would stay replaced in the next one.
beforeEach(() => vi.useRealTimers());

// The last column is the contact expected afterwards. An empty one stands for a refusal, from
// which the expected ok and the number of trust calls are derived.
test.each<[who: string, SettingsCheck['signature'], signedOnly: boolean, says: string, contact: string]>([
  [
    'an approved identity',
    signed(true, true),
    true,
    'Appliqué : contact des signatures, 1 identité approuvée (2 identité(s) nouvelle(s)) ; signé par Admin (identité approuvée).',
    '17',
  ],
  [
    'a stranger',
    signed(true, false),
    true,
    'Refusé : signé par Admin, identité NON approuvée sur ce poste ; seuls les fichiers signés par une identité approuvée sont acceptés.',
    '',
  ],
  ['nobody', null, true, 'Refusé : fichier non signé ; seuls les fichiers signés par', ''],
  ['nobody, where that is enough', null, false, 'Appliqué : contact des signatures, ', '17'],
  ['someone else since', signed(false, true), false, 'Refusé : signature NON VALABLE', ''],
])('a file of the server that is signed by %s', async (_who, signature, signedOnly, says, contact) => {
  const { platform, trustSettings } = play(signature, { fetchSettings: async () => encode(settings('17')) });
  // No address is stored yet, so even a wanted check has nothing to do.
  expect(await checkProtectionServer(platform, true)).toBeUndefined();
  changeServerSettings(() => ({ address: 'http://a.fr/p.json', hours: 1, signedOnly }));
  const status = await checkProtectionServer(platform);
  // Only the beginning is compared, so a row may give part of the message; the second argument
  // shows the whole one on failure.
  expect(status?.message.startsWith(says), status?.message).toBe(true);
  expect([status?.ok, loadDefaultContact(), trustSettings.mock.calls.length]).toEqual([
    !!contact,
    contact,
    contact ? 1 : 0,
  ]);
  expect(loadServerStatus()).toEqual(status);
});

test('settings of the server whose identities can’t be kept are taken again next time', async () => {
  // Trusting is the last step of applying, so the first check fails after the contact has been
  // stored.
  const trustSettings = vi.fn(async () => 1).mockRejectedValueOnce(new Error('disque plein'));
  const { platform } = play(signed(true, true), { fetchSettings: async () => encode(settings('17')), trustSettings });
  changeServerSettings(() => ({ address: 'http://a.fr/p.json', hours: 1, signedOnly: true }));
  expect(await checkProtectionServer(platform)).toMatchObject({ ok: false, message: 'Échec : disque plein.' });
  // One hour in ms, the interval set above, so that the check is due again.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
  // "Appliqué" and not "À jour": the text is the same, but the failed status stored no hash to
  // compare it with.
  expect(await checkProtectionServer(platform)).toMatchObject({
    ok: true,
    message: expect.stringMatching(/^Appliqué/),
  });
});

test('the server is asked once in each interval, also after a failure, and what is unchanged is left alone', async () => {
  const fetchSettings = vi.fn(async () => encode(settings('17')));
  const { platform } = play(signed(true, true), { fetchSettings });
  changeServerSettings(() => ({ address: 'http://a.fr/p.json', hours: 4, signedOnly: true }));
  const later = (hours: number) => vi.setSystemTime(Date.now() + hours * 3_600_000);
  // Only Date is replaced, so timers and promises go on as usual.
  vi.useFakeTimers({ toFake: ['Date'] });

  expect(await checkProtectionServer(platform)).toMatchObject({ ok: true });
  // Differs from the file on purpose: it would be lost if the unchanged file were applied again.
  saveDefaultContact('le mien');
  expect([serverCheckDue(), await checkProtectionServer(platform)]).toEqual([false, undefined]);
  // Exactly the interval of 4 hours is already enough.
  later(4);
  expect(await checkProtectionServer(platform)).toMatchObject({
    unchanged: true,
    message: expect.stringMatching(/^À jour/),
  });
  expect(loadDefaultContact()).toBe('le mien');
  // A wanted check applies even an unchanged file, and so overwrites the own contact.
  expect(await checkProtectionServer(platform, true)).toMatchObject({ message: expect.stringMatching(/^Appliqué/) });
  expect(loadDefaultContact()).toBe('17');

  later(5);
  // The reason already ends in a full stop, which is taken off before the message adds its own, so
  // just one remains.
  fetchSettings.mockRejectedValueOnce(new Error('« p.json » est introuvable.'));
  expect(await checkProtectionServer(platform)).toMatchObject({
    ok: false,
    message: 'Échec : « p.json » est introuvable.',
  });
  // The failed attempt was noted as well, so the server isn't asked again at once.
  expect(serverCheckDue()).toBe(false);
  // The clock was wrong.
  later(-9000);
  // The last check now lies far in the future. It has to count as due, or the server wouldn't be
  // asked until the clock had caught up.
  expect(serverCheckDue()).toBe(true);
});
