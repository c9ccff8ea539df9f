/*
 * Opens a finished PDF, detects the places to fill in page by page, and builds a new file from
 * copies of the pages that carry them as fields. Pages are read one after the other and share one
 * namer, which starts from the field names the file already has. The source is destroyed at the
 * end, even after a failure.
 */
import type { DetectionPrefs } from '../../../core/forms/detection/detectFields';
import { detectOnPage } from '../../../core/forms/detection/detectOnPage';
import { fieldNamer } from '../../../core/forms/fields/fieldNames';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { buildDocument } from '../building/buildDocument';
import { openSource } from '../opening/openSource';
import { fileForm } from '../reading/fileForm';
import { readFormPage } from './readFormPage';

/** A copy of a finished PDF in which the places to fill in are fields, and how many these are. */
export async function withDetectedFields(
  bytes: Uint8Array,
  title: string,
  prefs: DetectionPrefs,
  language: OcrLanguage,
  onProgress: (done: number, total: number) => void = () => {},
): Promise<{ bytes: Uint8Array; added: number }> {
  const { source, pages, extras } = await openSource({ name: `${title}.pdf`, bytes });
  try {
    const { fields: known, widgets } = await fileForm(source);
    const names = fieldNamer(known.keys());
    let added = 0;
    const filled: typeof pages = [];
    for (const [index, page] of pages.entries()) {
      // Counts the pages finished before this one: three pages report 0, 1 and 2 of 3, then 3 of 3
      // after the loop.
      onProgress(index, pages.length);
      const existing = widgets.get(page.pageIndex)?.map(({ rect }) => rect) ?? [];
      const fields = detectOnPage(await readFormPage(page, source, { language }), existing, names, prefs);
      added += fields.length;
      filled.push({ ...page, fields });
    }
    onProgress(pages.length, pages.length);
    // Without a new field, the caller gets its own array back and nothing is rebuilt.
    if (!added) return { bytes, added };
    const built = await buildDocument([source], filled, extras, { title });
    return { bytes: built.bytes, added };
  } finally {
    await source.destroy();
  }
}
