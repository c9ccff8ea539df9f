import { type PageView, visibleLayers } from '../editing/pageView';
import { type EngineDocument, fileOf, onDocumentEnded } from '../opening/engine';
import { loadOnce } from '../workers/loadOnce';
import { shareBytes } from '../workers/shareBytes';
import type { SharedFile } from './drawByEngine';
import type { PageToRead } from './drawToRead';

const files = new Map<EngineDocument, Promise<SharedFile>>();
// In a batch somebody is reading all the time.
onDocumentEnded(pdf => files.delete(pdf));
let lastId = 0;

/** Once nobody reads any more. */
export const forgetFiles = () => files.clear();

async function share(pdf: EngineDocument): Promise<SharedFile> {
  const file = fileOf(pdf);
  if (!file) throw new Error('the document has ended');
  const id = ++lastId;
  return { id, blob: await shareBytes(file.bytes), password: file.password };
}

const loadScanReader = loadOnce(() => import('../../../core/ocr/picture/scanOnPage'));

/** The photograph that a page is; nothing when it is more than that, or its file can't be read. */
async function scanOf({ objects, pageIndex, box }: PageView) {
  const doc = await objects?.catch(() => undefined);
  return doc && (await loadScanReader()).scanOnPage(doc.getPage(pageIndex), box);
}

/** What a new picture of the page is to keep, where it is no photograph. */
export async function lookOf({ objects, pageIndex }: PageView) {
  const doc = await objects?.catch(() => undefined);
  return doc && (await import('../../../core/ocr/picture/scanLook')).scanLook(doc.getPage(pageIndex));
}

/** What a worker has to know to draw the page itself. */
export async function pageToRead(view: PageView, turn: number): Promise<PageToRead> {
  const scan = await scanOf(view);
  if (scan) return { scan, turn };
  const { pdf, pageIndex, box } = view;
  const sharing = files.get(pdf) ?? share(pdf);
  files.set(pdf, sharing);
  return { page: { file: await sharing, pageIndex, box, layers: await visibleLayers(view) }, turn };
}
