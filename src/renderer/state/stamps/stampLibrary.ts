import { useSyncExternalStore } from 'react';
import type { CustomStamp } from '../../../core/comments/customStamp';
import { Signal } from '../../../shared/signal';
import { t } from '../../i18n';
import { readStoredJson, removeStored } from '../storage/storage';

// The stamps that the user has made, in the order in which he made them: one record, since their pictures are too large
// for the storage of settings.
const DB_NAME = 'quorvin-pdf';
const STORE = 'tampons';
const RECORD = 'liste';
/** Where earlier versions have them, as JSON. */
const LEGACY_KEY = 'quorvin-pdf.tampons';

type Stamps = readonly CustomStamp[];

/** Asked for with the first stamps: no page's start needs it. */
const checker = async () => (await import('../../../core/comments/checkStamp')).checkedStamps;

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

/** One transaction. It waits for nothing else, and is kept as a whole or not at all. */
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

async function rewrite(change: (stamps: Stamps) => Stamps): Promise<Stamps> {
  const checked = await checker();
  const written = await inStore('readwrite', async store => {
    const stored: unknown = await answer(store.get(RECORD));
    const stamps = change(checked(stored === undefined ? readStoredJson(LEGACY_KEY) : stored));
    await answer(store.put(stamps, RECORD));
    return stamps;
  });
  removeStored(LEGACY_KEY);
  return written;
}

/** Never fails: without its database, the list of earlier versions is what there is. */
export async function loadStampLibrary(): Promise<CustomStamp[]> {
  const checked = await checker();
  const old = checked(readStoredJson(LEGACY_KEY));
  try {
    const stored: unknown = await inStore('readonly', store => answer(store.get(RECORD)));
    if (stored !== undefined) return checked(stored);
    return old.length ? [...(await rewrite(stamps => stamps))] : [];
  } catch {
    return old;
  }
}

const changed = new Signal();
const channel = new BroadcastChannel(LEGACY_KEY);
let shown: Stamps | undefined;
let readings = 0;

async function renew() {
  const reading = ++readings;
  const stamps = await loadStampLibrary();
  // A later reading knows more.
  if (reading !== readings) return;
  shown = stamps;
  changed.emit();
}
channel.onmessage = () => void (readings && renew());

const NONE: Stamps = [];

/** The stamps as they are known now: none until the first reading has ended, which this begins. */
export function knownStamps(): Stamps {
  if (!readings) void renew();
  return shown ?? NONE;
}

/** For a component, which is drawn again when the list is another, also by another tab. */
export const useStamps = () => useSyncExternalStore(changed.on, knownStamps);

/**
 * Reads, changes and writes the list at once, so that what another tab adds meanwhile stays. Fails with a sentence when
 * it can't be kept; nothing has changed then.
 */
export async function changeStamps(change: (stamps: Stamps) => Stamps): Promise<void> {
  await rewrite(change).catch(cause => {
    const x = t('plus de place sur le disque, ou dossier d’Ostrel PDF inaccessible.');
    throw new Error(t('Tampons non enregistrés : {x}', { x }), { cause });
  });
  channel.postMessage('changed');
  await renew();
}
