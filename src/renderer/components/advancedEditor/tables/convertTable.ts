/*
 * Turns a table printed in the file into an editable table box. convertTable takes a zone traced
 * on the shown page, lets typing and text flow settle, then gathers words, rules and fills from
 * the file and from added objects on the table. The helpers pass between two places that must not
 * be mixed up: where something stands in the file, and where the page shows it once text has
 * moved. For a new table, nothing is cut from the page until one has been recognised; then the
 * texts, the erased zone and the box change together.
 */
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import { extraId, type TableBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { printedTable, ruledTable } from '../../../../core/advancedEditor/additions/printedTable';
import { textsOnTable } from '../../../../core/advancedEditor/additions/textsOnTable';
import { toPageRect } from '../../../../core/advancedEditor/layout/boxObjects';
import { onRowsOf } from '../../../../core/advancedEditor/layout/onRows';
import type { PageFlow } from '../../../../core/advancedEditor/layout/pageFlow';
import type { PlainShape } from '../../../../core/content/plainShapes';
import { changePage } from '../../../../core/document/pageList';
import type { MovedRules, PageRef } from '../../../../core/document/pageRef';
import type { PdfWord } from '../../../../core/exports/pages/exportPage';
import { wordGrid } from '../../../../core/exports/spreadsheet/wordGrid';
import {
  centerOf,
  inflate,
  isInRect,
  moveRect,
  type Rect,
  shareInside,
  unionOf,
} from '../../../../core/geometry/geometry';
import { totalRotation } from '../../../../core/geometry/pageSize';
import { moveAt } from '../../../../core/pageObjects/moveAt';
import { plainSigns } from '../../../../core/pdfFonts/plainSigns';
import { loadFontFace } from '../../../../core/systemFonts/systemFonts';
import type { DrawnTable } from '../../../../core/tables/findDrawnTables';
import type { TextLook } from '../../../../core/text/lines/flow';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import type { PrintedWord } from '../../../../core/text/rewriting/cutZone';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { editOf, makeEdit, pageTextBlocks, wordsInZone, zoneCuts } from '../../../pdf/editing/pageEditing';
import { printedTables, shapesInZone } from '../../../pdf/editing/pageObjects';
import { sizeIn } from '../../../pdf/opening/source';
import { changeDraft, editorUi, laidOutPages, say } from '../../../state/advancedEditor/editorUi';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import { showSettling, withEdit } from '../../../state/typing/textEditing';
import { listFonts, textStyles } from '../../../state/typing/textStyles';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { until } from '../../../window/slices';
import { shownTable } from '../../textEditing/shownTables';
import { stoodAt } from '../layout/carryBoxes';
import { familyOf } from '../letters/familyOf';
import { boxesOn } from '../objects/changeBoxes';
import { earlierBoxes, takeUp } from '../objects/earlierBoxes';
import { selectBox } from '../objects/selectBox';
import { withoutParts } from './withoutParts';

/** In points. */
const LEAST_SIDE = 8;

const heightOf = ([, bottom, , top]: Rect) => top - bottom;

/** Where the rules in a zone of the page as it is shown stand in its file. */
function inFile(zone: Rect, { movedRules = [] }: PageRef): Rect {
  // The stored zone is the place in the file, so it is shifted before it is compared. With a shift
  // of 40 down, a match leads back to a zone 40 higher.
  const moved = movedRules.find(({ zone: from, by }) => shareInside(moveRect(from, by), zone) > 0.5);
  return moved ? moveRect(zone, [-moved.by[0], -moved.by[1]]) : zone;
}

/** A rule or a fill where the page shows it. */
function movedShape(shape: PlainShape, move: MovedRules | undefined): PlainShape {
  if (!move) return shape;
  const [x1, y1, x2, y2] = shape.rect;
  // The corners are moved separately because their shifts can differ. If the lower one goes down
  // by 10 and the upper one stays, a side of 50 becomes 60.
  const [[left, down], [right, up]] = [moveAt([x1, y1], move), moveAt([x2, y2], move)];
  return { ...shape, rect: [x1 + left, y1 + down, x2 + right, y2 + up] };
}

/** The page with the rules around rows that are to leave it, which end above these while the editor is open. */
function withLeavingRows(page: PageRef, { drawings = [] }: Partial<PageFlow> = {}): PageRef {
  // Keyed by the rectangle as text, as equal arrays are not the same key in a Map.
  const open = new Map(
    drawings.flatMap(({ rect, leavingRows }) => (leavingRows ? [[String(rect), leavingRows.parts] as const] : [])),
  );
  const movedRules = page.movedRules?.map(move => {
    const { parts: _, ...whole } = move;
    return open.has(String(move.zone)) ? compact({ ...whole, parts: open.get(String(move.zone)) }) : move;
  });
  return open.size ? compact({ ...page, movedRules }) : page;
}

/** In points: so far beyond its cells, the outer rules of a table may reach. */
const OUTER_RULE = 1;

/** Nobody traces a zone exactly: it has all of a table with rules that is mostly in it, and no text around that. */
function wholeZone(traced: Rect, tables: readonly DrawnTable[], page: PageRef, words: readonly PrintedWord[]): Rect {
  // More than half of the table has to be in the traced zone.
  const area = tables.map(table => shownTable(table, page).area).find(area => shareInside(area, traced) > 0.5);
  if (!area) return traced;
  const around = words.filter(({ x, y }) => !isInRect([x, y], area));
  // The headings of its columns can stand above its rules.
  const isText = around.length > 0 && wordGrid(around).columns.length < 2;
  return isText ? inflate(area, OUTER_RULE) : unionOf(traced, area);
}

/** The texts at the foot of the page over which text from above has pushed a table. */
function feetUnder(traced: Rect, tables: readonly DrawnTable[], page: PageRef, feet: readonly TextBlock[]) {
  // A table that hasn't moved gives an empty list. Foot texts whose centre is in the table's own
  // place in the file are left out, as they are not what it was pushed over.
  const table = tables.map(table => shownTable(table, page)).find(({ area }) => shareInside(area, traced) > 0.5);
  return table?.move ? feet.filter(({ bbox }) => !isInRect(centerOf(bbox), table.inFile)) : [];
}

/**
 * Gives a copy of the page in which the block has no text. An earlier edit of the block is dropped
 * first, so it doesn't end up with two.
 */
const emptied = (page: PageRef, block: TextBlock): PageRef => ({
  ...page,
  textEdits: [...page.textEdits.filter(({ id }) => id !== block.key), makeEdit(block, undefined, { text: '' })],
});

/** The table with rules that has all words of a zone, where the page shows it. */
function tableIn(zone: Rect, tables: readonly DrawnTable[], page: PageRef, words: readonly PdfWord[]) {
  // One word outside the rules is enough to refuse the table; the zone is then read by its words
  // and shapes.
  return tables
    .map(table => ({ ...shownTable(table, page), printed: table }))
    .find(({ area }) => shareInside(area, zone) > 0.99 && words.every(({ x, y }) => isInRect([x, y], area)));
}

/** In the terms of added texts: the font of the page where that is installed, or else a standard one. */
const familiesIn =
  (installed: readonly string[]) =>
  ({ family: like, fontName: baseFont }: TextLook) =>
    familyOf({ like, baseFont }, installed);

/**
 * Goes down into the parts as well, so a word and its pieces keep the same signs.
 */
const withPlainSigns = ({ parts, ...word }: PrintedWord): PrintedWord => ({
  ...word,
  text: plainSigns(word.text),
  ...(parts && { parts: parts.map(withPlainSigns) }),
});

/** Makes a table of one that is printed on a page, in a zone of the page as it is shown. */
export const convertTable = (app: AppWindow, pageId: string, [left, top, right, bottom]: Rect) =>
  app.run(t('Tableau d’origine'), async app => {
    finishTyping(app);
    const page = app.get(documentState).pages.find(({ id }) => id === pageId);
    const source = page && app.get(sourceLookup)(page.sourceId);
    const size = page && sizeIn(source, page);
    const [width, height] = [right - left, bottom - top];
    // A zone under 8 points on either side, such as a slip of 3 by 40, ends here without a
    // message.
    if (!source || !size || width < LEAST_SIDE || height < LEAST_SIDE) return;
    const rotation = totalRotation(size, page.rotation);
    if (rotation) return say(app, t('Tableau d’origine : seulement sur une page droite (non tournée).'));

    const geom = { view: size.view, rotation };
    // In this test, boxes and zone are both measured from the top left of the page, so no
    // conversion is needed yet.
    const earlier = earlierBoxes(page.objects, pageId, geom).map(({ box }) => box);
    const own = [...earlier, ...boxesOn(app, pageId)].find(
      ({ kind, x, y, width, height }) =>
        kind === 'table' && shareInside([x, y, x + width, y + height], [left, top, right, bottom]) > 0.8,
    );
    // Converting again would put a second table over the first. One still among the page's objects
    // is taken up before it is selected.
    if (own) {
      if (earlier.includes(own)) takeUp(app, own, geom);
      selectBox(app, own);
      app.set(editorUi, { tab: 'table' });
      return say(app, t('Ce tableau peut déjà être modifié : cliquez dans une cellule pour écrire.'));
    }
    // From here on the zone is in page space, with y going up.
    const traced = toPageRect(geom, left, top, width, height);
    // The laid out page is read after this wait; before it, the positions could be those of an
    // unfinished flow.
    await app.get(textFlow).follower?.settle();
    // They go with their rows.
    await until(app, documentState, ({ commentsRead }) => commentsRead);
    const laidOut = app.get(laidOutPages).find(({ id }) => id === pageId) ?? page;
    const { flow } = app.get(textFlow).pages.get(pageId) ?? {};
    const shown = withLeavingRows(laidOut, flow);
    const [tables, blocks] = await Promise.all([
      printedTables(source, page.pageIndex),
      pageTextBlocks(source, page.pageIndex),
    ]);
    const feet = feetUnder(
      traced,
      tables,
      shown,
      blocks.filter(({ key }) => flow?.feet.has(key)),
    );
    // A copy used for reading words, so that foot texts under a pushed table are not taken for its
    // cells.
    const withoutFeet = feet.reduce((page, block) => emptied(page, block), shown);
    const tracedWords = await wordsInZone(source, withoutFeet, traced);
    const zone = wholeZone(traced, tables, shown, tracedWords);
    // The words are read a second time because the zone may have grown or shrunk. The answer of
    // listFonts is not kept: the installed families are read from textStyles below.
    const [printedWords, cuts] = await Promise.all([
      wordsInZone(source, withoutFeet, zone),
      zoneCuts(source, shown, zone),
      listFonts(app),
    ]);
    // Limits the shown objects to those stored on the page or among the added boxes.
    const known = new Set([...page.objects, ...boxesOn(app, pageId)].map(({ id }) => id));
    const changeable = shown.objects.filter(({ id }) => known.has(id));
    for (const object of changeable) if (object.kind === 'text') await loadFaces(object.style, object.spans);
    const added = textsOnTable(changeable, zone, printedWords, geom);
    const words = [...printedWords, ...added.words];
    const ruled = tableIn(zone, tables, shown, words);
    // Its outer rules go too, however exactly the zone was traced.
    const printedIn = ruled?.move ? ruled.inFile : ruled ? unionOf(zone, ruled.area) : inFile(zone, shown);
    // Shapes are looked up where they stand in the file, then moved to where the page shows them;
    // the words already come from the shown page.
    const printed = await shapesInZone(source, page.pageIndex, printedIn);
    const move = ruled?.move ?? shown.movedRules?.find(({ zone }) => shareInside(zone, printedIn) > 0.5);
    const familyOf = familiesIn(app.get(textStyles).installed);
    await Promise.all(words.map(({ look }) => look && loadFontFace(familyOf(look), look.bold, look.italic)));
    const parts = {
      // Letters of symbol fonts as others have them.
      words: words.map(withPlainSigns),
      shapes: [...printed.map(shape => movedShape(shape, move)), ...added.shapes],
      familyOf,
    };
    // A table with rules is built along them; otherwise rows and columns have to be found from the
    // words and shapes in the zone.
    const found = ruled ? ruledTable(parts, ruled) : printedTable(parts, zone);
    if (!found) return say(app, t('Aucun tableau reconnu dans la zone : tracez-la autour du texte du tableau.'));
    // The user may have gone on meanwhile.
    finishTyping(app);
    // Prepares the texts without the parts that go into the table. Foot texts are skipped, since
    // they merely lie under it and must stay whole.
    const edits = cuts.flatMap(({ key, cuts }) => {
      const block = blocks.find(block => block.key === key);
      return block && !feet.includes(block)
        ? { block, edit: withoutParts(makeEdit(block, editOf(page, block), {}), block, cuts) }
        : [];
    });
    const { area, ...table } = found;
    const [x1, y1, x2, y2] = area;
    const before = app.get(documentState).beforeDraft?.pages.find(({ id }) => id === pageId);
    // Box coordinates count down from the top of the page: with a view from 0 to 842, an upper
    // edge at 700 gives y 142.
    const here: TableBox = {
      id: extraId('table'),
      kind: 'table',
      page: pageId,
      x: x1 - size.view[0],
      y: size.view[3] - y2,
      width: x2 - x1,
      height: y2 - y1,
      ...table,
      printedIn,
      printedBy: edits.map(({ block }) => block.key),
    };
    // Where the table was before the draft, to tell whether it has grown since. From 100 to 130
    // points it gets push; a difference of up to 1 point doesn't count.
    const stood = ruled
      ? shownTable(ruled.printed, before ?? {}).area
      : stoodAt(app, here, new Set(here.printedBy), geom);
    // What is below has made room for its rows, and would come up again.
    const hasGrown = heightOf(area) > heightOf(stood) + 1;
    const box: TableBox = hasGrown ? { ...here, push: true } : here;
    for (const { block, edit } of edits)
      showSettling(app, pageId, block, edit.text ? edit : compact({ ...edit, style: editOf(shown, block)?.style }));
    // Pairs the shown place of a zone with its stored one by position in the list; a zone without
    // a shown counterpart stands for both.
    const zones = page.redactions.map((zone, at) => [shown.redactions[at] ?? zone, zone] as const);
    const onRows = onRowsOf(box, shown.annotations, zones, geom);
    // Added objects whose text is now in cells leave both the page's objects and the added boxes,
    // or they would appear twice.
    const taken = new Set(added.taken.map(({ id }) => id));
    const stays = ({ id }: { id: string }) => !taken.has(id);
    // Works on the pages and additions handed to it, not on the page read before the waits, so
    // changes made meanwhile are kept. Cut texts, erased zone and new box go in together, so the
    // draft never holds the table without its cuts.
    changeDraft(app, (pages, extras) => ({
      pages: changePage(
        edits.reduce((pages, { block, edit }) => withEdit(pages, pageId, edit, block), pages),
        pageId,
        ({ erasedZones = [], objects }) => ({
          erasedZones: [...erasedZones, printedIn],
          objects: taken.size ? objects.filter(stays) : objects,
        }),
      ),
      additions: {
        ...extras,
        boxes: [...extras.boxes.filter(stays), { ...box, ...onRows, stood }],
      },
    }));
    selectBox(app, box);
    app.set(editorUi, { tab: 'table' });
    say(
      app,
      t(
        'Tableau d’origine converti : {rows} ligne(s), {cols} colonne(s). Onglet Tableau : insérer ou supprimer des lignes et des colonnes.',
        { rows: table.cells.length, cols: table.cells[0]?.length ?? 0 },
      ),
    );
  });
