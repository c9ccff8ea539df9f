import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { RecoveryEntry, RecoveryMeta } from '../../bridge/recovery';
import { isRecord } from '../../shared/json';
import { removePatiently } from '../files/removePatiently';
import { renamePatiently } from '../files/renamePatiently';
import { t } from '../i18n';

/** Such a key can never name a path. */
export const RECOVERY_KEY = /^[A-Za-z0-9-]{8,64}$/;

export function checkKey(key: string) {
  if (!RECOVERY_KEY.test(key)) throw new Error(t('Identifiant de copie de récupération invalide.'));
  return key;
}

/** In ms. Where a profile lies on a server, another computer may just be writing. */
const LONGEST_WRITE = 3_600_000;

async function removeOld(path: string) {
  if ((await stat(path)).mtimeMs < Date.now() - LONGEST_WRITE) await removePatiently(path);
}

export type RecoveryStore = ReturnType<typeof recoveryStore>;

/** The copies of one folder: a PDF and a description for each. A description is there only when its PDF is whole. */
export function recoveryStore(folder: string) {
  const pathOf = (key: string, ending: string) => join(folder, checkKey(key) + ending);

  async function replace(path: string, content: Uint8Array | string) {
    try {
      // On the disk before it bears its name: a power cut is what it is there for.
      await writeFile(`${path}.tmp`, content, { mode: 0o600, flush: true });
      await renamePatiently(`${path}.tmp`, path);
    } catch (error) {
      await removePatiently(`${path}.tmp`);
      throw error;
    }
  }

  async function entryOf(key: string): Promise<RecoveryEntry[]> {
    const meta: unknown = JSON.parse(await readFile(pathOf(key, '.json'), 'utf8'));
    if (!isRecord(meta) || typeof meta.name !== 'string' || typeof meta.savedAt !== 'string') return [];
    return [{ ...(meta as unknown as RecoveryMeta), key, size: (await stat(pathOf(key, '.pdf'))).size }];
  }

  return {
    async write(key: string, meta: unknown, bytes: Uint8Array) {
      await mkdir(folder, { recursive: true, mode: 0o700 });
      await replace(pathOf(key, '.pdf'), bytes);
      await replace(pathOf(key, '.json'), JSON.stringify(meta));
    },
    async remove(key: string) {
      for (const ending of ['.json', '.pdf', '.pdf.tmp', '.json.tmp']) await removePatiently(pathOf(key, ending));
    },
    read: (key: string) => readFile(pathOf(key, '.pdf')),
    /** What is damaged is left out, and left there. Not so the beginning of a copy that an abrupt end has cut off. */
    async list() {
      const names = await readdir(folder).catch(() => []);
      await Promise.allSettled(names.filter(name => name.endsWith('.tmp')).map(name => removeOld(join(folder, name))));
      const keys = names.filter(name => name.endsWith('.json')).map(name => name.slice(0, -'.json'.length));
      return (await Promise.all(keys.map(key => entryOf(key).catch(() => [])))).flat();
    },
  };
}
