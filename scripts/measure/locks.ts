// Locks each file in every way, by password and for people, and lets qpdf, poppler and mutool say who opens it, what he
// may do, and what is readable without a key. Files that come locked are saved as they are locked.
//   npm run measure -- locks [--keep FOLDER] [--password NAME.pdf=PASSWORD]… FILE_OR_FOLDER…
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { readEncryption } from '../../src/core/pdf/encryption/encryptionInfo';
import { ALL_PERMISSIONS } from '../../src/core/pdf/encryption/permissions';
import { openPdf } from '../../src/core/pdf/openPdf';
import { lockForPeople } from '../../src/core/protection/people/lockForPeople';
import { unlockForPeople } from '../../src/core/protection/people/unlockForPeople';
import type { Algorithm, DocumentSecurity, Scope } from '../../src/core/protection/security';
import { readPfx } from '../../src/main/signing/keys/readPfx';
import { createSelfSignedCertificate } from '../../src/main/signing/keys/selfSigned';
import { openEnvelope } from '../../src/main/signing/people/openEnvelope';
import { readRecipientCertificate } from '../../src/main/signing/people/recipientCertificate';
import { sealEnvelopes } from '../../src/main/signing/people/sealEnvelopes';
import { qpdf } from '../../test/inventory';
import { openDocument } from '../../test/openDocument';
import { eachAlone } from './eachAlone';
import { pdfFiles } from './files';
import { complaints, complaintsIn, poppler } from './otherReaders';
import { readableIn, secretsOf } from './readableBytes';

const TIME_LIMIT_MS = 600_000;
const [USER, OWNER, WRONG, PFX] = ['ouvrir', 'tout permettre', 'faux', 'secret'];
const PEOPLE = ['marie', 'paul', 'stranger'] as const;
/**
 * `tryLocks` expects qpdf to name exactly the rights to modify that follow from this choice:
 * whoever changes it must change the expected list there.
 */
const permissions = { ...ALL_PERMISSIONS, modifying: false, annotating: false, highResolution: false };

/**
 * With 'people' the lock is made for certificates; without it, for the two passwords.
 */
const LOCKS: readonly [Algorithm, Scope, 'people'?][] = [
  ['AES-256', 'all'],
  ['AES-128', 'all'],
  ['RC4-128', 'all'],
  ['RC4-40', 'all'],
  ['AES-256', 'allButMetadata'],
  ['AES-256', 'attachments'],
  ['AES-256', 'all', 'people'],
  ['AES-128', 'all', 'people'],
];

interface Result {
  name: string;
  /**
   * What stopped the trial. Faults found before that are kept beside it.
   */
  refused?: string;
  /** Unlocked, it has something to read: otherwise nothing is proved. */
  isTelling?: boolean;
  /** By lock: what is wrong with it. */
  faults: Record<string, string[]>;
}

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    keep: { type: 'string', default: '' },
    password: { type: 'string', multiple: true },
    one: { type: 'string' },
  },
});

// With `--one` this is a child that tries one file and answers in JSON on the standard output;
// otherwise it prepares the folder, starts the children and reports.
if (values.one) process.stdout.write(JSON.stringify(await tryLocks(values.one, values.keep, positionals[0] ?? '')));
else {
  const folder = values.keep || mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  mkdirSync(folder, { recursive: true });
  // Made once, before any child starts, since all of them read the same key files from the folder.
  // The stranger gets a key too, but is never among the recipients.
  for (const name of PEOPLE) {
    const own = { name, organization: '', email: '', years: 1, password: PFX };
    writeFileSync(join(folder, `${name}.pfx`), await createSelfSignedCertificate(own));
  }
  const results = await eachAlone<Result>(pdfFiles(positionals), {
    script: import.meta.filename,
    flags: ['--keep', folder],
    passwords: values.password,
    timeLimitMs: TIME_LIMIT_MS,
    failed: (file, error) => ({ name: basename(file), refused: String(error).slice(0, 300), faults: {} }),
  });
  if (!values.keep) rmSync(folder, { recursive: true });
  report(results);
}

async function tryLocks(file: string, folder: string, password: string): Promise<Result> {
  const result: Result = { name: basename(file), faults: {} };
  const at = (lock: string) => join(folder, `${result.name}.${lock}.pdf`);
  const pfx = (name: (typeof PEOPLE)[number]) => readFileSync(join(folder, `${name}.pfx`));
  const original = readFileSync(file);
  try {
    const { build, extras } = await openDocument([original], password);
    // The unlocked build is the measure for all that follows: its text must come out of each
    // password lock again, and its secrets must not be readable.
    const { bytes: plain } = await build(undefined, { security: null });
    writeFileSync(at('plain'), plain);
    const text = poppler('pdftotext', '', at('plain'), '-');
    // What is already complained of without a lock is not blamed on the lock.
    const known = new Set(complaints(at('plain'), ''));
    const secrets = await secretsOf(plain, text);

    result.isTelling = readableIn(plain, secrets.all, 'attachments').length > 0;

    // A file that came locked is saved with another title and no word about security, so its lock
    // has to stay as it was and its own password still has to give the same text.
    if (extras.security) {
      const { bytes } = await build(undefined, { info: { ...extras.info, title: 'Changed' } });
      writeFileSync(at('kept'), bytes);
      result.faults.kept = await sameLock(original, bytes, password);
      if (text !== poppler('pdftotext', password, at('kept'), '-')) result.faults.kept.push('other text');
    }

    for (const [algorithm, scope, people] of LOCKS) {
      // Gives names such as "AES-256 all" or "AES-128 all people". They serve as file names, as
      // keys of the report, and in the comparisons below.
      const lock = [algorithm, scope, people].filter(Boolean).join(' ');
      const faults: string[] = [];
      // Stored before the checks, so that faults survive an error further on. An empty list still
      // says that the lock was tried.
      result.faults[lock] = faults;
      const security: DocumentSecurity = people
        ? await forPeople(algorithm, scope)
        : { userPassword: USER, ownerPassword: OWNER, permissions, algorithm, scope };
      const { bytes } = await build(undefined, { security });
      writeFileSync(at(lock), bytes);
      // What has to be hidden depends on the scope, so both the secrets and the search are chosen
      // by it.
      const found = readableIn(bytes, secrets[scope], scope);
      if (found.length) faults.push(`readable: ${found.slice(0, 5).join(' | ')}`);

      if (people) {
        // Both recipients must get in. If one doesn't, this throws, the file counts as refused and
        // its remaining locks are not tried.
        for (const name of ['marie', 'paul'] as const) await openPdf(bytes, await unlock(bytes, name));
        if (await opens(unlock(bytes, 'stranger'))) faults.push('a stranger opens it');
        // The checks below work with passwords, which such a lock doesn't have.
        continue;
      }
      // As above, a right password that fails ends the trial of the file, while a wrong one that
      // fits is only a fault.
      await openPdf(bytes, OWNER);
      await openPdf(bytes, USER);
      if (await opens(openPdf(bytes, WRONG))) faults.push('opens with a wrong password');
      // The owner's password is tried in poppler with one lock only; the user's with every
      // password lock.
      for (const own of lock === 'AES-256 all' ? [USER, OWNER] : [USER])
        if (poppler('pdftotext', own, at(lock), '-') !== text) faults.push(`other text for « ${own} »`);
      if (scope === 'all' && !mutoolOpens(at(lock), USER)) faults.push('mutool does not open it');
      const { stdout, stderr } = qpdf(`--password=${USER}`, '--check', at(lock));
      // Only the first new complaint is noted.
      const complaint = complaintsIn(stdout + stderr, at(lock)).find(line => !known.has(line));
      if (complaint) faults.push(complaint);
      // Joins the rights in the order in which qpdf prints them, and the whole string is compared,
      // so one too many is a fault as much as one too few. Only lines about modifying are read:
      // the denied fine printing is not checked here.
      const rights = [...stdout.matchAll(/^modify (.*): not allowed$/gm)].map(([, right]) => right).join(', ');
      // The oldest algorithm lets the right to comment decide about forms.
      const denied = `document assembly, ${algorithm === 'RC4-40' ? 'forms, ' : ''}annotations, other, anything`;
      if (rights !== denied) faults.push(`may not modify: ${rights}`);

      // Whether a password fits does not depend on the pages.
      if (lock !== 'AES-256 all') continue;
      if (await opens(openPdf(bytes))) faults.push('opens without a password');
      // `undefined` is taken for a refusal. An empty text would count as opened.
      if (poppler('pdftotext', WRONG, at(lock), '-') !== undefined) faults.push('poppler opens it with any password');
      if (mutoolOpens(at(lock), WRONG)) faults.push('mutool opens it with any password');
    }
  } catch (error) {
    result.refused = (error as Error).stack?.split('\n').slice(0, 4).join(' ') ?? String(error);
  }
  return result;

  async function forPeople(algorithm: Algorithm, scope: Scope) {
    const recipients = await Promise.all(
      (['marie', 'paul'] as const).map(async name => {
        // Only the certificate is taken from the key file, as a sender would have it; the private
        // key is first used in `unlock`.
        const [own] = (await readPfx(pfx(name), PFX)).certificates;
        return readRecipientCertificate(own?.der as Uint8Array);
      }),
    );
    // AES-256 and 'all' are left unsaid, so that the defaults of `lockForPeople` are tried:
    // AES-256 with 'all' adds nothing, AES-128 with 'all' adds only the algorithm. A third
    // algorithm in `LOCKS` would have to be passed on here as well.
    const chosen = { ...(algorithm === 'AES-128' && { algorithm }), ...(scope !== 'all' && { scope }) };
    return lockForPeople({ recipients, permissions, ...chosen }, async envelopes => sealEnvelopes(envelopes));
  }

  function unlock(pdf: Uint8Array, name: (typeof PEOPLE)[number]) {
    return unlockForPeople(pdf, envelopes => openEnvelope(envelopes, pfx(name), PFX));
  }
}

/** The entries that prove both passwords, though only one is known. */
async function sameLock(before: Uint8Array, after: Uint8Array, password: string) {
  // Compares the entries as strings, since two byte arrays with the same content are never equal
  // by `===`. An entry absent from both counts as the same. The names of those that differ are
  // returned, and become the faults.
  const [was, is] = await Promise.all([before, after].map(bytes => readEncryption(bytes)));
  await openPdf(after, password);
  return (['o', 'u', 'oe', 'ue', 'p', 'id0', 'revision', 'scope', 'algorithm'] as const).filter(
    entry => String(was?.[entry]) !== String(is?.[entry]),
  );
}

/**
 * Turns a rejection into `false`, whatever its reason, so that a refusal can be expected without
 * ending the trial.
 */
function opens(opening: Promise<unknown>) {
  return opening.then(
    () => true,
    () => false,
  );
}

/**
 * Judges by what mutool prints: it must count the pages and must not complain about the password.
 */
function mutoolOpens(file: string, password: string) {
  const { stdout, stderr } = spawnSync('mutool', ['info', '-p', password, '-M', file], { encoding: 'utf8' });
  return /Pages: \d/.test(stdout) && !/cannot authenticate/.test(stderr);
}

function report(results: readonly Result[]) {
  for (const { name, refused, faults } of results) {
    if (refused) console.log(`${name}: ${refused}`);
    for (const [lock, found] of Object.entries(faults))
      if (found.length) console.log(`${name}, ${lock}: ${found.join('; ')}`);
  }
  // The locks in the order in which they are first met, 'kept' among them if a file came locked.
  const locks = [...new Set(results.flatMap(({ faults }) => Object.keys(faults)))];
  const rows = locks.map(lock => {
    // Two files tried with a lock, one with two faults and one with none, give 2 files, 1 with
    // faults and 2 faults. A file that was refused before this lock is not counted in its row.
    const tried = results.flatMap(({ faults }) => faults[lock] ?? []);
    const files = results.filter(({ faults }) => faults[lock]);
    return [
      lock,
      {
        files: files.length,
        'with faults': files.filter(({ faults }) => faults[lock]?.length).length,
        faults: tried.length,
      },
    ];
  });
  console.table(Object.fromEntries(rows));
  console.log({
    files: results.length,
    refused: results.filter(({ refused }) => refused).length,
    'with something to read': results.filter(({ isTelling }) => isTelling).length,
  });
}
