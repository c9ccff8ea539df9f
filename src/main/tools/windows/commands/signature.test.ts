import { spawnSync } from 'node:child_process';
import { createHash, X509Certificate } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { type Identity, issue } from '../../../../../test/fixtures/authority';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';
import { runWindowsTool } from '../../../../../test/windowsTool';

const CODE_SIGNING = '1.3.6.1.5.5.7.3.3';
/** What certificates of Windows' stores have before their bytes, in the registry. */
const CERTIFICATE = 32;

function run(program: string, ...args: string[]) {
  const { status, stdout, stderr, error } = spawnSync(program, args, { encoding: 'utf8' });
  if (status !== 0) throw error ?? new Error(`${program}: ${stdout}${stderr}`);
}

/** Windows believes in this authority until the test has finished. */
function trust({ certificate: { der } }: Identity) {
  const thumbprint = createHash('sha1').update(der).digest('hex').toUpperCase();
  const key = `HKCU\\Software\\Microsoft\\SystemCertificates\\Root\\Certificates\\${thumbprint}`;
  const content = Buffer.concat([new Uint8Array(Uint32Array.of(CERTIFICATE, 1, der.length).buffer), der]);
  run('reg', 'add', key, '/v', 'Blob', '/t', 'REG_BINARY', '/d', content.toString('hex'));
  onTestFinished(() => run('reg', 'delete', key, '/f'));
}

const pem = ({ certificate }: Identity) => new X509Certificate(certificate.der).toString();

testWith.windows('an installer is trusted when a known authority knows who has signed it, as it is', async () => {
  const folder = temporaryFolder();
  const keep = (name: string, content: string | Uint8Array) => {
    writeFileSync(join(folder, name), content);
    return join(folder, name);
  };
  const program = readFileSync(`${process.env.SystemRoot}\\system32\\winver.exe`);
  const name = Buffer.from('ProductVersion', 'utf16le');
  let version = program.indexOf(name) + name.length;
  while (!program.readUInt16LE(version)) version += 2;
  program.write('9.8.7\0', version, 'utf16le');
  const unsigned = keep('unsigned.exe', program);

  let signings = 0;
  function sign(by: Identity, authority: Identity, from = unsigned, ...options: string[]) {
    const name = `${++signings}`;
    const certificates = keep(`${name}.crt`, pem(by) + pem(authority));
    const key = keep(`${name}.key`, String(by.key.export({ type: 'pkcs8', format: 'pem' })));
    const file = join(folder, `${name}.exe`);
    run('osslsigncode', 'sign', '-certs', certificates, '-key', key, ...options, '-in', from, '-out', file);
    return file;
  }

  const [known, unknown] = [1, 2].map(() => issue('Autorité', { isAuthority: true, isRsa: true })) as [
    Identity,
    Identity,
  ];
  trust(known);
  const signer = (name: string, by = known) => issue(name, { by, isRsa: true, uses: [CODE_SIGNING] });
  const maker = signer('Éditeur');
  const valid = sign(maker, known);
  const changed = readFileSync(valid);
  changed[0x4000] = ~(changed[0x4000] ?? 0);

  const cases: [string, string, object][] = [
    [
      'valid',
      valid,
      { trusted: true, code: '0x00000000', publisher: 'Éditeur', subject: 'CN=Éditeur', version: '9.8.7' },
    ],
    ['without signature', unsigned, { trusted: false, code: '0x800b0100' }],
    ['changed since', keep('changed.exe', changed), { trusted: false, code: '0x80096010' }],
    [
      'of an authority that only has the name of a known one',
      sign(signer('Éditeur', unknown), unknown),
      { trusted: false },
    ],
    [
      'somebody else’s, with the maker’s as a second one',
      sign(maker, known, sign(signer('Editeur'), known), '-nest'),
      { trusted: true, publisher: 'Editeur' },
    ],
  ];
  const answers = await Promise.all(cases.map(([, file]) => runWindowsTool('signature', ['--fichier', file])));
  expect(answers.map(({ data }, at) => [cases[at]?.[0], data])).toEqual(
    cases.map(([name, , answer]) => [name, expect.objectContaining(answer)]),
  );
});
