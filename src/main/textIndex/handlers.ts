import { randomUUID } from 'node:crypto';
import { isAbsolute, join } from 'node:path';
import type { textIndexMembers } from '../../bridge/textIndex';
import { INDEX_EXTENSION } from '../../core/search/textIndex/indexPaths';
import { openToPages } from '../files/pageAccess';
import { readPdf } from '../files/readPdf';
import { t } from '../i18n';
import { presentVersion } from '../saving/fileVersion';
import type { PageHandlers } from '../shell/serve';
import type { Dialogs } from '../shell/shell';
import { listPdfs } from './listPdfs';

const WORKSTATION_FILE = 'IndexTexte.json.gz';

/** Pages read, search and write the indexes of folders themselves. */
export function createTextIndexHandlers(profile: string, dialogs: Dialogs): PageHandlers<typeof textIndexMembers> {
  const filters = () => [{ name: t('Index Ostrel PDF'), extensions: [INDEX_EXTENSION] }];

  const parts = createParts();
  const ownIndex = join(profile, WORKSTATION_FILE);
  openToPages(ownIndex);

  return {
    textIndexPart: (_caller, token) => parts.next(token),
    async textIndexLoad(_caller, location) {
      const path = location ? indexPath(location) : ownIndex;
      try {
        const { bytes, version } = await readPdf(path);
        return { path, token: parts.offer(bytes), version: version ?? (await presentVersion(path)) };
      } catch (cause) {
        // Only the program's own index begins by itself. Any other that is missing may be on a network that is away.
        const version = location ? undefined : await presentVersion(path).catch(() => undefined);
        if (version?.size === null) return { path, token: null, version };
        throw new Error(t('Index illisible ou introuvable à cet emplacement.'), { cause });
      }
    },
    textIndexList: ({ signal }, folder, excluded) =>
      listPdfs(folder, [...excluded.filter(isAbsolute), profile], signal),
    async textIndexPick({ view: { window } }, mode) {
      if (!window) return null;
      if (mode === 'create') {
        const proposed = `${t('Index')}.${INDEX_EXTENSION}`;
        return dialogs.saveFile(window, { title: t('Emplacement du nouvel index'), proposed, filters: filters() });
      }
      const [chosen = null] = await dialogs.openFiles(window, { title: t('Ouvrir un index'), filters: filters() });
      return chosen;
    },
  };
}

const PART_BYTES = 4 * 1024 ** 2;
/** A page that has closed asks no more. */
const PATIENCE_MS = 60_000;

function createParts() {
  const offered = new Map<string, { rest: Uint8Array; timer: NodeJS.Timeout }>();
  return {
    offer(bytes: Uint8Array) {
      const token = randomUUID();
      offered.set(token, { rest: bytes, timer: setTimeout(() => offered.delete(token), PATIENCE_MS) });
      return token;
    },
    next(token: string) {
      const offer = offered.get(token);
      if (!offer) throw new Error(t('Index illisible ou introuvable à cet emplacement.'));
      offer.timer.refresh();
      const part = offer.rest.subarray(0, PART_BYTES);
      offer.rest = offer.rest.subarray(PART_BYTES);
      if (!part.length) {
        clearTimeout(offer.timer);
        offered.delete(token);
      }
      return part;
    },
  };
}

function indexPath(location: string) {
  if (isAbsolute(location) && location.toLowerCase().endsWith(`.${INDEX_EXTENSION}`)) return location;
  throw new Error(t('Emplacement d’index non valable'));
}
