// node scripts/windows/trialUpdate.mjs HOST: makes two installers and offers the second one as an update. See README.md.
import { spawnSync } from 'node:child_process';
import { copyFileSync, createReadStream, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:https';
import { isIP } from 'node:net';
import { join } from 'node:path';
import { must } from '../package/fetchPackages.mjs';
import { project } from './places.mjs';

const PORT = 8443;
const MAKER = 'Ostrel PDF (essai)';
const [host] = process.argv.slice(2);
if (!host) {
  console.error('Usage: node scripts/windows/trialUpdate.mjs HOST, as the Windows computer reaches this one');
  process.exit(2);
}

const folder = join(project, 'dist/trial');
const inFolder = (/** @type {string} */ name) => join(folder, name);
mkdirSync(folder, { recursive: true });
writeFileSync(inFolder('openssl.cnf'), '[req]\ndistinguished_name = name\n[name]\n');

/** @param {string} file @param {string} name @param {string[]} extensions @param {string[]} issuer */
function issue(file, name, extensions, issuer = ['-CA', 'authority.crt', '-CAkey', 'authority.key']) {
  const request = ['req', '-x509', '-config', 'openssl.cnf', '-newkey', 'rsa:3072', '-nodes', '-days', '30', '-utf8'];
  const output = ['-subj', `/CN=${name}`, '-keyout', `${file}.key`, '-out', `${file}.crt`];
  must('openssl', [...request, ...output, ...issuer, ...extensions.flatMap(each => ['-addext', each])], folder);
}
issue('authority', 'Ostrel PDF (autorité d’essai)', ['basicConstraints=critical,CA:TRUE'], []);
issue('maker', MAKER, ['extendedKeyUsage=codeSigning']);
issue('server', host, ['extendedKeyUsage=serverAuth', `subjectAltName=${isIP(host) ? 'IP' : 'DNS'}:${host}`]);
const signer = ['osslsigncode sign -h sha256', `-certs '${inFolder('maker.crt')}'`, `-key '${inFolder('maker.key')}'`];
const script = `#!/bin/sh\n${signer.join(' ')} -in "$1" -out "$1.signed" && mv "$1.signed" "$1"\n`;
writeFileSync(inFolder('sign'), script, { mode: 0o755 });

const address = `https://${host}:${PORT}`;
const settings = { OSTREL_SIGN: inFolder('sign'), OSTREL_PUBLISHER: MAKER, OSTREL_UPDATE_SERVER: address };
const facts = join(project, 'package.json');
const present = readFileSync(facts, 'utf8');
const { version } = JSON.parse(present);
const next = version.replace(/\d+$/, (/** @type {string} */ last) => String(Number(last) + 1));
const installer = (/** @type {string} */ version) => `Ostrel-PDF-${version}.exe`;
// Ctrl+C ends what is being made, and the version is put back.
const goOn = () => {};
process.on('SIGINT', goOn);
try {
  for (const each of [version, next]) {
    writeFileSync(facts, present.replace(`"version": "${version}"`, `"version": "${each}"`));
    const options = { cwd: project, env: { ...process.env, ...settings }, stdio: /** @type {const} */ ('inherit') };
    if (spawnSync('npm', ['run', 'package'], options).status !== 0) throw new Error('There is no installer to try.');
    copyFileSync(join(project, 'dist/installer', installer(each)), inFolder(installer(each)));
  }
} finally {
  writeFileSync(facts, present);
  process.off('SIGINT', goOn);
}

const identity = { key: readFileSync(inFolder('server.key')), cert: readFileSync(inFolder('server.crt')) };
createServer(identity, ({ url = '' }, response) => {
  console.log(url);
  const latest = { ok: true, latest: next, upToDate: false, url: `${address}/${installer(next)}` };
  if (url.startsWith('/api/')) return response.end(JSON.stringify(latest));
  const file = [installer(version), installer(next), 'authority.crt'].find(name => url === `/${name}`);
  if (file) createReadStream(inFolder(file)).pipe(response);
  else response.writeHead(404).end();
}).listen(PORT, () => console.log(`${address}/authority.crt and ${address}/${installer(version)}: see README.md.`));
