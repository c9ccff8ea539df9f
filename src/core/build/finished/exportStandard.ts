import type { PrintStandard } from '../../metadata/standard';
import type { PictureTools } from '../../standards/copies/pictureTools';
import type { OutputProfile, StandardExportReport } from '../../standards/copies/printCopy';
import { rebuildFile } from './rebuildFile';

/** Makes a copy of a finished file for printers, engineers or the patent office. */
export async function exportStandard(
  bytes: Uint8Array,
  standard: PrintStandard,
  title: string,
  now = new Date(),
  { profile, pictures }: { profile?: OutputProfile } & PictureTools = {},
): Promise<{ bytes: Uint8Array; report: StandardExportReport }> {
  const built = await rebuildFile(bytes, undefined, {
    standard: { standard, ...(profile && { profile }) },
    newTitle: title,
    date: now,
    ...(pictures && { pictures }),
  });
  return { bytes: built.bytes, report: built.standard as StandardExportReport };
}
