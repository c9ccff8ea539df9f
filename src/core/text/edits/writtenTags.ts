import type { RewrittenTag } from '../../accessibility/finishStructure';
import type { PDFObject } from '../../pdf/pdflib';
import type { PageText, TextFragment } from '../pageText';
import type { ContentTag, Setting } from './settings';

/** Hands out the numbers for one page. `last` is the highest that it has. */
export function createRetagger(last: number, tags: RewrittenTag[]) {
  let next = last + 1;
  function entryOf({ mcid, form }: ContentTag) {
    if (mcid === undefined) return undefined;
    const known = tags.find(tag => tag.mcid === mcid && tag.form === form);
    if (!known) tags.push({ mcid, form, now: [] });
    return known ?? tags.at(-1);
  }
  return {
    touch: (tag: ContentTag) => void entryOf(tag),
    retag(tag: ContentTag) {
      const number = next++;
      entryOf(tag)?.now.push(number);
      return number;
    },
  };
}

/**
 * Text after a rewritten line that has the same number as that line. It has to be written again too: else it would be
 * read first.
 */
export function followersOf(
  { runs }: PageText,
  rewritten: ReadonlySet<TextFragment>,
  gone: ReadonlySet<TextFragment>,
  settingOf: (run: TextFragment) => Setting,
): TextFragment[] {
  const open = new Map<PDFObject | undefined, Set<number>>();
  return runs.filter(run => {
    const { tag } = settingOf(run);
    if (tag?.mcid === undefined) return false;
    const ofForm = open.get(tag.form) ?? new Set();
    open.set(tag.form, ofForm);
    if (rewritten.has(run)) ofForm.add(tag.mcid);
    return ofForm.has(tag.mcid) && !gone.has(run);
  });
}
