import type { AddedText } from '../../../../core/addedObjects/addedObject';
import { tableOfPart } from '../../../../core/addedObjects/textOfPage';
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import {
  occurrencesOf,
  type Parted,
  partsOf,
  runningOn,
  type SoughtText,
} from '../../../../core/advancedEditor/changes/occurrences';
import {
  type Replacing,
  replaceInExtras,
  replaceInFacts,
  replaceInObject,
  replaceInText,
  replaceSpanned,
} from '../../../../core/advancedEditor/changes/replaceInTexts';
import { arrivedObjects, changeArrived, reachOf } from '../../../../core/advancedEditor/layout/arrivedTexts';
import { isContinued } from '../../../../core/advancedEditor/layout/continuation';
import { tableBoxes } from '../../../../core/advancedEditor/layout/tableBoxes';
import { changePages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import { isScanEdit } from '../../../../core/text/scans/erasedAreas';
import { wordsLeft } from '../../../../core/text/scans/wordsLeft';
import { t } from '../../../i18n';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { editOf, isNoop, makeEdit, pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { sizeIn } from '../../../pdf/opening/source';
import { additions, changeDraft } from '../../../state/advancedEditor/editorUi';
import { noteParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { documentState, sourceLookup } from '../../../state/document/document';
import { loadBookmarks, loadedBookmarks } from '../../../state/document/sourceLists';
import { replaceFound } from '../../../state/typing/letterLooks';
import { finishTyping } from '../../../state/typing/typing';
import type { ActionWindow } from '../../../window/appWindow';
import { until } from '../../../window/slices';
import { inScanLines } from '../../textEditing/scans/inScanLines';
import { geomOf } from '../layout/printedPages';
import { takenUp } from '../objects/earlierBoxes';
import { typedOnItsPage } from '../objects/onItsPage';
import { asObject } from '../objects/typeBox';
import { findParagraphs, type ReadPage } from './findParagraphs';

export interface Replaced {
  count: number;
  /** How often the text stands on pictures of pages, where it stays. */
  pictured: number;
  /** The numbers of the pages on which it begins, to go on in another text or on the next page: there it stays. */
  parted: readonly number[];
  /** The numbers of the pages that can't be read, or only in part. */
  unread: readonly number[];
}

const BETWEEN_STEPS_MS = 200;

type Changed = Pick<PageRef, 'textEdits' | 'objects'>;

/** On all pages, in one step. Letters keep their look, and all that was changed before stays changed. */
export async function replaceEverywhere(
  app: ActionWindow,
  sought: SoughtText,
  by: string,
  signal: AbortSignal,
): Promise<Replaced> {
  finishTyping(app);
  // What was added to a page on an earlier day is read with them.
  await until(app, documentState, ({ commentsRead }) => commentsRead);
  signal.throwIfAborted();
  const { pages } = app.get(documentState);
  const replacing: Replacing = { find: occurrencesOf(sought), by, count: 0 };
  const changed = new Map<string, Changed>();
  const unread = new Set<PageRef>();
  const parts = partsOf(sought);
  const parted = new Map<PageRef, readonly [own: Parted, arrived: Parted]>();
  const taken: ExtraBox[] = [];
  let pictured = 0;
  let [done, toldAt] = [0, 0];
  const step = app.track(t('Pages'));
  const pause = createPauses();

  async function takeOver({ page, ...found }: ReadPage) {
    const words = wordsLeft(page);
    if (found.unread && !words.length) unread.add(page);
    pictured += found.pictured + replacing.find(words.map(({ text }) => text).join(' ')).length;
    const arrived = page.objects.flatMap(object =>
      isContinued(object) && object.kind === 'text' ? object.text.replace(/\n\u00a0?/g, ' ') : [],
    );
    parted.set(page, [found.parted, parts(arrived)]);
    const edits = new Map(page.textEdits.map(edit => [edit.id, edit]));
    for (const block of found.blocks) {
      const edit = makeEdit(block, editOf(page, block), { pushes: true });
      const places = replacing.find(edit.text);
      const replaced = replaceFound(edit, block, places, by);
      replacing.count += places.length;
      if (isNoop(replaced, block)) edits.delete(block.key);
      else edits.set(block.key, replaced);
      const wait = pause();
      if (wait) await wait;
    }
    for (const edit of page.textEdits)
      if (isScanEdit(edit)) edits.set(edit.id, replaceInScan(app, page, edit, replacing));
    const tables = await tablesWith(app, page, replacing);
    taken.push(...tables.map(({ taken }) => taken));
    const inTables = new Set(tables.flatMap(({ parts }) => [...parts]));
    const others = inTables.size ? page.objects.filter(object => !inTables.has(object)) : page.objects;
    const objects = await replaceInObjects(app, { ...page, objects: others }, replacing);
    if (found.blocks.length || objects !== page.objects || page.textEdits.some(edit => edits.get(edit.id) !== edit))
      changed.set(page.id, { textEdits: [...edits.values()], objects });
  }

  async function takeOverAll(read: readonly ReadPage[]) {
    // Told so rarely because the window draws each step, which takes longer than to look through a page.
    if (performance.now() - toldAt > BETWEEN_STEPS_MS) {
      step(done, pages.length);
      toldAt = performance.now();
    }
    done += read.length;
    for (const page of read) await takeOver(page);
  }

  await findParagraphs(pages, { source: app.get(sourceLookup), sought, signal, onRead: takeOverAll });
  await loadBookmarks(app);
  signal.throwIfAborted();
  const before = app.get(additions);
  const withTaken = taken.length ? { ...before, boxes: [...before.boxes, ...taken] } : before;
  await loadFacesOf(withTaken.boxes, replacing);
  signal.throwIfAborted();
  const boxes = replaceInExtras(withTaken, replacing, (box, grown) => typedOnItsPage(app, box, grown));
  const { extras } = app.get(documentState);
  const facts = replaceInFacts(extras.info, app.get(loadedBookmarks) ?? [], replacing);
  if (replacing.count)
    changeDraft(app, pages => ({
      pages: changePages(pages, page => changed.get(page.id)),
      additions: boxes,
      extras: { ...extras, ...facts },
    }));
  /** Texts that have come from another page stand above its own. */
  const runsOn = (page: PageRef, at: number) => {
    const [[own, arrived], next] = [parted.get(page) ?? [], parted.get(pages[at + 1] as PageRef) ?? []];
    const within = own && arrived ? runningOn(arrived, own) : 0;
    const onward = [own, arrived].some(one => one && next.some(other => runningOn(one, other)));
    return within > 0 || onward;
  };
  return {
    count: replacing.count,
    pictured,
    parted: pages.flatMap((page, at) => (runsOn(page, at) ? at + 1 : [])),
    unread: pages.flatMap((page, at) => (unread.has(page) ? at + 1 : [])),
  };
}

/** On a scan, a text has the look of the picture. */
function replaceInScan(app: ActionWindow, page: PageRef, edit: TextEdit, replacing: Replacing): TextEdit {
  const text = replaceInText(edit.text, replacing);
  return text === edit.text ? edit : inScanLines(app, page.id, { ...edit, text }).edit;
}

/** The tables of an earlier day that hold the text can be changed from now on: their rows are to grow with it. */
async function tablesWith(app: ActionWindow, page: PageRef, replacing: Replacing) {
  const source = app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page);
  if (!source || !size || !page.objects.some(({ id }) => tableOfPart(id))) return [];
  const geom = geomOf(size, page);
  const tables = tableBoxes(page.objects, page.id, geom).filter(({ box }) =>
    box.cells.flat().some(cell => replacing.find(cell).length),
  );
  if (!tables.length) return [];
  noteParagraphs(app, page, await pageTextBlocks(source, page.pageIndex));
  for (const { parts } of tables)
    await Promise.all(parts.map(part => part.kind === 'text' && loadFaces(part.style, part.spans)));
  return tables.flatMap(({ box }) => takenUp(app, box, geom) ?? []);
}

/** Of the boxes and cells that are to grow with their text. */
async function loadFacesOf(boxes: readonly ExtraBox[], replacing: Replacing) {
  const texts = boxes.flatMap(box => {
    if (box.kind === 'text') return asObject(box, undefined);
    return box.kind === 'table' ? box.cells.flatMap((row, r) => row.map((_, c) => asObject(box, [r, c]))) : [];
  });
  const found = texts.filter(({ text }) => replacing.find(text).length);
  await Promise.all(found.map(({ style, spans }) => loadFaces(style, spans)));
}

async function replaceInObjects(app: ActionWindow, page: PageRef, replacing: Replacing) {
  const { objects } = page;
  const source = app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page);
  const geom = size && geomOf(size, page);
  const arrived = new Set(geom ? arrivedObjects(page, geom) : []);
  const isArrived = (object: AddedText) => arrived.has(object);
  // There, a line feed is only the end of a line.
  const holds = (object: PageRef['objects'][number]): object is AddedText =>
    object.kind === 'text' &&
    replacing.find(isArrived(object) ? object.text.replace(/\n\u00a0?/g, ' ') : object.text).length > 0;
  const texts = new Set(objects.filter(holds));
  if (!texts.size) return objects;
  await Promise.all([...texts, ...arrived].map(({ style, spans }) => loadFaces(style, spans)));
  const blocks = source && [...texts].some(isArrived) ? await pageTextBlocks(source, page.pageIndex) : [];
  return objects.map(object =>
    geom && holds(object) && isArrived(object)
      ? changeArrived(object, reachOf(object, page, blocks, geom), geom, text => replaceSpanned(text, replacing))
      : replaceInObject(object, replacing),
  );
}
