import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { issue } from '../../../../../test/fixtures/authority';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';
import { WINDOWS_TOOL } from '../../../../../test/windowsTool';
import { ldapSearch } from '../../../signing/directory/ldapSearch';
import type { Entry, Search } from '../calls/directory';
import type { Call } from '../command';

const base64 = (bytes: string | Uint8Array) => Buffer.from(bytes).toString('base64');

/** From the folder in which the server runs: only its command line has paths of Windows put into those of Linux. */
const SETTINGS = `
include /etc/ldap/schema/core.schema
include /etc/ldap/schema/cosine.schema
include /etc/ldap/schema/inetorgperson.schema
modulepath /usr/lib/ldap
moduleload back_mdb
sizelimit 3
referral ldap://127.0.0.1:1
TLSCertificateFile server.pem
TLSCertificateKeyFile server.pem
database mdb
suffix dc=mairie,dc=fr
directory .
`;

const cwd = temporaryFolder(afterAll);
let server: ChildProcess | undefined;
let port = 0;
let encryptedPort = 0;
const certificates = ['a', 'b'].map(name => issue(name).certificate.der);

const person = (name: string, ...ders: (Uint8Array | undefined)[]) => `
dn:: ${base64(`cn=${name},ou=Agents,dc=mairie,dc=fr`)}
objectClass: inetOrgPerson
cn:: ${base64(name)}
sn:: ${base64(name)}
mail: ${name.length}@mairie.fr
${ders.map(der => `userCertificate;binary:: ${base64(der ?? new Uint8Array())}\n`).join('')}`;

async function freePort() {
  const listener = createServer().listen(0, '127.0.0.1');
  await once(listener, 'listening');
  const { port } = Object(listener.address());
  listener.close();
  return port;
}

beforeAll(async () => {
  if (process.platform !== 'win32') return;
  writeFileSync(join(cwd, 'slapd.conf'), SETTINGS);
  const { certificate, key } = issue('127.0.0.1');
  const pem = `-----BEGIN CERTIFICATE-----\n${base64(certificate.der)}\n-----END CERTIFICATE-----\n`;
  writeFileSync(join(cwd, 'server.pem'), pem + key.export({ type: 'pkcs8', format: 'pem' }));
  const entries = [
    '\ndn: dc=mairie,dc=fr\nobjectClass: domain\ndc: mairie\n',
    '\ndn: ou=Agents,dc=mairie,dc=fr\nobjectClass: organizationalUnit\nou: Agents\n',
    person('Zoé Lefèvre', ...certificates),
    person('Zoé Sans-Certificat'),
    ...[1, 2, 3, 4].map(count => person(`Martin ${count}`, certificates[0])),
  ];
  writeFileSync(join(cwd, 'people.ldif'), entries.join(''));
  execFileSync('slapadd', ['-f', 'slapd.conf', '-l', 'people.ldif'], { cwd });
  port = await freePort();
  encryptedPort = await freePort();
  const addresses = `ldap://127.0.0.1:${port} ldaps://127.0.0.1:${encryptedPort}`;
  // It would leave its process without a level of messages.
  server = spawn('slapd', ['-f', 'slapd.conf', '-h', addresses, '-d', 'none'], { cwd, stdio: 'ignore' });
  await vi.waitFor(async () => {
    const socket = connect(encryptedPort, '127.0.0.1');
    await once(socket, 'connect');
    socket.destroy();
  });
});
afterAll(() => void server?.kill());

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
