import { buildPdf } from '../../build/buildPdf';
import { openSource } from '../../build/openSources';
import { pagesFromSource } from '../../document/pageRef';
import { DEFAULT_FLATTEN } from '../../flattening/flattenChoice';
import { openPdf } from '../../pdf/openPdf';
import type { PrintProfile } from '../printProfile';
import { hasLooks, pagesToReshape, reshapePages } from './reshapePages';

/** Opens a file for a build, its pages on the paper of a profile. */
export async function openReshaped(id: string, pdf: Uint8Array, paper: PrintProfile['page']) {
  const bytes = await withoutLooks(id, pdf, paper);
  return { bytes, doc: await openSource(id, bytes, undefined, false, doc => reshapePages(doc, paper)) };
}

/** Comments and answers become part of the pages before these change, and go with them. */
async function withoutLooks(id: string, pdf: Uint8Array, paper: PrintProfile['page']) {
  const doc = await openPdf(pdf);
  if (!pagesToReshape(doc, paper).some(hasLooks)) return pdf;
  const records = pagesFromSource(id, doc.getPageCount());
  return buildPdf(new Map([[id, pdf]]), records, { flatten: DEFAULT_FLATTEN });
}
