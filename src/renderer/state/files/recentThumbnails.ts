// Pictures of the first pages of recent files, kept from one start to the next.
import { displaySize } from '../../../core/geometry/pageSize';
import { isRecord } from '../../../shared/json';
import { createQueue } from '../../../shared/queue';
import type { RecentEntry } from '../../../shared/recentList';
import { noteActionEnd, noteActionStart, noteStep } from '../../activityNotes';
import { createCanvas, releaseCanvas } from '../../pdf/drawing/canvas';
import { PLAIN_LOOK } from '../../pdf/drawing/look';
import { loadPdf } from '../../pdf/opening/engine';
import { readStoredJson, writeStoredJson } from '../storage/storage';

type Entry = Pick<RecentEntry, 'location' | 'date'>;
type Read = (location: string) => Promise<Uint8Array>;

const KEY = 'quorvin-pdf.recent-thumbnails';
const ACTION = 'aperçu d’un fichier récent';
const WIDTH = 240;
/** Of a page as long as a till roll, its top. */
const MAX_HEIGHT = 4 * WIDTH;
/** A page that never ends must not hold up the others. */
const PATIENCE_MS = 20_000;

const asked = new Map<string, Promise<string | null>>();
const inTurn = createQueue();

const keyOf = ({ location, date }: Entry) => `${location}|${date}`;

function stored() {
  const record = readStoredJson(KEY);
  return isRecord(record) ? record : {};
}

/** A JPEG image as a data address. Null for a file that is missing, unreadable or needs a password. */
export function recentThumbnail(entry: Entry, read: Read): Promise<string | null> {
  const key = keyOf(entry);
  const image = asked.get(key) ?? storedImage(key) ?? inTurn(() => make(entry, read));
  asked.set(key, image);
  return image;
}

function storedImage(key: string) {
  const image = stored()[key];
  return typeof image === 'string' ? Promise.resolve(image) : undefined;
}

/** Forgets the pictures of the files that have left the list. */
export function pruneThumbnails(recents: readonly Entry[]) {
  const keys = new Set(recents.map(keyOf));
  const all = Object.entries(stored());
  const staying = all.filter(([key]) => keys.has(key));
  if (staying.length < all.length) writeStoredJson(KEY, Object.fromEntries(staying));
}

/** The file says something else now, and perhaps no longer what its picture shows. */
export function forgetThumbnails(location: string) {
  const isIts = (key: string) => key.startsWith(`${location}|`);
  for (const key of asked.keys()) if (isIts(key)) asked.delete(key);
  const all = Object.entries(stored());
  const others = all.filter(([key]) => !isIts(key));
  if (others.length < all.length) writeStoredJson(KEY, Object.fromEntries(others));
}

async function make(entry: Entry, read: Read) {
  noteActionStart(ACTION);
  try {
    noteStep('aperçu : lecture du fichier');
    const image = await render(await read(entry.location));
    noteStep('aperçu : gardé sur le poste');
    writeStoredJson(KEY, { ...stored(), [keyOf(entry)]: image });
    return image;
  } catch {
    return null;
  } finally {
    noteActionEnd(ACTION);
  }
}

async function render(bytes: Uint8Array) {
  noteStep(`aperçu : analyse du PDF (${Math.round(bytes.length / 1024)} Ko)`);
  const [{ drawPage }, { pdf, sizes, destroy }] = [await import('../../pdf/drawing/drawPage'), await loadPdf(bytes)];
  const canvas = createCanvas(WIDTH, 1);
  try {
    noteStep(`aperçu : dessin de la page 1 (${sizes.length} page(s))`);
    const [size] = sizes;
    if (!size) throw new Error('the file has no page');
    const { width, height } = displaySize(size, 0);
    const scale = WIDTH / width;
    canvas.height = Math.min(Math.ceil(height * scale), MAX_HEIGHT);
    const drawing = { view: { pdf, pageIndex: 0 }, rotation: size.rotate, scale, pixelRatio: 1, look: PLAIN_LOOK };
    await drawPage(canvas, drawing, AbortSignal.timeout(PATIENCE_MS));
    noteStep('aperçu : image');
    return canvas.toDataURL('image/jpeg', 0.8);
  } finally {
    releaseCanvas(canvas);
    await destroy();
  }
}
