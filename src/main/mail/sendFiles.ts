import { rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { NewFile } from '../../bridge/files';
import type { MailExtras, MailResult } from '../../bridge/mail';
import { causeOfCode } from '../../core/saving/saveFailure';
import { lentFolder, removeOldLentFolders } from '../files/lentFolders';
import { t } from '../i18n';
import { codeOf } from '../saving/writeError';
import { selectInFolder } from '../system/openWithSystem';
import type { RunTool } from '../tools/runTool';
import { mailFiles } from './mailFiles';

/**
 * Opens a new message with these files, whose names can be those of files. Where no mail program does, the user sees the
 * first one in its folder and attaches it himself.
 */
export async function sendFiles(
  files: readonly NewFile[],
  subject: string,
  extras?: Pick<MailExtras, 'body' | 'to'>,
  runTool?: RunTool,
): Promise<MailResult> {
  // The program may have been running for weeks.
  void removeOldLentFolders();
  const folder = await lentFolder('mails').catch(failedAt);
  const paths = files.map(({ name }) => join(folder, name));
  let result: MailResult | undefined;
  try {
    for (const [index, path] of paths.entries()) await writeFile(path, files[index]?.bytes ?? '').catch(failedAt);
    result = await mailFiles(paths, subject, extras, runTool);
  } finally {
    // After a failure, and for a message that the user has given up, nobody will come for them.
    if (!result || result === 'cancelled') await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
  if (result === 'unavailable' && paths[0]) await showFile(paths[0]);
  return result;
}

async function showFile(path: string) {
  try {
    await selectInFolder(path);
  } catch (cause) {
    throw new Error(
      t('Aucune messagerie trouvée sur ce poste. Joignez ce fichier à votre message : {path}', { path }),
      {
        cause,
      },
    );
  }
}

function failedAt(cause: unknown): never {
  const isFull = causeOfCode(codeOf(cause), tmpdir()) === 'diskFull';
  throw new Error(
    isFull
      ? t('Le disque des fichiers temporaires est plein : libérez de la place, puis recommencez.')
      : t(
          'Rien ne peut être écrit dans le dossier temporaire « {folder} » : vérifiez qu’il existe et que vous y avez accès.',
          { folder: tmpdir() },
        ),
    { cause },
  );
}
