import { bytesToHex } from '@noble/hashes/utils.js';
import { t } from '../i18n';
import type { Protection } from '../protection/saveProtected';
import { encryptionInfoOf } from './encryption/encryptionInfo';
import { isForPeople } from './encryption/isForPeople';
import { keyInPassword } from './encryption/keyAsPassword';
import { readFile } from './file/readFile';
import { FIRST_WITH_OBJECT_STREAMS } from './version';

/** What we use of the library, whose own types lack most of it. */
interface Qpdf {
  callMain(options: string[]): number;
  FS: {
    init(input: () => null, output: (code: number) => void, error: (code: number) => void): void;
    writeFile(path: string, data: Uint8Array): void;
    readFile(path: string): Uint8Array;
    unlink(path: string): void;
  };
}
type CreateQpdf = (options: { locateFile?(): string; preRun: ((qpdf: Qpdf) => void)[] }) => Promise<Qpdf>;

let libraryAddress: string | undefined;
/** For pages and their workers: where the library's own file is. Node.js finds it by itself. */
export function setLinearizer(address: string) {
  libraryAddress = address;
}

const WITH_WARNINGS = 3;

/**
 * A finished file with its first page at its beginning: readers on the Web show it before they have the rest. It stays
 * protected as it is; then one of its passwords must be given.
 */
export async function linearizePdf(bytes: Uint8Array, password?: string): Promise<Uint8Array> {
  const { context } = await readFile(bytes);
  const encryption = encryptionInfoOf(context);
  // The library knows passwords only.
  if (isForPeople(encryption)) throw failure(t('le document est chiffré pour certaines personnes.'));
  const methods = encryption?.methods;
  // The library would encrypt all of it.
  if (methods && (methods.streams !== methods.strings || methods.streams !== methods.attachments))
    throw failure(t('seules les pièces jointes du document sont protégées.'));

  const key = keyInPassword(password ?? '');
  // For an older cipher the library derives the key from the password, and would lock everybody out.
  if (key && encryption && encryption.revision < 5) throw failure(t('le mot de passe d’ouverture manque.'));

  const createQpdf = (await import('@neslinesli93/qpdf-wasm')).default as unknown as CreateQpdf;
  const complaints: number[] = [];
  // Each run needs a fresh one.
  const address = libraryAddress;
  const { FS, callMain } = await createQpdf({
    ...(address && { locateFile: () => address }),
    preRun: [
      ({ FS }) =>
        FS.init(
          () => null,
          ignore,
          code => complaints.push(code),
        ),
    ],
  });
  // Files for archives and printers may have none.
  const objectStreams = context.header.getVersionString() < FIRST_WITH_OBJECT_STREAMS ? 'disable' : 'generate';
  const options = [
    '--linearize',
    // Archives want it.
    '--newline-before-endstream',
    `--object-streams=${objectStreams}`,
    ...(key
      ? ['--password-is-hex-key', `--password=${bytesToHex(key.key)}`]
      : password
        ? [`--password=${password}`]
        : []),
  ];
  let code: number;
  try {
    FS.writeFile('/input.pdf', bytes);
    code = keepingExitCode(() => callMain([...options, '/input.pdf', '/output.pdf']));
    // Of a large file, there may be no room for another copy.
    FS.unlink('/input.pdf');
    if (code === 0 || code === WITH_WARNINGS) return FS.readFile('/output.pdf');
  } catch (cause) {
    // What it finds wrong with a file, it says. It only breaks off when its memory is full.
    throw failure(t('le document est trop volumineux.'), cause);
  }
  const lines = new TextDecoder().decode(Uint8Array.from(complaints)).trim().split('\n');
  throw failure(lines.at(-1) || `code ${code}`);
}

/** Puts the first page at the head of a file. One that must stay as it is opens just as well, only later. */
export function forWeb(
  bytes: Uint8Array,
  { security, passwords = [] }: Partial<Protection>,
): Promise<{ bytes: Uint8Array; notForWeb?: string }> {
  const password = security?.ownerPassword || security?.userPassword || passwords.find(Boolean);
  return linearizePdf(bytes, password).then(
    bytes => ({ bytes }),
    (error: Error) => ({ bytes, notForWeb: error.message }),
  );
}

const failure = (x: string, cause?: unknown) =>
  new Error(t('Optimisation pour le Web impossible : {x}', { x }), { cause });

function ignore() {}

/** In Node.js the library takes its own for that of the whole process. */
function keepingExitCode<Result>(run: () => Result): Result {
  const { process } = globalThis as { process?: { exitCode?: number | undefined } };
  const before = process?.exitCode;
  try {
    return run();
  } finally {
    if (process) process.exitCode = before;
  }
}
