import { buildPdfDetailed } from '../../build/buildPdf';
import { openSource } from '../../build/openSources';
import { pagesFromSource } from '../../document/pageRef';
import { DEFAULT_FLATTEN } from '../../flattening/flattenChoice';
import { openPdf } from '../../pdf/openPdf';
import type { PrintProfile } from '../printProfile';
import { hasLooks, pagesToReshape, reshapePages } from './reshapePages';
import { keepsPaper } from './sheetPlan';
import { whatWasLost } from './whatWasNotDone';

/** Opens a file for a build, its pages on the paper of a profile. The notes tell what it has lost by that. */
export async function openReshaped(id: string, pdf: Uint8Array, paper: PrintProfile['page']) {
  const { bytes, notes } = await withoutLooks(id, pdf, paper);
  return { bytes, notes, doc: await openSource(id, bytes, undefined, false, doc => reshapePages(doc, paper)) };
}

/** Comments and answers become part of the pages before these change, and go with them. */
async function withoutLooks(id: string, pdf: Uint8Array, paper: PrintProfile['page']) {
  if (keepsPaper(paper)) return { bytes: pdf, notes: [] };
  const doc = await openPdf(pdf);
  if (!pagesToReshape(doc, paper).some(hasLooks)) return { bytes: pdf, notes: [] };
  const records = pagesFromSource(id, doc.getPageCount());
  const built = await buildPdfDetailed(new Map([[id, pdf]]), records, { flatten: DEFAULT_FLATTEN });
  return { bytes: built.bytes, notes: whatWasLost(built) };
}
