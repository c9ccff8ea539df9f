import type { LostContent } from '../structure/tagChanges';
import { noteOperation } from '../text/glyphs/operations';
import type { ShownItem } from '../text/pageText';
import { removeLetters } from '../text/rewriting/removeLetters';
import { type Replacements, rewriteContent } from '../text/rewriting/rewriteContent';
import { wordlessMarks } from '../text/rewriting/spokenTexts';
import { type DrawingsToRedact, redactDrawings } from './drawings/redactDrawings';
import { silenceMarks } from './silenceMarks';
import { withoutComments } from './withoutComments';

export interface NewContent {
  content: Uint8Array;
  /** How many states it leaves open. */
  depth: number;
  lost: LostContent;
  hasLost: boolean;
}

/** A page's content without these letters and the drawings under the zones. Nothing when they can't be taken out. */
export async function contentWithout(
  letters: ReadonlySet<ShownItem>,
  drawings: Omit<DrawingsToRedact, 'replacements'>,
): Promise<NewContent | undefined> {
  const { page, text } = drawings;
  const replacements: Replacements = new Map();
  const losing = removeLetters(text, letters, replacements);
  // Around letters, much is only written in another way.
  const ofLetters = new Map(Array.from(replacements, ([id, operations]) => [id, new Set(operations.keys())]));
  if (!(await redactDrawings({ ...drawings, replacements }))) return undefined;
  for (const [id, operations] of replacements) {
    for (const op of operations.keys()) if (!ofLetters.get(id)?.has(op)) noteOperation(losing, id, op);
  }
  for (const content of text.streams.values())
    for (const op of wordlessMarks(content, drawings.zones)) noteOperation(losing, content.id, op);
  const lost = silenceMarks(text, losing, replacements);
  return {
    content: rewriteContent(page, withoutComments(text), replacements),
    depth: text.depth,
    lost,
    hasLost: losing.size > 0,
  };
}
