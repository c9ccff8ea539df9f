import type { BuildResult } from '../../../core/build/build';
import { nothingLost } from '../../../core/build/nothingLost';
import type { Pages } from '../../../core/document/pageList';
import { formOf } from '../../../core/forms/file/fieldTree';
import { annotations } from '../../../core/pdf/annotations';
import { nameAt, objectAt } from '../../../core/pdf/objects';
import { createPauses } from '../../pdf/drawing/inTurn';
import { copyOf } from '../../pdf/opening/engine';
import { documentState } from '../../state/document/document';
import { unchangedFile } from '../../state/document/unchangedFile';
import type { AppWindow } from '../../window/appWindow';

/** Marks for redaction, and fields, which the form may have lost. */
const TO_BUILD = new Set<string | undefined>(['Redact', 'Widget']);

/**
 * A copy of the opened file, if these pages are all that it holds and nothing on them is to be drawn or hidden. A build,
 * which takes longer than most exports, would show the same.
 */
export async function openedFile(app: AppWindow, pages: Pages): Promise<BuildResult | undefined> {
  const { pages: all } = app.get(documentState);
  const source = unchangedFile(app);
  const isWhole = pages.length === all.length && pages.every((page, index) => page === all[index]);
  if (!source || !isWhole || source.damaged || source.encryption) return undefined;

  const doc = await source.editable;
  if (formOf(doc) || objectAt(doc.catalog, 'OCProperties')) return undefined;
  const pause = createPauses();
  for (const page of doc.getPages()) {
    const wait = pause();
    if (wait) await wait;
    if (annotations(page).some(({ dict }) => TO_BUILD.has(nameAt(dict, 'Subtype')))) return undefined;
  }
  return { bytes: await copyOf(source.bytes), ...nothingLost() };
}
