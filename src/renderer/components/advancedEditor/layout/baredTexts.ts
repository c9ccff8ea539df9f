import type { EditedText } from '../../../../core/advancedEditor/layout/pageFlow';
import { intersect, type Rect } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import type { TextBlock } from '../../../../core/text/textBlocks';
import { wordsInZone } from '../../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../../pdf/opening/source';

/**
 * Where texts stand, by their keys, of which words have left the zones that are to be redacted: what is typed before them
 * puts them elsewhere. `before` is the page without what was changed.
 */
export async function baredTexts(
  source: DocumentSource,
  page: PageRef,
  before: PageRef | undefined,
  blocks: readonly TextBlock[],
  { boxes }: EditedText,
): Promise<ReadonlyMap<string, Rect>> {
  const bared = new Map<string, Rect>();
  const former = new Set((before?.textEdits ?? []).map(edit => JSON.stringify(edit)));
  const changed = before ? page.textEdits.filter(edit => edit.text && !former.has(JSON.stringify(edit))) : [];
  if (!before || !changed.length) return bared;
  for (const zone of page.redactions) {
    const [hidden, stillHidden] = await Promise.all([before, page].map(state => wordsInZone(source, state, zone)));
    const left = (hidden ?? []).map(({ text }) => text);
    for (const { text } of stillHidden ?? []) {
      const at = left.indexOf(text);
      if (at >= 0) left.splice(at, 1);
    }
    for (const { id, text } of changed) {
      const [block, box] = [blocks.find(({ key }) => key === id), boxes.get(id)];
      if (!block || !box || !intersect(block.bbox, zone)) continue;
      // Words that run in another direction aren't told.
      if (block.angle || left.some(word => text.includes(word))) bared.set(id, box);
    }
  }
  return bared;
}
