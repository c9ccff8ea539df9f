// Works out where the text of changed pages stands. What it takes is asked of workers, so it comes a little later.
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { type PageGeom, toPageRect } from '../../../../core/advancedEditor/layout/boxObjects';
import { feetOf, headsOf } from '../../../../core/advancedEditor/layout/feet';
import { type EditedText, pageFlow } from '../../../../core/advancedEditor/layout/pageFlow';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { type Rect, shareInside } from '../../../../core/geometry/geometry';
import { displaySize, totalRotation } from '../../../../core/geometry/pageSize';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import { compact } from '../../../../shared/compact';
import { groupBy } from '../../../../shared/groupBy';
import { t } from '../../../i18n';
import { baredTexts } from '../../../pdf/editing/baredTexts';
import { editBox, pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { pageCoveredTexts, pageDrawings } from '../../../pdf/editing/pageObjects';
import { sizeIn } from '../../../pdf/opening/source';
import { readFileLinks } from '../../../pdf/reading/fileLinks';
import { pageLinks } from '../../../pdf/reading/pageLinks';
import { additions } from '../../../state/advancedEditor/editorUi';
import { type FlowedPage, type FlowFollower, sizeKey, textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import { fieldsOn } from '../../../state/forms/fieldEditing';
import { paragraphTyping, textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';
import { linksOn } from '../../links/editing/linksOn';
import { coverMoves } from './coverMoves';
import { loadLeavingFaces } from './leavingLook';
import { correctedTexts, wordMoves } from './wordMoves';

/** Who types faster would only keep the worker busy. */
const PAUSE_MS = 250;

type Obstacles = readonly ExtraBox[];

/** A page on which something has been changed, and how it was. */
interface ChangedPage {
  page: PageRef;
  before: PageRef | undefined;
  obstacles: Obstacles;
}

const NONE: Obstacles = [];

const sameEdits = (edits: readonly TextEdit[], others: readonly TextEdit[]) =>
  edits.length === others.length &&
  edits.every((edit, at) => edit === others[at] || JSON.stringify(edit) === JSON.stringify(others[at]));

/** With what is being typed. */
const changedPages = derive(
  ({ get }) => [
    get(documentState).pages,
    get(documentState).beforeDraft?.pages,
    get(additions).boxes,
    paragraphTyping.pages && get(paragraphTyping.pages),
  ],
  (present, before = present, boxes, typed): readonly ChangedPage[] => {
    const pages: Pages = typed?.(present) ?? present;
    const former = new Map(before.map(page => [page.id, page]));
    const inTheWay = groupBy(
      boxes.filter(({ push }) => push),
      ({ page }) => page,
    );
    return pages.flatMap(page => {
      const old = former.get(page.id);
      const obstacles = inTheWay.get(page.id) ?? NONE;
      const isSame = page === old || sameEdits(page.textEdits, old?.textEdits ?? []);
      return isSame && !obstacles.length ? [] : { page, before: old, obstacles };
    });
  },
);

const unpushed = new WeakMap<TextEdit, TextEdit>();

/** Its box is asked for once, however often it is pushed. */
function withoutPush(edit: TextEdit): TextEdit {
  if (!edit.style?.pushed) return edit;
  const { pushed: _, ...style } = edit.style;
  const result = unpushed.get(edit) ?? compact({ ...edit, style: Object.keys(style).length ? style : undefined });
  unpushed.set(edit, result);
  return result;
}

/** Whatever was corrected in place made no room: a text that does so now, does so for all that it has grown. */
function withoutOwnGrowth(boxes: EditedText['boxes'], now: readonly TextEdit[], before: readonly TextEdit[]) {
  const pushing = new Set(now.flatMap(({ id, pushes }) => (pushes ? id : [])));
  const late = new Set(before.flatMap(({ id, pushes }) => (!pushes && pushing.has(id) ? id : [])));
  return late.size ? new Map([...boxes].filter(([id]) => !late.has(id))) : boxes;
}

async function flowedPage(app: AppWindow, { page, before, obstacles }: ChangedPage): Promise<FlowedPage | undefined> {
  const source = app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page);
  if (!source || !size) return undefined;
  const { pageIndex } = page;
  const geom: PageGeom = { view: size.view, rotation: totalRotation(size, page.rotation) };
  const textOf = async (edits: readonly TextEdit[]): Promise<EditedText> => {
    const boxes = await Promise.all(
      edits.map(async edit => [edit.id, await editBox(source, pageIndex, withoutPush(edit))] as const),
    );
    return { edits, boxes: new Map(boxes.flatMap(([id, box]) => (box ? [[id, box] as [string, Rect]] : []))) };
  };
  const neighbours = [pageIndex - 1, pageIndex + 1].filter(index => source.sizes[index]);
  const [blocks, drawings, covered, now, old, links, ...beside] = await Promise.all([
    pageTextBlocks(source, pageIndex),
    pageDrawings(source, pageIndex),
    pageCoveredTexts(source, pageIndex),
    textOf(page.textEdits),
    textOf(before?.textEdits ?? []),
    pageLinks(source, pageIndex),
    ...neighbours.map(index => pageTextBlocks(source, index)),
  ]);
  // To read them all takes the whole file.
  if (links.length) await readFileLinks(source, pageIndex);

  const feet = feetOf(blocks, geom, beside, drawings);
  const heads = headsOf(blocks, geom, beside);
  const isThere = (drawn: Rect) => !page.erasedZones?.some(zone => shareInside(drawn, zone) > 0.9);
  // The words of a printed table that has become editable still stand there: nothing comes up in their place.
  const taken = new Set(now.edits.flatMap(({ id, text }) => (text ? [] : id)));
  const flowing = blocks.filter(({ key, bbox }) => !taken.has(key) || isThere(bbox));
  const corrected = correctedTexts(source, page, before, blocks, [now, old]);
  const onIt = linksOn(app, page);
  const marked = [
    ...[...onIt.links, ...onIt.foreign.map(({ link }) => link)].map(({ rect }) => rect),
    ...page.annotations.flatMap(comment => ('quads' in comment ? comment.quads : [])),
  ];
  const zones = obstacles.map(({ x, y, width, height }) => toPageRect(geom, x, y, width, height));
  return {
    flow: pageFlow({
      blocks: flowing,
      drawings: drawings.filter(({ rect }) => isThere(rect)),
      covered: covered.filter(({ cover }) => isThere(cover)),
      coverMoves: await coverMoves(corrected, covered, before?.movedRules),
      movedBefore: before?.movedRules,
      now,
      before: { ...old, boxes: withoutOwnGrowth(old.boxes, now.edits, old.edits) },
      heads,
      feet,
      beside,
      geom,
      obstacles: zones,
    }),
    onPage: {
      links: onIt,
      within: await wordMoves(corrected, marked),
      fields: app.get(fieldsOn)(page),
      bared: await baredTexts(source, page, before, blocks, now.boxes),
    },
  };
}

/** What the last answers were for: while a page is the same, so is its flow. */
const answered = new WeakMap<FlowedPage, ChangedPage>();

const isSame = (a: ChangedPage, b: ChangedPage) =>
  a.before === b.before &&
  a.page.annotations === b.page.annotations &&
  a.page.newLinks === b.page.newLinks &&
  a.page.fields === b.page.fields &&
  a.page.size === b.page.size &&
  a.page.rotation === b.page.rotation &&
  sameEdits(a.page.textEdits, b.page.textEdits) &&
  a.obstacles.length === b.obstacles.length &&
  a.obstacles.every((box, at) => box === b.obstacles[at]);

async function workOut(app: AppWindow, changes: readonly ChangedPage[]) {
  const known = app.get(textFlow).pages;
  const pages = new Map<string, FlowedPage>();
  for (const change of changes) {
    const last = known.get(change.page.id);
    const asked = last && answered.get(last);
    const flowed = last && asked && isSame(asked, change) ? last : await flowedPage(app, change);
    if (!flowed) continue;
    await loadLeavingFaces(app, change.page, flowed.flow.leaving);
    answered.set(flowed, change);
    pages.set(change.page.id, flowed);
  }
  const isNew = pages.size !== known.size || [...pages].some(([id, flowed]) => known.get(id) !== flowed);
  if (isNew) app.set(textFlow, { pages });
  await loadBlanks(app, changes);
}

/** Ahead, so that every copy has what no longer fits. */
async function loadBlanks(app: AppWindow, changes: readonly ChangedPage[]) {
  for (const { page } of changes) {
    const { pages, blanks } = app.get(textFlow);
    const size = sizeIn(app.get(sourceLookup)(page.sourceId), page);
    if (!size || !pages.get(page.id)?.flow.leaving.length) continue;
    const shown = displaySize(size, page.rotation);
    if (blanks.has(sizeKey(shown))) continue;
    const { createBlankPdf } = await import('../../../../core/pages/createBlankPdf');
    const bytes = await createBlankPdf(shown.width, shown.height);
    const { pages: loaded } = await app.doc.load([{ name: t('Page blanche'), bytes }]);
    app.doc.keepAhead(loaded);
    const [blank] = loaded;
    if (blank) app.set(textFlow, { blanks: new Map([...app.get(textFlow).blanks, [sizeKey(shown), blank]]) });
  }
}

export function followFlow(app: AppWindow): FlowFollower {
  let done = app.get(changedPages);
  let working: Promise<void> | undefined;
  let pause: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;

  const isSettled = () => app.get(changedPages) === done;

  async function work() {
    while (!isOver && !isSettled()) {
      const changes = app.get(changedPages);
      await workOut(app, changes);
      done = changes;
    }
  }

  function begin() {
    clearTimeout(pause);
    pause = undefined;
    working ??= work().finally(() => {
      working = undefined;
    });
    return working;
  }

  const stop = app.subscribe(() => {
    if (isOver || working || isSettled()) return;
    clearTimeout(pause);
    // Whoever waits for it at the end hears of what fails.
    pause = setTimeout(() => begin().catch(() => {}), app.get(textEditing).typed ? PAUSE_MS : 0);
  });
  return {
    settle: () => (isSettled() && !working ? undefined : begin()),
    stop() {
      isOver = true;
      clearTimeout(pause);
      stop();
    },
  };
}
