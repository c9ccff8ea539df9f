import type { PDFObject, PDFPage } from '../../../pdf/pdflib';
import { pageMcids, type RewrittenTag } from '../../../structure/tagChanges';
import { isBlank } from '../../lines/cells';
import type { PageText, TextFragment } from '../../pageText';
import type { BlockPlan } from '../planBlock';
import type { ContentTag, Setting } from './setting';

/** Notes what becomes of the tagged text of a page. Made before anything changes there. */
export function createRetagger(page: PDFPage) {
  const tags: RewrittenTag[] = [];
  /** The paragraph below it that was written last. */
  const added = new Map<RewrittenTag, number>();
  let last = Math.max(-1, ...pageMcids(page));
  function entryOf({ mcid, form }: ContentTag) {
    const known = tags.find(tag => tag.mcid === mcid && tag.form === form);
    if (known || mcid === undefined) return known;
    const tag: RewrittenTag = { mcid, form, now: [], stays: false };
    tags.push(tag);
    return tag;
  }
  return {
    /** `isSame`: all that leaves its place is drawn again elsewhere. */
    leave(tag: ContentTag, isSame = false) {
      const entry = entryOf(tag);
      if (entry) entry.isMoved = isSame && entry.isMoved !== false;
    },
    retag(tag: ContentTag) {
      const entry = entryOf(tag);
      last++;
      if (!entry) return last;
      if (!tag.added) entry.now.push(last);
      else if (tag.added === added.get(entry)) entry.below?.at(-1)?.push(last);
      else {
        entry.below = [...(entry.below ?? []), [last]];
        added.set(entry, tag.added);
      }
      return last;
    },
    /** Once the page has its new content. */
    finish(): RewrittenTag[] {
      const left = pageMcids(page);
      return tags.map(tag => ({ ...tag, stays: !tag.form && left.has(tag.mcid) }));
    },
  };
}

/** The fragments that lose some of their letters, or among which there are new ones. */
export function rewordedRuns({ gone, moved, composed }: BlockPlan): Set<TextFragment> {
  const letters = composed.flatMap(line => line.letters.map(({ letter }) => letter));
  const kept = new Set(letters.flatMap(({ old }) => old?.glyphs.map(({ glyph }) => glyph) ?? []));
  const whole = new Set(moved.flatMap(({ line }) => line.runs));
  const isCut = (run: TextFragment) =>
    !whole.has(run) && run.glyphs.some(glyph => !isBlank(glyph.text) && !kept.has(glyph));
  const added = letters.filter(({ old, text }) => !old && !isBlank(text));
  return new Set([...gone.filter(isCut), ...added.map(({ run }) => run)]);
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
