import { useSyncExternalStore } from 'react';
import { Signal } from '../../../shared/signal';
import { t } from '../../i18n';
import { readStoredJson, removeStored } from './storage';

const DB_NAME = 'quorvin-pdf';
/** The only one, named after what came first: another would need a version that earlier programs can't open. */
const STORE = 'tampons';

const answer = <Value>(request: IDBRequest<Value>) =>
  new Promise<Value>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

function openDb() {
  const request = indexedDB.open(DB_NAME, 1);
  request.onupgradeneeded = () => request.result.createObjectStore(STORE);
  return answer(request);
}

/** Works in one transaction, which waits for nothing else, and is kept as a whole or not at all. */
async function inStore<Value>(mode: IDBTransactionMode, work: (store: IDBObjectStore) => Promise<Value>) {
  const db = await openDb();
  try {
    const transaction = db.transaction(STORE, mode, { durability: 'strict' });
    const ended = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
    const worked = work(transaction.objectStore(STORE)).catch(cause => {
      transaction.abort();
      throw cause;
    });
    const [value] = await Promise.all([worked, ended]);
    return value;
  } finally {
    db.close();
  }
}

interface LargeShelf<Entry> {
  /** Names the list among the tabs, and in the storage of settings, from which it moves once. */
  key: string;
  /** The name of the list's record in the database. */
  record: string;
  /** Gives what leaves out damaged entries. It is asked for with the first ones: no page's start needs it. */
  reader(): Promise<(stored: unknown) => Entry[]>;
  /** The sentence that a failed change tells. */
  notKept(reason: string): string;
  /** Takes the list out of the storage of settings, once it has moved. */
  forget?(): void;
}

/** A shelf for what is too large for the storage of settings, such as pictures. */
export function largeShelf<Entry>(shelf: LargeShelf<Entry>) {
  const { key, record, reader, notKept, forget = () => removeStored(key) } = shelf;
  type Entries = readonly Entry[];

  async function rewrite(change: (entries: Entries) => Entries): Promise<Entries> {
    const read = await reader();
    const written = await inStore('readwrite', async store => {
      const stored: unknown = await answer(store.get(record));
      const entries = change(read(stored === undefined ? readStoredJson(key) : stored));
      await answer(store.put(entries, record));
      return entries;
    });
    forget();
    return written;
  }

  /** Never fails: without the database, what is still among the settings is what there is. */
  async function load(): Promise<Entries> {
    const read = await reader();
    const old = read(readStoredJson(key));
    try {
      const stored: unknown = await inStore('readonly', store => answer(store.get(record)));
      if (stored !== undefined) return read(stored);
      return old.length ? await rewrite(entries => entries) : [];
    } catch {
      return old;
    }
  }

  const none: Entries = [];
  const changed = new Signal();
  const channel = new BroadcastChannel(key);
  let shown: Entries | undefined;
  let readings = 0;

  async function renew() {
    const reading = ++readings;
    const entries = await load();
    // A later reading knows more.
    if (reading !== readings) return;
    shown = entries;
    changed.emit();
  }
  channel.onmessage = () => void (readings && renew());

  /** The entries as they are known now: none until the first reading has ended, which this begins. */
  function known() {
    if (!readings) void renew();
    return shown ?? none;
  }

  return {
    load,
    known,
    onChange: changed.on,
    /** For a component, which is drawn again when the list is another, also by another tab. */
    useEntries: () => useSyncExternalStore(changed.on, known),
    /**
     * Reads, changes and writes the list at once, so that what another tab adds meanwhile stays. Fails with a sentence
     * when it can't be kept; nothing has changed then.
     */
    async change(change: (entries: Entries) => Entries) {
      await rewrite(change).catch(cause => {
        throw new Error(notKept(t('plus de place sur le disque, ou dossier d’Ostrel PDF inaccessible.')), { cause });
      });
      channel.postMessage('changed');
      await renew();
    },
  };
}
