import { joinRewritten, type RewrittenTag } from '../accessibility/structure/tagChanges';
import type { PDFPage } from '../pdf/pdflib';
import { applyTextEdits } from '../text/edits/applyTextEdits';
import { removeHiddenText } from '../text/hiddenText';
import type { PageText } from '../text/pageText';
import { applyObjectEdits, type ObjectChanges } from './applyObjectEdits';
import type { ContentEdits } from './contentEdits';
import { eraseRules } from './eraseRules';
import { followKeys } from './followKeys';
import { moveRules } from './moveRules';

export interface EditedContent extends Omit<ObjectChanges, 'tags'> {
  /** Edits that no longer apply. */
  failed: number;
  tags: RewrittenTag[];
}

/** Writes them into the page. `isTagged`: the structure is to hear of it. `read` is a reading of the page as it is. */
export async function editContent(
  page: PDFPage,
  { textEdits, hiddenTextGone, objectEdits, erasedZones = [], movedRules = [] }: ContentEdits,
  { isTagged = false, read }: { isTagged?: boolean; read?: PageText | undefined } = {},
): Promise<EditedContent> {
  const { doc } = page;
  const tags: RewrittenTag[] = [];
  const heard = isTagged ? tags : undefined;
  // Before anything else is drawn in their places.
  await eraseRules(page, erasedZones);
  await moveRules(page, movedRules);
  const known = erasedZones.length || movedRules.length ? undefined : read;
  let failed = 0;
  let edits = objectEdits;
  if (textEdits.length)
    edits = await followKeys(page, edits, async replaced => {
      failed += await applyTextEdits(doc, page, textEdits, heard, known, replaced);
    });
  if (hiddenTextGone) edits = await followKeys(page, edits, replaced => removeHiddenText(page, replaced));
  const changes: ObjectChanges = { tags: heard };
  failed += await applyObjectEdits(doc, page, edits, changes);
  return { ...changes, failed, tags: joinRewritten(tags) };
}
