import { realpath, stat } from 'node:fs/promises';
import { dirname, isAbsolute } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import type { WebSource } from '../../core/creation/webPages';
import { fileName } from '../../shared/fileName';
import { checkPageRead, isInside, mayPageRead } from '../files/pageAccess';
import { t } from '../i18n';
import { isThisComputer } from '../net/thisComputer';
import type { WebRules } from '../shell/shell';
import { isShownBeside } from './besideUnseen';
import { createHostFinder } from './hostFinder';

/** Where a conversion begins, and what may be loaded from there. */
export interface WebStart extends WebRules {
  address: string;
}

const isWeb = ({ protocol }: URL) => protocol === 'http:' || protocol === 'https:';

export async function webStart(source: Exclude<WebSource, { kind: 'html' }>): Promise<WebStart> {
  if (source.kind === 'file') return localStart(source.path, !!source.isUnseen);
  const address = URL.canParse(source.url) ? new URL(source.url) : undefined;
  if (!address || !isWeb(address)) throw new Error(t('Adresse web attendue (http:// ou https://)'));
  return {
    address: address.href,
    mayLoad: async other => mayLoadFromWeb(address, other),
    findHost: createHostFinder(address.hostname),
  };
}

export const HTML_FILE = /\.(?:s?html?|xhtml)$/i;

async function localStart(path: string, isUnseen: boolean): Promise<WebStart> {
  if (!HTML_FILE.test(path) || !isAbsolute(path)) throw new Error(t('Fichier HTML attendu (.htm, .html, .shtml)'));
  await checkPageRead(path);
  const folder = await realpath(dirname(path)).catch(cause => {
    const name = fileName(path);
    throw new Error(t('« {name} » est introuvable : il a peut-être été déplacé ou supprimé.', { name }), { cause });
  });
  const address = pathToFileURL(path);
  const isBeside = (other: string) => isFileBelow([dirname(path), folder], other).catch(() => false);
  if (isUnseen) {
    const isShown = (other: string) => other === address.href || isShownBeside(path, fileURLToPath(other));
    return {
      address: address.href,
      isOffline: true,
      mayLoad: async other => /^file:/i.test(other) && (await isBeside(other)) && isShown(other),
      findHost: async () => [],
    };
  }
  return {
    address: address.href,
    async mayLoad(other) {
      // The user has chosen it, even where it is a link to another folder.
      if (other === address.href) return true;
      return /^file:/i.test(other) ? isBeside(other) : mayLoadFromWeb(address, other);
    },
    findHost: createHostFinder(),
  };
}

/**
 * Programs of this computer trust what calls them from here: a page from elsewhere gets nothing of them. Names that only
 * lead here are left to `findHost`.
 */
function mayLoadFromWeb(start: URL, other: string) {
  const address = new URL(other);
  return isWeb(address) && (!isThisComputer(address.hostname) || isThisComputer(start.hostname));
}

/** Whether the address is of a file in one of the folders or below, and whatever links it passes end there too. */
async function isFileBelow(folders: string[], address: string) {
  const path = fileURLToPath(address);
  // First by its name: only to look at a file of another server tells it who asks.
  if (!folders.some(folder => isInside(folder, path))) return false;
  const real = await realpath(path);
  return folders.some(folder => isInside(folder, real)) && (await stat(real)).isFile() && mayPageRead(real);
}
