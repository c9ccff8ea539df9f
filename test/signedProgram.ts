// Programs for Windows that say who has made them, for `npm run windows`.
import { spawnSync } from 'node:child_process';
import { createHash, X509Certificate } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { type Identity, issue } from './fixtures/authority';

const CODE_SIGNING = '1.3.6.1.5.5.7.3.3';
/** What certificates have before their bytes in the registry. */
const CERTIFICATE = 32;

function run(program: string, args: string[], cwd?: string) {
  const { status, stdout, stderr, error } = spawnSync(program, args, { encoding: 'utf8', cwd });
  if (status !== 0) throw error ?? new Error(`${program}: ${stdout}${stderr}`);
}

export const newAuthority = (name: string) => issue(name, { isAuthority: true, isRsa: true });
export const newMaker = (name: string, by: Identity) => issue(name, { by, isRsa: true, uses: [CODE_SIGNING] });

/** Windows believes in this authority until the test has finished. */
export const trust = ({ certificate }: Identity) => keepInWindows('Root', certificate.der);

/** Until the test has finished. In the store "Disallowed" are those whom Windows distrusts. */
export function keepInWindows(store: 'Root' | 'Disallowed', der: Uint8Array) {
  const thumbprint = createHash('sha1').update(der).digest('hex').toUpperCase();
  const key = `HKCU\\Software\\Microsoft\\SystemCertificates\\${store}\\Certificates\\${thumbprint}`;
  const content = Buffer.concat([new Uint8Array(Uint32Array.of(CERTIFICATE, 1, der.length).buffer), der]);
  run('reg', ['add', key, '/v', 'Blob', '/t', 'REG_BINARY', '/d', content.toString('hex')]);
  onTestFinished(() => run('reg', ['delete', key, '/f']));
}

const padded = (bytes: Uint8Array) => Buffer.concat([bytes, Buffer.alloc(-bytes.length & 3)]);
/** A part of a version resource. Each begins at a multiple of four bytes, and texts are in UTF-16. */
function versionPart(name: string, value: string | Uint8Array, ...parts: Buffer[]): Buffer {
  const isText = typeof value === 'string';
  const bytes = isText ? Buffer.from(value && `${value}\0`, 'utf16le') : value;
  const head = padded(Buffer.concat([Buffer.alloc(6), Buffer.from(`${name}\0`, 'utf16le')]));
  const part = Buffer.concat([head, padded(bytes), ...parts]);
  part.writeUInt16LE(part.length, 0);
  part.writeUInt16LE(isText ? bytes.length / 2 : bytes.length, 2);
  part.writeUInt16LE(isText ? 1 : 0, 4);
  return part;
}

/** Writes its arguments into the file "ran" of the folder in which it is started. */
const SOURCE = `
#include <stdio.h>
__asm__(".section .rsrc,\\"dr\\"\\n"
        ".long 0, 0, 0, 0x10000, 16, 0x80000018\\n"
        ".long 0, 0, 0, 0x10000, 1, 0x80000030\\n"
        ".long 0, 0, 0, 0x10000, 1033, 0x48\\n"
        ".rva version\\n"
        ".long ended - version, 0, 0\\n"
        "version: .incbin \\"version.bin\\"\\n"
        "ended: .text\\n");
int main(int count, char **words) {
  FILE *ran = fopen("ran", "wb");
  for (int at = 1; at < count; at++) fprintf(ran, "%s%s", words[at], at + 1 < count ? " " : "\\n");
  return fclose(ran);
}`;

/** Gives its path. */
export function compileProgram(folder: string, version: string) {
  const texts = versionPart('040904B0', '', versionPart('ProductVersion', version));
  const translation = versionPart('Translation', Buffer.from('0904B004', 'hex'));
  const files = [versionPart('StringFileInfo', '', texts), versionPart('VarFileInfo', '', translation)];
  writeFileSync(join(folder, 'version.bin'), versionPart('VS_VERSION_INFO', new Uint8Array(), ...files));
  writeFileSync(join(folder, 'program.c'), SOURCE);
  run('x86_64-w64-mingw32-gcc', ['-s', 'program.c', '-o', 'program.exe'], folder);
  return join(folder, 'program.exe');
}

/** Gives the options by which `osslsigncode` signs for this maker. */
export function writeIdentity(base: string, maker: Identity, authority: Identity) {
  const pem = [maker, authority].map(({ certificate }) => new X509Certificate(certificate.der).toString());
  writeFileSync(`${base}.crt`, pem.join(''));
  writeFileSync(`${base}.key`, maker.key.export({ type: 'pkcs8', format: 'pem' }));
  return ['-certs', `${base}.crt`, '-key', `${base}.key`];
}

let count = 0;
/** A copy that bears the signature of this maker, beside the ones that it has if they are to stay. */
export function sign(program: string, maker: Identity, authority: Identity, keepsOthers = false) {
  const base = program.replace(/\.exe$/, `-${++count}`);
  const options = [...writeIdentity(base, maker, authority), ...(keepsOthers ? ['-nest'] : [])];
  run('osslsigncode', ['sign', ...options, '-in', program, '-out', `${base}.exe`]);
  return `${base}.exe`;
}
