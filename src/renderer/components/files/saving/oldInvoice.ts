import type { BuildResult } from '../../../../core/build/build';
import type { AppWindow } from '../../../window/appWindow';

/** The files whose user knows that the data of his invoice stay as they were. */
const known = new WeakSet<Uint8Array>();

/** Without that loss, once it has been told of this document. */
export function withoutKnownInvoice(app: AppWindow, built: BuildResult): BuildResult {
  const [source] = app.doc.sources();
  if (!built.hasOldInvoiceData || !source) return built;
  const hasOldInvoiceData = !known.has(source.bytes);
  known.add(source.bytes);
  return { ...built, hasOldInvoiceData };
}
