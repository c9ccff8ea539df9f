/*
 * Runs the settings for signing against the page's own localStorage and compares what is read
 * back. Some tests write there directly, as an earlier profile or another tab would, and then go
 * through the load and keep functions. Passwords are in no storage, so clearing it between tests
 * doesn't remove them: the test that keeps some also forgets them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { readLook, type SignatureLook } from '../../../core/signing/looks';
import { readPlan, type SignaturePlan } from '../../../core/signing/plans';
import { forgetIdentity, keepPassword, loadIdentities, recallPassword, rememberIdentity } from './identityFiles';
import { changeLooks, keepLooks, loadLooks } from './signatureLooks';
import {
  changeTimestampSettings,
  defaultServer,
  keepTimestampChoice,
  loadReasons,
  loadTimestampSettings,
  savePasswordKeep,
  saveReasonsText,
  timestampRequest,
} from './signatureOptions';
import { keepPlan, loadPlans } from './signaturePlans';

afterEach(() => {
  // This comes before the clearing: a stubbed storage has a `clear` that does nothing, and the
  // real entries would reach the next test.
  vi.unstubAllGlobals();
  localStorage.clear();
});

const SERVERS = 'ostrel.horodatage.serveurs';
const FORMER = 'quorvin-pdf.horodatage';
const own = { id: 'tsa-1', name: 'Préfecture', url: 'https://horodatage.test/tsa' };

// The former address counts only without a stored list of servers. Trimmed, Certum's matches a
// built-in one and adds none, while an unknown one is appended as `ancien`. Entries without an
// address are dropped, so the default `x` is lost and the first server left takes its place.
test.each<[string, stored: object | null, former: object | null, ids: string, chosen: string, enabled: boolean]>([
  ['a new profile', null, null, 'digicert sectigo globalsign certum', 'digicert', true],
  ['one known address', null, { url: ' http://time.certum.pl ' }, 'digicert sectigo globalsign certum', 'certum', true],
  [
    'an own address',
    null,
    { url: own.url, enabled: false },
    'digicert sectigo globalsign certum ancien',
    'ancien',
    false,
  ],
  ['its own servers', { servers: [own], enabled: false }, { url: 'http://a.test' }, 'tsa-1', 'tsa-1', false],
  ['a lost default', { servers: [own, null, { id: 'x' }], defaultId: 'x' }, null, 'tsa-1', 'tsa-1', true],
  ['no address left', { servers: [{ id: 'x' }] }, null, 'digicert sectigo globalsign certum', 'digicert', true],
])('time servers of %s', (_, stored, former, ids, chosen, enabled) => {
  if (stored) localStorage.setItem(SERVERS, JSON.stringify(stored));
  if (former) localStorage.setItem(FORMER, JSON.stringify(former));
  const settings = loadTimestampSettings();
  expect(settings.servers.map(({ id }) => id).join(' ')).toBe(ids);
  expect([defaultServer(settings)?.id, settings.enabled]).toEqual([chosen, enabled]);
});

test('signing does not undo what another tab has changed of the time servers', () => {
  changeTimestampSettings(settings => ({ ...settings, servers: [own], defaultId: own.id }));
  // The list no longer has `digicert`, so only `enabled` is taken over and the default stays
  // `tsa-1`.
  keepTimestampChoice(false, 'digicert');
  expect(loadTimestampSettings()).toEqual({ servers: [own], defaultId: own.id, enabled: false });
});

// A blank address gives no fields at all, and a secret is sent only along with a user name.
test.each([
  [{ ...own, url: ' ' }, {}],
  [
    { ...own, username: 'mairie' },
    { tsaUrl: own.url, tsaUser: 'mairie' },
  ],
  [
    { ...own, username: 'mairie', secret: 'x' },
    { tsaUrl: own.url, tsaUser: 'mairie', tsaSecret: 'x' },
  ],
  [{ ...own, secret: 'x' }, { tsaUrl: own.url }],
])('the server %j is asked with %j', (server, fields) => {
  expect(timestampRequest(server)).toEqual(fields);
});

test('the proposed reasons do not come back once they are removed', () => {
  expect(loadReasons()).toHaveLength(5);
  // Three lines, of which two are blank: one reason is left.
  saveReasonsText(' Visa \n\n');
  expect(loadReasons()).toEqual(['Visa']);
  saveReasonsText('');
  expect(loadReasons()).toEqual([]);
});

test('a password is remembered for its minutes, in whatever capitals the file is named, and never stored', () => {
  const file = { location: 'C:\\Clés\\Maire.pfx', name: 'Anne Maire' };
  rememberIdentity(file);
  rememberIdentity({ ...file, location: 'c:\\clés\\maire.PFX' });
  expect(loadIdentities()).toHaveLength(1);

  savePasswordKeep('15');
  // Kept at 0 for 15 minutes, it lasts until 900 000 inclusive. One millisecond later it is
  // deleted, so that asking for time 0 again finds nothing.
  keepPassword(file.location, 'sésame', '15', 0);
  expect(recallPassword('C:\\CLÉS\\maire.pfx', 15 * 60_000)).toBe('sésame');
  expect(recallPassword(file.location, 15 * 60_000 + 1)).toBeUndefined();
  expect(recallPassword(file.location, 0)).toBeUndefined();

  keepPassword(file.location, 'sésame', 'session');
  // The setting is read again at each recall. The password is deleted then, and going back to
  // `session` doesn't revive it.
  savePasswordKeep('never');
  expect(recallPassword(file.location)).toBeUndefined();
  savePasswordKeep('session');
  expect(recallPassword(file.location)).toBeUndefined();

  keepPassword(file.location, 'sésame', 'session');
  expect(JSON.stringify({ ...localStorage })).not.toContain('sésame');
  forgetIdentity(file.location);
  expect(loadIdentities()).toEqual([]);
  expect(recallPassword(file.location)).toBeUndefined();
});

const plan = (name: string) => readPlan({ id: name, name }) as SignaturePlan;

test('a plan joins those of other tabs, and one that can’t be kept is not shown as kept', () => {
  keepPlan(plan('Maire'));
  // Written past `keepPlan`, as another tab would, with an entry that is no plan and must be
  // dropped.
  localStorage.setItem('ostrel.signature.plans', JSON.stringify([...loadPlans(), null, plan('Visa')]));
  keepPlan(plan('Élu'));
  expect(loadPlans().map(({ name }) => name)).toEqual(['Élu', 'Maire', 'Visa']);

  // Without `setItem` each write fails, while reading still works. `getItem` is bound because it
  // must be called on the real storage.
  const stored = { getItem: localStorage.getItem.bind(localStorage), clear() {} };
  vi.stubGlobal('localStorage', stored);
  expect(() => keepPlan(plan('Adjoint'))).toThrow('n’a pas pu être gardé');
  expect(loadPlans()).toHaveLength(3);
});

test('who closes the editor of looks keeps the one that another tab has made meanwhile', () => {
  const look = (name: string) => readLook({ id: name, name }) as SignatureLook;
  const seen = [look('Maire'), look('Visa')];
  changeLooks(() => [...seen, look('Élu')]);
  // `Maire` was seen and is not among the edited ones, so it goes. `Élu` is in neither list, so it
  // stays, after the edited ones.
  keepLooks(seen, [look('Visa'), look('Sceau')]);
  expect(loadLooks().map(({ name }) => name)).toEqual(['Visa', 'Sceau', 'Élu']);
});
