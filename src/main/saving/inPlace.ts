import { extname, join } from 'node:path';
import { sizeOf, verify, writeAll } from './content';
import type { FileOps, FileState, WritableFile } from './fileOps';
import { checksumOf } from './fileVersion';
import type { InterruptedRewrites } from './interruptedRewrites';
import type { Chunks, WriteReport } from './safeWrite';
import { discard, uniqueName } from './temporaryFiles';
import { codedError, type WriteFacts, writeError } from './writeError';

export interface Rewrite {
  ops: FileOps;
  sleep: (ms: number) => Promise<void>;
  former: FileState;
  device: string;
  /** Fails when the file is not the one that was to be replaced. */
  check(): Promise<void>;
  backupDir: string;
  rewrites?: InterruptedRewrites | undefined;
  /** The renames tried before. */
  attempts: number;
}

/**
 * Rewrites a file that may be changed but not replaced. A copy of the former file is put back when that fails. Where even
 * that fails, the copy stays, and the next start offers it unless the file has been written since.
 */
export async function writeInPlace(target: string, chunks: Chunks, rewrite: Rewrite): Promise<WriteReport> {
  const { ops, sleep, former, device, check, backupDir, rewrites, attempts } = rewrite;
  const backup = join(backupDir, `${uniqueName('-')}${extname(target).slice(0, 16)}`);
  const failure = (error: unknown, facts: Partial<WriteFacts> = {}) =>
    writeError(error, target, { stage: 'inPlace', attempts, ...facts });
  const forgetBackup = () => discard(backup, { ops, sleep, registry: rewrites });

  let file: WritableFile;
  try {
    await ops.makeFolder(backupDir);
    rewrites?.add(target, backup);
    await copyWhole(ops, target, backup, former.size);
    await rewrites?.begin(backup, chunks);
    await check();
    file = await ops.change(target);
  } catch (error) {
    await forgetBackup();
    const failed = failure(error);
    if (failed.reason !== 'diskFull') throw failed;
    // Not the disk of the file but that of the profile. The user can rather mend what kept the file from being replaced.
    throw failure(error, { reason: attempts ? 'locked' : 'rights' });
  }

  try {
    await overwrite(file, chunks);
    await verify(ops, target, chunks);
  } catch (error) {
    const restored = await copyWhole(ops, backup, target, former.size).then(
      () => true,
      () => false,
    );
    if (restored) {
      await forgetBackup();
      throw failure(error);
    }
    throw failure(error, { backup });
  }
  await forgetBackup();
  rewrites?.written(target);
  const bytes = sizeOf(chunks);
  // Other programs may have the file open and write at any moment: next time its content tells.
  const version = { device, size: bytes, checksum: await checksumOf(chunks) };
  return { attempts, inPlace: true, replaced: true, bytes, version };
}

async function copyWhole(ops: FileOps, from: string, to: string, size: number) {
  await ops.copy(from, to);
  if ((await ops.stat(to)).size !== size) throw codedError('EVERIFY', 'the copy is not complete');
}

async function overwrite(file: WritableFile, chunks: Chunks) {
  try {
    await writeAll(file, chunks);
    await file.truncate(sizeOf(chunks));
    await file.flush();
  } finally {
    await file.close().catch(() => {});
  }
}
