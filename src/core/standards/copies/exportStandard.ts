/*
 * Opens a file from its bytes, fits it to a print standard, and saves the result as new bytes
 * beside the report. The title and the date of change are written first, because fitToStandard
 * looks for the title in the information dictionary and reports a missing one. Signatures are
 * ended after the last change, just before saving.
 */
import { endSignatures } from '../../forms/file/rebuildAcroForm';
import { type PrintStandard, STANDARD_INFO } from '../../metadata/standard';
import { dateString } from '../../pdf/dates';
import { infoOf, setEntries } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { savePdf } from '../../pdf/savePdf';
import { textString } from '../../pdf/textString';
import { fitToStandard } from './fitToStandard';
import type { PictureTools } from './pictureTools';
import type { OutputProfile, StandardExportReport } from './printCopy';

/** The same for a finished file that anyone can open. Its bytes stay as they are. */
export async function exportStandard(
  bytes: Uint8Array,
  standard: PrintStandard,
  title: string,
  now = new Date(),
  { profile, ...tools }: { profile?: OutputProfile } & PictureTools = {},
): Promise<{ bytes: Uint8Array; report: StandardExportReport }> {
  const doc = await openPdf(bytes);
  const { context } = doc;
  // A file without an information dictionary gets an empty one, so that the title and date have a
  // place.
  context.trailerInfo.Info ??= context.register(context.obj({}));
  const info = infoOf(doc);
  if (info) setEntries(info, { Title: title ? textString(title) : undefined, ModDate: dateString(now) });
  const report = await fitToStandard(doc, { standard, ...(profile && { profile }) }, tools);
  endSignatures(doc);
  return { bytes: await savePdf(doc, { version: STANDARD_INFO[standard].pdf }), report };
}
