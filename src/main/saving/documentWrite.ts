import { dirname, join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { writeFailureText } from '../../core/saving/saveFailure';
import { describeError } from '../../shared/describeError';
import { fileName } from '../../shared/fileName';
import { formatDuration, formatSize } from '../../shared/quantities';
import { inTime } from '../files/inTime';
import { t } from '../i18n';
import { logError } from '../journal/errorLog';
import { note } from '../journal/journal';
import { profileFolder } from '../profile';
import { sizeOf } from './content';
import { systemFiles } from './fileOps';
import { LONGEST_LOOK } from './fileVersion';
import { interruptedRewrites } from './interruptedRewrites';
import { createRegistry } from './registry';
import { type Chunks, type WriteOptions, type WriteReport, writeSafely } from './safeWrite';
import { removeLeftovers } from './temporaryFiles';
import { codeOf, WriteError, type WriteStage } from './writeError';
import { documentQueue } from './writeQueue';

/** Between two looks at whether a disk still answers. */
const LOOK_MS = 1000;
const REGISTRY = 'enregistrements-en-cours';
const BACKUP_DIR = 'enregistrement-copies';

const registry = () => createRegistry(join(profileFolder(), REGISTRY));

/** For a file of the user: what is temporary and what is copied stands in the profile. */
export const documentWriteOptions = (path: string): WriteOptions => ({
  pdf: /\.pdf$/i.test(path),
  registry: registry(),
  backupDir: join(profileFolder(), BACKUP_DIR),
  rewrites: interruptedRewrites(profileFolder()),
});

/**
 * Writes a file of the user, after any other write of the same file, and notes it in the journal. `allow` is asked when
 * its turn has come, and fails to prevent it.
 */
export function writeDocument(
  path: string,
  chunks: Chunks,
  options: WriteOptions = documentWriteOptions(path),
  allow?: () => Promise<void>,
): Promise<WriteReport> {
  const size = sizeOf(chunks);
  const start = performance.now();
  // Noted in its turn too: once the queue is empty the program may end.
  return documentQueue.run(path, async () => {
    await allow?.();
    try {
      const report = await writeSafely(path, chunks, options);
      noteWritten({ path, size, ms: performance.now() - start }, report, options.pdf === true);
      return report;
    } catch (error) {
      noteFailed({ path, size, ms: performance.now() - start }, error);
      throw error;
    }
  });
}

/** What a failed write is called in a message of the core. */
export const writeErrorMessage = (error: unknown, path: string): string =>
  error instanceof WriteError
    ? writeFailureText({ cause: error.reason, path, ...(error.backup && { backup: error.backup }) })
    : describeError(error).message;

/** Removes the temporary files that an abrupt end of the program has left. */
export async function removeInterruptedWrites() {
  const register = registry();
  const listed = register.list();
  if (!listed.length) return;
  const kept = await removeLeftovers(listed);
  const removed = listed.filter(path => !kept.includes(path));
  // A document may be saved by now, and be in the list too.
  register.remove(...removed);
  if (!removed.length) return;
  logError({
    level: 'AVERT',
    source: t('enregistrement'),
    message: t('Fichiers temporaires d’un enregistrement interrompu retirés : {n}.', { n: removed.length }),
    detail: removed.join('\n'),
  });
}

/**
 * For the end of the program, when no window is left that could show anything. Where no disk that is written to answers
 * any more, the program gives up: the next start offers the recovery copies.
 */
export async function finishWrites() {
  if (!documentQueue.active()) return;
  console.error(t('Ostrel PDF se ferme dès que les enregistrements en cours sont terminés.'));
  while (documentQueue.active()) {
    const paths = documentQueue.paths();
    const answers = await Promise.all(paths.map(diskAnswers));
    if (!answers.includes(true)) return noteGivenUp(paths);
    await Promise.race([documentQueue.whenIdle(), delay(LOOK_MS)]);
  }
}

const diskAnswers = (path: string) =>
  inTime(systemFiles.ask(dirname(path)), LONGEST_LOOK).then(
    () => true,
    error => codeOf(error) !== 'ETIMEDOUT',
  );

function noteGivenUp(paths: readonly string[]) {
  const text = writeFailureText({ cause: 'network', path: paths[0] ?? '' });
  const message = t('Enregistrement impossible : {text}', { text });
  logError({ source: t('enregistrement'), message, detail: paths.join('\n') });
}

interface Write {
  path: string;
  size: number;
  ms: number;
}

function noteWritten({ path, size, ms }: Write, { attempts, inPlace }: WriteReport, pdf: boolean) {
  const outcome = ['réussi', attempts > 1 && `(${attempts} essais)`, inPlace && '(réécriture sur place)'];
  const facts = [fileName(path), formatSize(size), formatDuration(ms), outcome.filter(Boolean).join(' ')];
  note('INFO', pdf ? 'enregistrement' : 'export', facts.join(' · '));
  if (attempts <= 1 && !inPlace) return;
  logError({
    level: 'AVERT',
    source: t('enregistrement'),
    message: inPlace
      ? t(
          'Enregistré par réécriture sur place : le fichier ne pouvait pas être remplacé d’un coup (droits du dossier, ou programme qui le garde ouvert). L’original était copié dans le profil pendant l’écriture.',
        )
      : t(
          'Enregistré après {n} essais : le fichier était tenu un instant par un autre programme (antivirus, indexation, synchronisation).',
          { n: attempts },
        ),
    detail: `${path}\n${megabytes(size)} · ${Math.round(ms)} ms`,
  });
}

/** As the journal names them. */
const STAGES: Readonly<Record<WriteStage, string>> = {
  check: 'contrôle avant écriture',
  folder: 'dossier',
  temp: 'création du fichier temporaire',
  write: 'écriture',
  verify: 'relecture',
  replace: 'remplacement du fichier',
  inPlace: 'réécriture sur place',
};

function noteFailed({ path, size, ms }: Write, error: unknown) {
  const known = error instanceof WriteError ? error : null;
  const facts = known && [
    `code ${known.code}`,
    `étape : ${STAGES[known.stage]}`,
    megabytes(size),
    `${Math.round(ms)} ms`,
    ...(known.attempts > 1 ? [`${known.attempts} essais de remplacement`] : []),
  ];
  logError({
    // The user is asked what to do.
    level: known?.found ? 'AVERT' : 'ERREUR',
    source: t('enregistrement'),
    message: t('Enregistrement impossible : {text}', { text: writeErrorMessage(error, path) }),
    detail: [
      path,
      facts ? facts.join(' · ') : describeError(error).detail,
      !known?.backup && 'Le fichier d’origine n’a pas été modifié.',
    ]
      .filter(Boolean)
      .join('\n'),
  });
}

const megabytes = (bytes: number) => `${(bytes / 1024 ** 2).toFixed(1)} Mo`;
