import { pageMcids, type RewrittenTag } from '../../accessibility/tagChanges';
import type { PDFObject, PDFPage } from '../../pdf/pdflib';
import type { PageText, TextFragment } from '../pageText';
import type { ContentTag, Setting } from './setting';

/** Notes what becomes of the tagged text of a page. Made before anything changes there. */
export function createRetagger(page: PDFPage) {
  const tags: RewrittenTag[] = [];
  let last = Math.max(-1, ...pageMcids(page));
  function entryOf({ mcid, form }: ContentTag) {
    const known = tags.find(tag => tag.mcid === mcid && tag.form === form);
    if (known || mcid === undefined) return known;
    const tag: RewrittenTag = { mcid, form, now: [], stays: false };
    tags.push(tag);
    return tag;
  }
  return {
    leave: (tag: ContentTag) => void entryOf(tag),
    retag(tag: ContentTag) {
      entryOf(tag)?.now.push(++last);
      return last;
    },
    /** Once the page has its new content. */
    finish(): RewrittenTag[] {
      const left = pageMcids(page);
      return tags.map(tag => ({ ...tag, stays: !tag.form && left.has(tag.mcid) }));
    },
  };
}

/**
 * Text that has to be written again together with `rewritten`: what comes after it under the same number, since it would
 * be read first, and all that is tagged within the same form, whose copy the structure doesn't know.
 */
export function followersOf(
  { runs }: PageText,
  rewritten: ReadonlySet<TextFragment>,
  gone: ReadonlySet<TextFragment>,
  settingOf: (run: TextFragment) => Setting,
): TextFragment[] {
  const forms = new Set<PDFObject | undefined>(Array.from(gone, run => settingOf(run).tag?.form));
  const open = new Set<number>();
  return runs.filter(run => {
    const { tag } = settingOf(run);
    if (tag?.mcid === undefined) return false;
    if (tag.form) return forms.has(tag.form) && !gone.has(run);
    if (rewritten.has(run)) open.add(tag.mcid);
    return open.has(tag.mcid) && !gone.has(run);
  });
}
