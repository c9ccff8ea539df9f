import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { removePatiently } from '../files/removePatiently';
import { tempName } from '../saving/temporaryFiles';
import { writeError } from '../saving/writeError';
import { listFolder } from './listFolder';
import { writeMessage } from './writeNewFile';

/** Fails when files of the folder can't be listed, or none be put there and taken away: only trying tells on each system. */
export async function tryFolder(folder: string) {
  await listFolder(folder, []);
  const trial = join(folder, tempName());
  try {
    await (await open(trial, 'wx')).close();
    await removePatiently(trial);
  } catch (cause) {
    throw writeMessage(writeError(cause, trial, { stage: 'temp' }), folder, trial);
  }
}
