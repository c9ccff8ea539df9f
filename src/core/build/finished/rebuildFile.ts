import { withStoredZones } from '../../accessibility/zones/withStoredZones';
import { pagesFromSource } from '../../document/pageRef';
import { catalogueDataOf } from '../../opening/catalogueData';
import { takeOver } from '../../opening/takeOver';
import { openedEncryption, openPdf } from '../../pdf/openPdf';
import { keptEncryption } from '../../protection/keptEncryption';
import type { BuildOptions, BuildResult } from '../build';
import { buildPdfDetailed } from '../buildPdf';

const FILE = 'file';

/**
 * Makes a copy of a finished file that no window has open, as protected as it is: by the stages that make the copies of an
 * open document. The bytes that are given stay as they are.
 */
export async function rebuildFile(
  bytes: Uint8Array,
  password = '',
  options: Omit<BuildOptions, 'extras' | 'passwords'> = {},
): Promise<BuildResult> {
  const doc = await openPdf(bytes, password);
  const data = await catalogueDataOf(doc, bytes);
  const taken = takeOver(FILE, pagesFromSource(FILE, doc.getPageCount()), data);
  const { pages, extras } = withStoredZones(taken, () => data.readingZones);
  const security = openedEncryption(doc) && (await keptEncryption(bytes, password));
  return buildPdfDetailed(new Map([[FILE, bytes]]), pages, {
    ...options,
    extras: { ...extras, security },
    passwords: new Map([[FILE, password]]),
  });
}
