import { withoutLayer } from '../content/withoutLayer';
import { objectAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { joinRewritten, type RewrittenTag } from '../structure/tagChanges';
import { applyTextEdits } from '../text/edits/applyTextEdits';
import { plansOver } from '../text/edits/editFlaws';
import { moveLinks } from '../text/edits/moveLinks';
import type { BlockPlan } from '../text/edits/planBlock';
import type { PageText } from '../text/pageText';
import { readPageText } from '../text/readPageText';
import { removeHiddenText } from '../text/rewriting/hiddenText';
import { applyObjectEdits, type EditPictures, type ObjectChanges } from './applyObjectEdits';
import { withBlackBoxes } from './blackBoxes';
import { changedRules, changeRules } from './changeRules';
import type { ContentEdits } from './contentEdits';
import { followKeys } from './followKeys';

export interface EditedContent extends Omit<ObjectChanges, 'tags'> {
  /** Edits that no longer apply. */
  failed: number;
  /** Links whose words were deleted. */
  lostLinks: number;
  /** The ids of edits whose text lies over other text now. */
  textsOver: string[];
  tags: RewrittenTag[];
}

interface Editing {
  /** The structure is to hear of it. */
  isTagged?: boolean;
  /** Links follow their words. */
  movesLinks?: boolean;
  /** Whoever gets the page is to know which new texts can't be read. */
  findsTextsOver?: boolean;
  /** A reading of the page's own content as it is. */
  read?: PageText | undefined;
  pictures?: EditPictures | undefined;
}

/** Writes them into the page. */
export const editContent = (page: PDFPage, edits: ContentEdits, editing: Editing = {}): Promise<EditedContent> =>
  withoutLayer(page, () => editOwnContent(page, edits, editing));

async function editOwnContent(
  page: PDFPage,
  { textEdits, hiddenTextGone, objectEdits, ...rules }: ContentEdits,
  { isTagged = false, movesLinks, findsTextsOver, read, pictures }: Editing,
): Promise<EditedContent> {
  const { doc } = page;
  const tags: RewrittenTag[] = [];
  const heard = isTagged ? tags : undefined;
  let failed = 0;
  let lostLinks = 0;
  let textsOver: string[] = [];
  let edits = objectEdits;
  const content = objectAt(page.node, 'Contents');
  if (textEdits.length)
    edits = await followKeys(page, edits, async replaced => {
      // By their ranks, and before anything else is drawn in their places.
      replaced.set('', changedRules(page, rules));
      const text = withBlackBoxes(read ?? readPageText(page));
      const planned: BlockPlan[] = [];
      failed += await applyTextEdits(doc, page, textEdits, heard, text, replaced, planned);
      if (movesLinks) lostLinks = moveLinks(page, text, planned);
      if (findsTextsOver) textsOver = plansOver(text, planned).map(({ edit }) => edit.id);
    });
  if (objectAt(page.node, 'Contents') === content) await changeRules(page, rules);
  if (hiddenTextGone) edits = await followKeys(page, edits, replaced => removeHiddenText(page, replaced));
  const changes: ObjectChanges = { tags: heard };
  failed += await applyObjectEdits(doc, page, edits, changes, pictures);
  return { ...changes, failed, lostLinks, textsOver, tags: joinRewritten(tags) };
}
