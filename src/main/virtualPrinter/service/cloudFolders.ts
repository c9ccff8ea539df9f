import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { CloudService } from '../../../core/printProfiles/printProfile';
import { isRecord, parseJson, textOrNone } from '../../../shared/json';
import { inTime } from '../../files/inTime';

/** The folders that the services of the cloud keep on this computer, as far as they are there now. */
export async function cloudFolders(env = process.env): Promise<Partial<Record<CloudService, string>>> {
  const [onedrive, dropbox] = await Promise.all([oneDriveFolder(env), dropboxFolder(env)].map(present));
  return { ...(onedrive && { onedrive }), ...(dropbox && { dropbox }) };
}

/** The OneDrive of the office comes first. */
const oneDriveFolder = async (env: NodeJS.ProcessEnv) =>
  env.OneDriveCommercial || env.OneDrive || env.OneDriveConsumer || undefined;

async function dropboxFolder({ APPDATA, LOCALAPPDATA }: NodeJS.ProcessEnv) {
  for (const settings of [APPDATA, LOCALAPPDATA]) {
    const text = settings && (await readFile(join(settings, 'Dropbox', 'info.json'), 'utf8').catch(() => undefined));
    const folder = text && dropboxFolderIn(text);
    if (folder) return folder;
  }
  return undefined;
}

function dropboxFolderIn(text: string) {
  const accounts = parseJson(text);
  if (!isRecord(accounts)) return undefined;
  const paths = [accounts.business, accounts.personal, ...Object.values(accounts)].map(
    account => isRecord(account) && textOrNone(account.path),
  );
  return paths.find(path => path) || undefined;
}

async function present(found: Promise<string | undefined>) {
  const folder = await found;
  const isThere =
    folder &&
    (await inTime(stat(folder)).then(
      entry => entry.isDirectory(),
      () => false,
    ));
  return isThere ? folder : undefined;
}
