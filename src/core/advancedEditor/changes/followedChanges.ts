// What has become of a document since its changes are followed.

import { compact, unlessEmpty } from '../../../shared/compact';
import { changePage, changePages, deletePages, type Pages } from '../../document/pageList';
import type { PageRef } from '../../document/pageRef';
import type { TextEdit } from '../../text/edits/textEdit';
import {
  type AdvancedExtras,
  type ExtraBox,
  frameKey,
  type ParagraphMark,
  withoutPage,
} from '../additions/advancedExtras';

export interface EditedDocument {
  pages: Pages;
  additions: AdvancedExtras;
}

/** Each with what it was and what it is; undefined where there is none. */
export type Change = { key: string; pageId: string } & (
  | { kind: 'paragraph'; id: string; before: Paragraph; after: Paragraph }
  | {
      kind: 'box';
      before: ExtraBox | undefined;
      after: ExtraBox | undefined;
      /** What its page has lost to it. */
      along: readonly Change[];
    }
  | { kind: 'page'; before: undefined; after: PageRef }
);

interface Paragraph {
  edit: TextEdit | undefined;
  mark: ParagraphMark | undefined;
}

export interface Following {
  since: EditedDocument;
  /** The keys of what was noted, once changes are no longer followed. */
  noted?: ReadonlySet<string>;
}

/** Once some changes of `of` were accepted, `now` stands for it. */
export interface Reviewed {
  of: Following;
  now: Following;
}

/** How far others push a paragraph down is no change of it. */
const sameEdit = (a: TextEdit | undefined, b: TextEdit | undefined) => a === b || written(a) === written(b);

const written = (edit: TextEdit | undefined) =>
  edit && JSON.stringify({ ...edit, style: { ...edit.style, pushed: undefined }, charStyles: edit.charStyles ?? [] });

function changesOnPage(before: PageRef, after: PageRef, then: AdvancedExtras, now: AdvancedExtras): Change[] {
  if (before.textEdits === after.textEdits) return [];
  const old = new Map(before.textEdits.map(edit => [edit.id, edit]));
  const present = new Map(after.textEdits.map(edit => [edit.id, edit]));
  return [...new Set([...present.keys(), ...old.keys()])].flatMap((id): Change[] => {
    const [was, is] = [old.get(id), present.get(id)];
    if (sameEdit(was, is)) return [];
    const key = frameKey(after.id, { key: id });
    const of = (edit: TextEdit | undefined, { paragraphs }: AdvancedExtras) => ({ edit, mark: paragraphs[key] });
    return [{ kind: 'paragraph', key, pageId: after.id, id, before: of(was, then), after: of(is, now) }];
  });
}

function changedBoxes(
  then: AdvancedExtras,
  now: AdvancedExtras,
  pages: Pages,
  paragraphs: readonly Change[],
): Change[] {
  if (then.boxes === now.boxes) return [];
  const pageIds = new Set(pages.map(({ id }) => id));
  const old = new Map(then.boxes.map(box => [box.id, box]));
  const present = new Map(now.boxes.map(box => [box.id, box]));
  return [...new Set([...old.keys(), ...present.keys()])].flatMap((id): Change[] => {
    const [before, after] = [old.get(id), present.get(id)];
    const pageId = (after ?? before)?.page ?? '';
    if (before === after || !pageIds.has(pageId)) return [];
    const printedBy = !before && after?.kind === 'table' ? after.printedBy : undefined;
    const along = paragraphs.filter(
      change => change.kind === 'paragraph' && change.pageId === pageId && printedBy?.includes(change.id),
    );
    return [{ kind: 'box', key: `add:${id}`, pageId, before, after, along }];
  });
}

const byId = new WeakMap<Pages, ReadonlyMap<string, PageRef>>();

/** Each letter that is typed asks for those of the same list. */
function pagesById(pages: Pages) {
  const known = byId.get(pages) ?? new Map(pages.map(page => [page.id, page]));
  byId.set(pages, known);
  return known;
}

/** Paragraphs first, then what was added, taken away or changed beside them. */
export function changesOf({ since, noted }: Following, now: EditedDocument): Change[] {
  if (since.pages === now.pages && since.additions.boxes === now.additions.boxes) return [];
  const then = pagesById(since.pages);
  const paragraphs: Change[] = [];
  const added: Change[] = [];
  for (const page of now.pages) {
    const before = then.get(page.id);
    if (before) paragraphs.push(...changesOnPage(before, page, since.additions, now.additions));
    else added.push({ kind: 'page', key: `add:${page.id}`, pageId: page.id, before: undefined, after: page });
  }
  const all = [...paragraphs, ...changedBoxes(since.additions, now.additions, now.pages, paragraphs), ...added];
  return noted ? all.filter(({ key }) => noted.has(key)) : all;
}

/** Makes of what has changed what it was, or what it is. */
function settle(document: EditedDocument, changes: readonly Change[], as: 'before' | 'after'): EditedDocument {
  const edits = new Map<string, Map<string, TextEdit | undefined>>();
  const paragraphs = { ...document.additions.paragraphs };
  let { boxes } = document.additions;
  let { pages } = document;
  const gone = new Set<string>();
  for (const change of changes.flatMap(change => (change.kind === 'box' ? [change, ...change.along] : change))) {
    if (change.kind === 'paragraph') {
      const { edit, mark } = change[as];
      edits.set(change.pageId, (edits.get(change.pageId) ?? new Map()).set(change.id, edit));
      if (mark) paragraphs[change.key] = mark;
      else delete paragraphs[change.key];
    } else if (change.kind === 'box') {
      const [box, other] = as === 'after' ? [change.after, change.before] : [change.before, change.after];
      boxes = withBox(boxes, box, other);
      pages = withPrinted(pages, box, other);
    } else if (as === 'after') pages = [...pages, change.after];
    else gone.add(change.pageId);
  }
  const left = gone.size ? deletePages(pages, gone) : pages;
  return {
    pages: edits.size ? changePages(left, page => withEdits(page, edits.get(page.id))) : left,
    additions: [...gone].reduce(withoutPage, { ...document.additions, boxes, paragraphs }),
  };
}

/** Where a table was printed, its rules are erased as long as it is there. */
function withPrinted(pages: Pages, box: ExtraBox | undefined, other: ExtraBox | undefined) {
  const zoneOf = (box: ExtraBox | undefined) => (box?.kind === 'table' ? box.printedIn : undefined);
  const [here, gone] = [zoneOf(box), zoneOf(other)];
  if (String(here) === String(gone)) return pages;
  return changePage(pages, (box ?? other)?.page ?? '', ({ erasedZones = [] }) => {
    const others = erasedZones.filter(zone => ![String(here), String(gone)].includes(String(zone)));
    return { erasedZones: unlessEmpty(here ? [...others, here] : others) };
  });
}

function withBox(boxes: readonly ExtraBox[], box: ExtraBox | undefined, other: ExtraBox | undefined) {
  const id = (box ?? other)?.id;
  if (!box) return boxes.filter(other => other.id !== id);
  return boxes.some(other => other.id === id) ? boxes.map(other => (other.id === id ? box : other)) : [...boxes, box];
}

function withEdits({ textEdits }: PageRef, edits: ReadonlyMap<string, TextEdit | undefined> | undefined) {
  if (!edits) return undefined;
  const known = new Set(textEdits.map(({ id }) => id));
  const kept = textEdits.flatMap(edit => (edits.has(edit.id) ? (edits.get(edit.id) ?? []) : edit));
  const back = [...edits].flatMap(([id, edit]) => (edit && !known.has(id) ? edit : []));
  return { textEdits: [...kept, ...back] };
}

/** The document with these changes as they were before. */
export const rejected = (now: EditedDocument, changes: readonly Change[]) => settle(now, changes, 'before');

/** These changes stay, and are no longer listed. */
export function accepted({ since, noted }: Following, changes: readonly Change[]): Following {
  const keys = new Set(changes.map(({ key }) => key));
  return compact({
    since: settle(since, changes, 'after'),
    noted: noted && new Set([...noted].filter(key => !keys.has(key))),
  });
}

/** What comes now is not noted; what was is still listed, as long as it is not as before. */
export const paused = (following: Following, now: EditedDocument): Following => ({
  since: following.since,
  noted: new Set(changesOf(following, now).map(({ key }) => key)),
});

/** What was noted is still compared with what it was then, all else with what it is now. */
export const resumed = (following: Following | undefined, now: EditedDocument): Following => ({
  since: following ? rejected(now, changesOf(following, now)) : now,
});
