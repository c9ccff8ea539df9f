import { basename, dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { FileVersion } from '../../core/saving/fileVersion';
import { causeOfCode, type SaveCause } from '../../core/saving/saveFailure';
import { hasPdfHeader, sizeOf, verify, writeAll } from './content';
import { type FileOps, type FileState, systemFiles, type WritableFile } from './fileOps';
import { checkState, checksumOf, checkVersion, versionOf } from './fileVersion';
import { type Rewrite, writeInPlace } from './inPlace';
import type { InterruptedRewrites } from './interruptedRewrites';
import { discard, tempName } from './temporaryFiles';
import { codeOf, WriteError, type WriteStage, writeError } from './writeError';

/** The content of a file, in order. Documents of several gigabytes come in many pieces and are never joined. */
export type Chunks = readonly Uint8Array[];

export interface WriteReport {
  /** The rename that succeeded, from 1; after a rewrite in place, those tried before it. */
  attempts: number;
  /** The file could not be replaced and was rewritten where it lies. */
  inPlace: boolean;
  /** A file of that name existed. */
  replaced: boolean;
  /** Bytes written. */
  bytes: number;
  /** The file as it now is. */
  version: FileVersion;
}

/** Names the temporary files that exist, so that the next start can remove what an abrupt end has left. */
export interface TemporaryFiles {
  add(path: string): void;
  remove(path: string): void;
}

export interface WriteOptions {
  /** Refuses content that is no PDF. */
  pdf?: boolean;
  /** Replaces the file in this state alone. */
  expected?: FileVersion | undefined;
  registry?: TemporaryFiles;
  /** Where the former file is copied before it is rewritten in place. Without it there is no such rewrite. */
  backupDir?: string;
  /** Remembers the rewrites in place that are under way. */
  rewrites?: InterruptedRewrites | undefined;
  ops?: FileOps;
  sleep?: (ms: number) => Promise<void>;
}

/** Waits between the renames, in ms: an antivirus or the indexer takes up to 6 s to release a file just written. */
const RETRY_DELAYS = [100, 200, 300, 500, 700, 1000, 1400, 1800];
/** What Windows answers while another program holds a file for a moment. */
export const TRANSIENT_CODES = new Set(['EBUSY', 'EPERM', 'EACCES']);
/** In UTF-16 code units, as Windows counts. */
const MAX_NAME = 255;

/**
 * Writes a file so that at any moment the old one or the new one is there, whole: the content goes into a temporary file
 * beside it, which then takes its place. Every failure is a `WriteError`.
 */
export async function writeSafely(path: string, chunks: Chunks, options: WriteOptions = {}): Promise<WriteReport> {
  const { pdf, expected, registry, backupDir, rewrites, ops = systemFiles, sleep = setTimeout } = options;

  if (pdf && !hasPdfHeader(chunks)) throw refused('invalid', 'EBADPDF');
  if (basename(path).length > MAX_NAME) throw refused('nameTooLong', 'ENAMETOOLONG');
  // Otherwise the new file would take the place of a link, and not of the file behind it.
  const target = await ops.follow(path);
  const { former, device } = await examine(ops, target);
  let known = expected;
  const check = async () => {
    if (known) await checkVersion(target, known, ops);
  };
  try {
    if (known) known = await checkState(target, former, known, ops);
  } catch (error) {
    throw writeError(error, target, { stage: 'check' });
  }

  const temporary = join(dirname(target), tempName());
  let file: WritableFile;
  try {
    // Named before it exists, or an abrupt end between the two would leave it for ever.
    registry?.add(temporary);
    file = await ops.create(temporary, former);
  } catch (error) {
    await discard(temporary, { ops, sleep, registry });
    if (former && backupDir && ['EPERM', 'EACCES'].includes(codeOf(error))) {
      return writeInPlace(target, chunks, { ops, sleep, former, device, check, backupDir, rewrites, attempts: 0 });
    }
    throw writeError(error, target, { stage: 'temp' });
  }

  let stage: WriteStage = 'write';
  let written: FileState;
  // While the disk is at work.
  const summing = checksumOf(chunks);
  try {
    await writeNew(file, chunks);
    stage = 'verify';
    written = await verify(ops, temporary, chunks);
  } catch (error) {
    await discard(temporary, { ops, sleep, registry });
    throw writeError(error, target, { stage });
  }

  const { attempts, error } = await replace(target, temporary, { ops, sleep, check });
  if (!error) {
    registry?.remove(temporary);
    rewrites?.written(target);
    const version = versionOf(await asReplaced(ops, target, written), device, await summing);
    return { attempts, inPlace: false, replaced: former !== undefined, bytes: sizeOf(chunks), version };
  }
  await discard(temporary, { ops, sleep, registry });
  if (!former || !TRANSIENT_CODES.has(codeOf(error))) throw writeError(error, target, { stage: 'replace', attempts });

  const obstacle = await diagnose(ops, target);
  if (!obstacle && backupDir) {
    return writeInPlace(target, chunks, { ops, sleep, former, device, check, backupDir, rewrites, attempts });
  }
  throw writeError(error, target, { reason: obstacle ?? 'locked', stage: 'replace', attempts });
}

const refused = (reason: SaveCause, code: string, stage: WriteStage = 'check') =>
  new WriteError({ reason, code, stage, attempts: 0 });

/** Its new name has changed one of its dates; any other difference is somebody else's. */
async function asReplaced(ops: FileOps, target: string, written: FileState) {
  const found = await ops.stat(target).catch(() => undefined);
  return found?.modified === written.modified && found.inode === written.inode ? found : written;
}

/** The file system, and the file that will be replaced, if there is one. */
async function examine(ops: FileOps, target: string) {
  const folder = await ops.stat(dirname(target)).catch(error => {
    throw writeError(error, target, { stage: 'folder' });
  });
  if (!folder.isFolder) throw refused('folderMissing', 'ENOTDIR', 'folder');

  const former = await ops.stat(target).catch(error => {
    if (codeOf(error) !== 'ENOENT') throw writeError(error, target, { stage: 'check' });
  });
  if (former?.isFolder) throw refused('invalid', 'EISDIR');
  // A device or a pipe would otherwise become a file.
  if (former && !former.isFile) throw refused('invalid', 'EINVAL');
  if (former && isReadOnly(former)) throw refused('readOnly', 'EPERM');
  return { device: folder.device, former: former ?? undefined };
}

/** The owner may not write: so Windows shows the attribute "read-only". */
const isReadOnly = ({ mode }: FileState) => (mode & 0o200) === 0;

async function writeNew(file: WritableFile, chunks: Chunks) {
  try {
    await writeAll(file, chunks);
    await file.flush();
  } catch (error) {
    await file.close().catch(() => {});
    throw error;
  }
  // A network folder may report only now that it is full.
  await file.close();
}

/** Tries until the new file has taken its place, or until waiting can't help any more. */
async function replace(
  target: string,
  temporary: string,
  { ops, sleep, check }: Pick<Rewrite, 'ops' | 'sleep' | 'check'>,
) {
  for (let attempts = 1; ; attempts++) {
    try {
      await check();
      await ops.rename(temporary, target);
      return { attempts };
    } catch (error) {
      const delay = RETRY_DELAYS[attempts - 1];
      if (delay === undefined || !TRANSIENT_CODES.has(codeOf(error))) return { attempts, error };
      await sleep(delay);
    }
  }
}

/** Why a file can't be replaced; nothing when it can still be changed. */
async function diagnose(ops: FileOps, target: string): Promise<SaveCause | undefined> {
  try {
    if (isReadOnly(await ops.stat(target))) return 'readOnly';
    const file = await ops.change(target);
    await file.close();
  } catch (error) {
    return causeOfCode(codeOf(error), target);
  }
}
