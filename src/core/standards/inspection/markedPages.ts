import type { PDFDict } from '../../pdf/pdflib';
import { drawingsOf } from './drawings';
import type { Inspection } from './inspection';
import type { Mark, MarkedContent } from './markUses';
import { type Tags, tagsOf } from './tags';

/** What surrounds something that a page draws. */
interface Around {
  /** Undefined for what is neither read aloud nor marked as decoration. */
  readonly kind: 'tagged' | 'artifact' | undefined;
  readonly hasLanguage: boolean;
}

export interface MarkedPage {
  /** Draws something that is neither in the tags nor marked as decoration. */
  isLoose: boolean;
  /** Decoration in what is read aloud, or the other way round. */
  isCrossed: boolean;
  /** Has a text of which no language is known. */
  isSilent: boolean;
}

const SOUND: MarkedPage = { isLoose: false, isCrossed: false, isSilent: false };
const OUTSIDE: Around = { kind: undefined, hasLanguage: false };

/** Each page with how its content is marked, forms included. */
export function markedPagesOf(seen: Inspection): MarkedPage[] {
  const { contents } = seen.once(drawingsOf).marks;
  const tags = seen.once(tagsOf);
  const known = new Map<PDFDict, Map<string, MarkedPage>>();

  function look(holder: PDFDict, around: Around): MarkedPage {
    const content = contents.get(holder);
    if (!content) return SOUND;
    const key = `${around.kind} ${around.hasLanguage}`;
    const results = known.get(holder) ?? new Map<string, MarkedPage>();
    known.set(holder, results);
    const found = results.get(key);
    if (found) return found;
    results.set(key, SOUND);
    const result = lookInto(content, around);
    results.set(key, result);
    return result;
  }

  function lookInto(content: MarkedContent, outside: Around): MarkedPage {
    const resolved = new Map<Mark | undefined, Around>([[undefined, outside]]);
    const result = { ...SOUND };
    for (const mark of content.marks) {
      const outer = resolved.get(mark.outer) ?? outside;
      const inner = within(mark, outer, content.holder, tags);
      resolved.set(mark, inner);
      const isTagged = inner.kind === 'tagged' && mark.mcid !== undefined;
      if ((mark.isArtifact && outer.kind === 'tagged') || (isTagged && outer.kind === 'artifact'))
        result.isCrossed = true;
      if (mark.hasText && !inner.hasLanguage) result.isSilent = true;
    }
    const aroundOf = (mark: Mark | undefined) => resolved.get(mark) ?? outside;
    for (const mark of content.around) if (!aroundOf(mark).kind) result.isLoose = true;
    for (const mark of content.aroundText) {
      const { kind, hasLanguage } = aroundOf(mark);
      if (kind === 'tagged' && !hasLanguage) result.isSilent = true;
    }
    for (const { form, mark } of content.forms) {
      const inForm = look(form, aroundOf(mark));
      result.isLoose ||= inForm.isLoose;
      result.isCrossed ||= inForm.isCrossed;
      result.isSilent ||= inForm.isSilent;
    }
    return result;
  }

  return seen.doc.getPages().map(({ node }) => look(node, OUTSIDE));
}

function within(mark: Mark, outer: Around, holder: PDFDict, { ofContent }: Tags): Around {
  const tag = mark.mcid === undefined ? undefined : ofContent.get(holder)?.get(mark.mcid);
  const kind = mark.isArtifact ? 'artifact' : tag ? 'tagged' : outer.kind;
  return { kind, hasLanguage: outer.hasLanguage || !!mark.language || !!tag?.hasLanguage };
}
