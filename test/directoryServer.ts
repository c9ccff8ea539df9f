import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';
import { vi } from 'vitest';
import { issue } from './fixtures/authority';
import { temporaryFolder } from './temporaryFolder';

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

const base64 = (bytes: string | Uint8Array) => Buffer.from(bytes).toString('base64');

const person = ([name, ...certificates]: Person) => `
dn:: ${base64(`cn=${name},ou=Agents,dc=mairie,dc=fr`)}
objectClass: inetOrgPerson
cn:: ${base64(name)}
sn:: ${base64(name)}
mail: ${name.length}@mairie.fr
${certificates.map(der => `userCertificate;binary:: ${base64(der)}\n`).join('')}`;

type Person = readonly [name: string, ...certificates: Uint8Array[]];

export async function freePort(): Promise<number> {
  const listener = createServer().listen(0, '127.0.0.1');
  await once(listener, 'listening');
  const { port } = Object(listener.address());
  listener.close();
  return port;
}

/** The directory of an office, which names three people at a time. */
export async function startDirectory(...people: Person[]) {
  let removeFolder = () => {};
  const cwd = temporaryFolder(remove => {
    removeFolder = remove;
  });
  writeFileSync(join(cwd, 'slapd.conf'), SETTINGS);
  const { certificate, key } = issue('127.0.0.1');
  const pem = `-----BEGIN CERTIFICATE-----\n${base64(certificate.der)}\n-----END CERTIFICATE-----\n`;
  writeFileSync(join(cwd, 'server.pem'), pem + key.export({ type: 'pkcs8', format: 'pem' }));
  const entries = [
    '\ndn: dc=mairie,dc=fr\nobjectClass: domain\ndc: mairie\n',
    '\ndn: ou=Agents,dc=mairie,dc=fr\nobjectClass: organizationalUnit\nou: Agents\n',
    ...people.map(person),
  ];
  writeFileSync(join(cwd, 'people.ldif'), entries.join(''));
  execFileSync('slapadd', ['-f', 'slapd.conf', '-l', 'people.ldif'], { cwd });
  const [port, encryptedPort] = [await freePort(), await freePort()];
  const addresses = `ldap://127.0.0.1:${port} ldaps://127.0.0.1:${encryptedPort}`;
  // It would leave its process without a level of messages.
  const server = spawn('slapd', ['-f', 'slapd.conf', '-h', addresses, '-d', 'none'], { cwd, stdio: 'ignore' });
  await vi.waitFor(async () => {
    const socket = connect(encryptedPort, '127.0.0.1');
    await once(socket, 'connect');
    socket.destroy();
  });
  return {
    port,
    encryptedPort,
    end() {
      server.kill();
      removeFolder();
    },
  };
}
