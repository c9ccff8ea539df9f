import { beforeAll, expect, test, vi } from 'vitest';
import { freePort, startDirectory } from '../../../../../test/directoryServer';
import { issue } from '../../../../../test/fixtures/authority';
import { testWith } from '../../../../../test/testWith';
import { WINDOWS_TOOL } from '../../../../../test/windowsTool';
import { ldapSearch } from '../../../signing/directory/ldapSearch';
import type { Entry, Search } from '../calls/directory';
import type { Call } from '../command';

const base64 = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64');

let port = 0;
let encryptedPort = 0;
const certificates = ['a', 'b'].map(name => issue(name).certificate.der);

beforeAll(async () => {
  if (process.platform !== 'win32') return;
  const [certificate = new Uint8Array()] = certificates;
  const { end, ...ports } = await startDirectory(
    ['Zoé Lefèvre', ...certificates],
    ['Zoé Sans-Certificat'],
    ...[1, 2, 3, 4].map(count => [`Martin ${count}`, certificate] as const),
  );
  ({ port, encryptedPort } = ports);
  return end;
});

const find = (query: string, { base = '', address = `127.0.0.1:${port}` } = {}) =>
  ldapSearch(address, base, query, WINDOWS_TOOL);

testWith.windows('those who have certificates are found, with all of them', async () => {
  const zoe = {
    name: 'Zoé Lefèvre',
    mail: '11@mairie.fr',
    certificates: certificates.map(der => expect.toSatisfy(found => base64(found) === base64(der))),
  };
  expect(
    await Promise.all([
      find('zoé'),
      find('11@mairie.fr', { base: 'ou=Agents,dc=mairie,dc=fr' }),
      find('Lefèvre', { address: `ldaps://127.0.0.1:${encryptedPort}` }),
      find('Zoé Sans'),
    ]),
  ).toEqual([[zoe], [zoe], [zoe], []]);
});

testWith.windows('what goes wrong is told as it is', async () => {
  const failures = [
    find('Martin'),
    find('Zoé', { base: 'dc=ville,dc=fr' }),
    find('Zoé', { base: 'Agents' }),
    find('Zoé', { address: `127.0.0.1:${await freePort()}` }),
    // Who asks here without encryption gets no answer, nor would the search above.
    find('Zoé', { address: `127.0.0.1:${encryptedPort}` }),
  ];
  const reasons = await Promise.all(failures.map(search => search.then(JSON.stringify, error => error.message)));
  expect(reasons).toEqual([
    expect.stringContaining('Trop de personnes'),
    expect.stringContaining('Base de recherche introuvable'),
    expect.stringContaining('Base de recherche invalide'),
    expect.stringContaining('Annuaire injoignable'),
    expect.stringContaining('Annuaire injoignable'),
  ]);
});

/** An Active Directory as Windows shows it: Wine knows no sessions. */
const active = vi.hoisted(() => ({ takesSession: true, seenByAnyone: [''] }));
vi.mock('../calls/directory', () => ({
  refusal: () => new Error('refused'),
  Directory: class {
    #seen: string[] = [];
    logOn() {
      if (active.takesSession) this.#seen = ['Anne', 'Zoé'];
      return active.takesSession;
    }
    stayUnknown() {
      this.#seen = active.seenByAnyone;
    }
    search({ isDeep, filter }: Search): Entry[] {
      const root: Entry = name => (name === 'supportedSASLMechanisms' ? [Buffer.from('GSS-SPNEGO')] : []);
      const found = this.#seen.filter(cn => !filter.includes('cn=') || filter.includes(`cn=${cn}`));
      return isDeep ? found.map(cn => name => (name === 'cn' ? [Buffer.from(cn)] : [])) : [root];
    }
  },
}));

test.each([
  ['is known', true, ['Zoé'], ['Anne']],
  ['is unknown to a directory that answers anyone', false, ['Anne'], ['Anne']],
  ['is unknown to one that answers anyone, and has nobody of this name', false, ['Zoé'], []],
  ['is refused', false, [], 'refused'],
])('the user’s session %s', async (_, takesSession, seenByAnyone, found) => {
  Object.assign(active, { takesSession, seenByAnyone });
  vi.stubEnv('OSTREL_LDAP_FILTER', '(cn=Anne)');
  const { default: run } = await import('./annuaire');
  const search = async () => run({ option: () => '' } as Partial<Call> as Call);
  const names = await search().then(
    people => (people as { name: string }[]).map(({ name }) => name),
    error => error.message,
  );
  expect(names).toEqual(found);
});
