import { join } from 'node:path';
import type { PlatformFile } from '../../bridge/documents';
import type { RecoveryEntry, recoveryMembers } from '../../bridge/recovery';
import type { LanguageCode } from '../../core/i18n';
import { compact } from '../../shared/compact';
import { createQueue } from '../../shared/queue';
import type { Event } from '../../shared/signal';
import { mainLanguage, t } from '../i18n';
import type { PageHandlers } from '../shell/serve';
import type { View } from '../shell/shell';
import { checkKey, type RecoveryStore, recoveryStore } from './recoveryStore';

export interface RecoveryNeeds {
  isFollower(page: View): boolean;
  /** A page has failed, or was closed by something else than its user. */
  onDocumentLost: Event<[page: View]>;
  /** The user has agreed to close it without its changes. */
  onDocumentAbandoned: Event<[page: View]>;
  /** The browser has closed a page by itself, and the document comes back in another. */
  onPageReplaced: Event<[page: View, by: View]>;
}

/** In the language of its user, who may look for them. To ask for the translations would hold up the start. */
const FOLDERS: Readonly<Record<LanguageCode, string>> = {
  fr: 'Récupération',
  en: 'Recovery',
  de: 'Wiederherstellung',
  es: 'Recuperación',
};

/**
 * Copies of documents with unsaved changes. One belongs to the page that keeps it up to date; all others are on offer.
 * None is deleted unless its page or the user says so.
 */
export function createRecovery(profile: string, needs: RecoveryNeeds) {
  const { isFollower, onDocumentLost, onDocumentAbandoned, onPageReplaced } = needs;
  const own = recoveryStore(join(profile, FOLDERS[mainLanguage()]));
  // The user may have changed the language since a copy was written.
  const stores = Object.values(FOLDERS).map(name => recoveryStore(join(profile, name)));
  const held = new Map<string, { page: View; store: RecoveryStore }>();
  /** Pages that have failed, by their copies. Each is loaded again, and offers its copy. */
  const lostBy = new Map<string, View>();
  const inTurn = createQueue();

  const keysOf = (page: View) => [...held].flatMap(([key, holder]) => (holder.page === page ? key : []));

  async function orphans() {
    const lists = await Promise.all(stores.map(async store => (await store.list()).map(entry => ({ entry, store }))));
    return lists.flat().filter(({ entry }) => !held.has(entry.key));
  }
  const orphan = async (key: string) => (await orphans()).find(({ entry }) => entry.key === key)?.store;

  async function clear(key: string) {
    await held.get(key)?.store.remove(key);
    held.delete(key);
  }

  // In turn too: a copy that is just being written is then whole, and shares the fate of the others.
  onDocumentLost(
    page =>
      void inTurn(() => {
        for (const key of keysOf(page)) {
          held.delete(key);
          lostBy.set(key, page);
        }
      }),
  );
  onDocumentAbandoned(page => void inTurn(() => Promise.allSettled(keysOf(page).map(clear))));
  onPageReplaced(
    (former, page) =>
      void inTurn(() => {
        for (const holder of held.values()) if (holder.page === former) holder.page = page;
      }),
  );

  const handlers: PageHandlers<Omit<typeof recoveryMembers, 'recoveryLock' | 'recoveryUnlock'>> = {
    recoveryWrite: ({ view }, key, meta, bytes) =>
      inTurn(async () => {
        if (isFollower(view)) throw new Error(t('Copie de récupération tenue par la fenêtre d’origine du document.'));
        const holder = held.get(checkKey(key)) ?? { page: (await orphan(key)) ? null : view, store: own };
        if (holder.page !== view) throw new Error(t('Copie de récupération tenue ailleurs.'));
        if (!(bytes instanceof Uint8Array)) throw new TypeError('a copy is made of bytes');
        held.set(key, { page: view, store: holder.store });
        await holder.store.write(key, meta, bytes);
      }),
    recoveryClear: ({ view }, key) => inTurn(() => (held.get(key)?.page === view ? clear(key) : undefined)),
    recoveryList: ({ view }) =>
      inTurn(async (): Promise<RecoveryEntry[]> => {
        const entries = (await orphans()).map(({ entry }) => {
          const page = lostBy.get(entry.key);
          return page?.alive ? { ...entry, isOwn: page === view } : entry;
        });
        return entries.sort((a, b) => b.savedAt.localeCompare(a.savedAt));
      }),
    recoveryRead: (_caller, key) =>
      inTurn(async () => {
        const store = await orphan(key);
        if (!store) throw new Error(t('Cette copie de récupération n’est plus disponible.'));
        return store.read(key);
      }),
    recoveryAdopt: ({ view }, key) =>
      inTurn(async () => {
        if (held.get(key)?.page === view) return true;
        const store = !isFollower(view) && (await orphan(key));
        if (store) held.set(key, { page: view, store });
        return !!store;
      }),
    recoveryDiscard: (_caller, key) => inTurn(async () => (await orphan(key))?.remove(key)),
  };

  const copyOf = (page: View) =>
    inTurn(async (): Promise<PlatformFile | undefined> => {
      const [key = ''] = keysOf(page);
      const store = held.get(key)?.store;
      const recovery = (await store?.list())?.find(entry => entry.key === key);
      if (!store || !recovery) return undefined;
      const { name, location, version } = recovery;
      return { name, ...compact({ location, version }), bytes: await store.read(key), recovery };
    });

  return { handlers, copyOf, whenIdle: () => inTurn(() => {}) };
}
