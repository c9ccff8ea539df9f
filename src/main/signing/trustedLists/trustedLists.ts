import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { signingMembers } from '../../../bridge/signing';
import { t } from '../../i18n';
import type { PageHandlers } from '../../shell/serve';
import { certificatesIn } from '../certificates/certificatesIn';
import type { CallOperation } from '../thread/startSigningThread';
import { eutlStore } from './eutlStore';

const PUBLISHED = 'https://ec.europa.eu/tools/lotl/eu-lotl.xml';
/** Seen from the built core, `dist/main`. */
const SIGNERS = join(import.meta.dirname, '../../resources/eu-list-signers.pem');
/** Those who start the program want to see their document first. */
const AFTER_START_MS = 30_000;

/** Keeps the European lists of authorities in a file. `call` reaches a thread that no signature waits for. */
export function createTrustedLists(file: string, call: CallOperation) {
  const readSigners = async () => certificatesIn(await readFile(SIGNERS).catch(() => new Uint8Array()));
  const store = eutlStore(file, async known => {
    const signers = (await readSigners()).map(({ der }) => der);
    if (!signers.length)
      throw new Error(t('les certificats de la Commission européenne manquent dans cette installation du programme'));
    return call('readTrustedLists', process.env.OSTREL_EU_LISTS || PUBLISHED, signers, known);
  });
  async function updateIfDue() {
    // The next start tries again.
    if (store.due() && (await readSigners()).length) await store.update().catch(() => {});
  }
  setTimeout(() => void updateIfDue(), AFTER_START_MS).unref();

  const handlers: Pick<PageHandlers<typeof signingMembers>, 'eutlStatus' | 'eutlUpdate' | 'eutlSetAuto'> = {
    eutlStatus: async () => ({ ...store.status(), canCheck: (await readSigners()).length > 0 }),
    eutlUpdate: () => store.update(),
    eutlSetAuto: (_caller, auto) => store.setAuto(auto),
  };
  return { handlers };
}
