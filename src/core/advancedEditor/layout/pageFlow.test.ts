/*
 * Lays out small pages and checks where their text and drawings end up. Content streams written in
 * the tests are read into text blocks, edits stand for what the user changed, and `pageFlow`
 * compares the texts `now` with those `before`: just the difference pushes anything. Some tests
 * read the flow itself, others pass it on to `pushedPage` to see what the page's record keeps.
 * Page space has y growing upwards, so a push of 20 is a positive number in `pushed` but -20 in
 * the y of a `by`. The blocks at the top are shared by many tests, which copy them with a spread
 * where they need another place or text.
 */
import { describe, expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import { NO_FILE_LINKS } from '../../document/fileLinks';
import { type MovedRules, type PageRef, pagesFromSource } from '../../document/pageRef';
import type { Rect } from '../../geometry/geometry';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import { makeEdit } from '../../text/edits/makeEdit';
import type { TextEdit } from '../../text/edits/textEdit';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { feetOf } from './feet';
import { pushedPage } from './flowedPages';
import { type PageFlow, pageFlow } from './pageFlow';

/**
 * An upright page with its origin at the lower left: 842 is its top and 0 its bottom edge. Tests
 * of a raised bottom edge or a turned page bring their own.
 */
const GEOM = { view: [0, 0, 595, 842] as Rect, rotation: 0 };
const ON_PAGE = { links: { links: [], read: [], ...NO_FILE_LINKS }, fields: [] };

/** Three paragraphs, the last of them at the bottom, and the page's number. */
const blocks = textBlocks(
  readPageText(
    pageWith(
      `BT /F 10 Tf 12 TL 100 700 Td (un deux trois quatre) Tj (cinq six) ' 0 -30 Td (sept huit neuf dix onze) Tj (douze) ' ET
       BT /F 10 Tf 12 TL 100 90 Td (treize quatorze quin-) Tj (ze seize) ' ET BT /F 10 Tf 280 30 Td (3 / 12) Tj ET`,
    ),
  ),
);
/**
 * The cast hides a text that isn't found: a changed fixture shows up later, where a test reads
 * `bbox` of undefined.
 */
const named = (text: string) => blocks.find(({ flowText }) => flowText.includes(text)) as (typeof blocks)[number];
const [first, second, last, foot] = [named('un deux'), named('sept'), named('treize'), named('3 / 12')];
const page = pagesFromSource('s', 1)[0] as PageRef;

/**
 * The ids are just the places in the list, as strings, since each obstacle needs one.
 */
const inTheWay = (places: readonly Rect[]) => places.map((rect, at) => ({ id: `${at}`, rect }));

/**
 * The same boxes go into `now` and `before`, so they push nothing by themselves: what differs is
 * the edits. With `before` left empty, all the edits count as made since the editor was opened.
 */
function flowOf(
  edits: TextEdit[],
  { obstacles = [] as Rect[], boxes = {} as Record<string, Rect>, before = [] as TextEdit[] } = {},
) {
  return pageFlow({
    blocks,
    now: { edits, boxes: new Map(Object.entries(boxes)) },
    before: { edits: before, boxes: new Map(Object.entries(boxes)) },
    feet: feetOf(blocks, GEOM, []),
    geom: GEOM,
    obstacles: inTheWay(obstacles),
  });
}

/**
 * The simplest cause of a push: the words of the first paragraph stay as they are, and what
 * follows has to go down by the space added.
 */
const spaced = (spaceAfter: number) => makeEdit(first, undefined, { style: { spaceAfter } });

describe('the text of a page', () => {
  test('moves, and with it what lies on it, but not the number of the page', () => {
    // One highlight lies on two texts, of which one moves and one is a foot. Its quads have to be
    // moved one by one: shifting the whole mark would take it off the page number.
    const highlight = { id: 'h', kind: 'highlight', quads: [second.bbox, foot.bbox] };
    const marked = { ...page, annotations: [highlight], redactions: [second.bbox], textEdits: [spaced(20)] };
    const moved = pushedPage(marked as unknown as PageRef, flowOf([spaced(20)]), ON_PAGE);

    expect(moved.textEdits.map(({ id, style }) => [id, style])).toEqual([
      [first.key, { spaceAfter: 20 }],
      [second.key, { pushed: 20 }],
      [last.key, { pushed: 20 }],
    ]);
    // Down is towards smaller y, so both y of the rectangle lose 20 while x stays.
    const [x1, y1, x2, y2] = second.bbox;
    const down = [x1, y1 - 20, x2, y2 - 20];
    expect(moved.annotations).toMatchObject([{ quads: [down, foot.bbox] }]);
    expect(moved.redactions).toEqual([down]);
  });

  test('goes back once nothing pushes it any more', () => {
    const pushed = [second, last].map(block => makeEdit(block, undefined, { style: { pushed: 20 } }));
    // The space of 20 was there before and is gone now, a change of -20, while the stored push is
    // still 20. Together that is 0, and an edit that held nothing but its push disappears from the
    // record.
    const flow = flowOf(pushed, { before: [spaced(20), ...pushed] });
    expect(pushedPage({ ...page, textEdits: pushed }, flow, ON_PAGE).textEdits).toEqual([]);
  });

  test('makes room for one that has become longer, as wide as that is now', () => {
    const [x1, y1, x2, y2] = second.bbox;
    // Moved 200 to the right, the second paragraph is no longer below the first one's own words.
    // The box given to the first below reaches to x = 500 and two lines of 12 further down, and so
    // comes over it.
    const beside = { ...second, bbox: [x1 + 200, y1, x2 + 200, y2] as Rect };
    const longer = makeEdit(first, undefined, { text: 'un deux '.repeat(20) });
    const [left, low, , high] = first.bbox;
    const { pushed } = pageFlow({
      blocks: [first, beside],
      now: { edits: [longer], boxes: new Map([[first.key, [left, low - 24, 500, high]]]) },
      before: { edits: [], boxes: new Map() },
      feet: new Set(),
      geom: GEOM,
      obstacles: [],
    });
    expect(pushed.get(beside.key)).toBeGreaterThan(10);
  });

  test('leaves its page where the foot has become longer', () => {
    const [x1, y1, x2, y2] = foot.bbox;
    const longer = makeEdit(foot, undefined, { text: 'un deux '.repeat(20) });
    // The foot keeps its place, so the 60 points by which its box grows past the lower edge have
    // to be found above it, where the last paragraph stands.
    const { leaving } = pageFlow({
      blocks,
      now: { edits: [longer], boxes: new Map([[foot.key, [Math.min(x1, 100), y1 - 60, x2, y2]]]) },
      before: { edits: [], boxes: new Map() },
      feet: new Set([foot.key]),
      geom: GEOM,
      obstacles: [],
    });
    expect(leaving.map(({ block }) => block)).toEqual([last]);
  });

  test('stays below a picture for which it has made room before', () => {
    const pushed = makeEdit(second, undefined, { style: { pushed: 50 } });
    // The picture is not among the obstacles here. The 50 survive because they are in `before`
    // too, and the new space adds its 20: 50 + 20 = 70.
    expect(flowOf([spaced(20), pushed], { before: [pushed] }).pushed.get(second.key)).toBe(70);
  });
});

describe('what the page draws among its text', () => {
  const pictureAt = (rect: Rect) => ({ rect, images: [{ key: 'Im0#0', rect }] });
  const PICTURE = pictureAt([100, 200, 300, 400]);
  // Stands around both lines of the second paragraph, whose baselines are at 658 and 646. The list
  // mark is left of the first of these, and the rule at 42 lies between the last paragraph and the
  // page number at 30.
  const TABLE = { rect: [98, 640, 300, 685] as Rect, images: [] };
  const LIST_MARK = { rect: [90, 658, 94, 662] as Rect, images: [] };
  const FOOT_RULE = { rect: [50, 42, 500, 42.5] as Rect, images: [] };
  // Given earlier moves, the edits count as old too, as when a page is opened again after its text
  // was pushed. Otherwise they are new and cause the push themselves.
  const flowWith = (drawings: PrintedDrawing[], edits = [spaced(20)], movedBefore: MovedRules[] = []) =>
    pageFlow({
      blocks,
      drawings,
      movedBefore,
      now: { edits, boxes: new Map() },
      before: { edits: movedBefore.length ? edits : [], boxes: new Map() },
      feet: feetOf(blocks, GEOM, []),
      geom: GEOM,
      obstacles: [],
    });

  // The last column is how far the drawing goes. Undefined means that the flow doesn't list it at
  // all, which is how a drawing that keeps its place comes out.
  test.each([
    ['a table with its text', TABLE, [0, -20]],
    ['a list mark with its paragraph', LIST_MARK, [0, -20]],
    ['a picture far below', PICTURE, [0, -20]],
    ['but not the rule over the number of the page', FOOT_RULE, undefined],
    ['nor a logo beside it', pictureAt([450, 17, 550, 60]), undefined],
  ])('moves: %s', (_, drawing, by) => {
    const flow = flowWith([drawing]);
    expect([flow.pushed.get(second.key), flow.drawings[0]?.by]).toEqual([20, by]);
  });

  test('goes to the next page with the text in it, but for a picture: that stays on its page', () => {
    const atFoot = [98, 74, 300, 104] as Rect;
    const [blue, black] = [
      [0, 0, 1],
      [0, 0, 0],
    ] as const;
    const shapes = [
      { rect: [98, 74, 300, 104] as Rect, color: blue, opacity: 1 },
      { rect: [98, 73.75, 300, 74.25] as Rect, color: black, opacity: 1 },
    ];
    // Another 600 below the second paragraph leaves no room for the last one, which starts at 90.
    // None of its lines stay, so the filled table around it has no text left to hold it here.
    const table = flowWith(
      [{ rect: atFoot, images: [], shapes }, TABLE],
      [spaced(20), makeEdit(second, undefined, { style: { spaceAfter: 600 } })],
    );
    expect(table.leaving).toMatchObject([{ block: last, staying: 0 }]);

    const picture = pictureAt([100, 110, 300, 600]);
    const { drawings } = flowWith([picture], [makeEdit(second, undefined, { style: { spaceAfter: 600 } })]);
    // The picture's lower edge is at 110, so a move of less than 110 down keeps it above the
    // page's edge at 0, though the space asks for 600.
    expect(drawings[0]?.by[1]).toBeGreaterThan(-110);
  });

  test('stays with the heading below it where only the last lines of that one’s text leave', () => {
    const lines = "(un texte qui va presque d’un bord de la page à son autre bord, comme ici) ' ".repeat(8);
    // The long paragraph has eight lines, from 153 down to 69. A push of 40 would put the last at
    // 29, so its end has to leave while its beginning can stay under the heading.
    const shown = textBlocks(
      readPageText(
        pageWith(
          `BT /F 10 Tf 100 410 Td (un deux trois quatre.) Tj ET BT /F 14 Tf 100 180 Td (Un titre) Tj ET
           BT /F 10 Tf 12 TL 100 165 Td ${lines} ET`,
        ),
      ),
    );
    const above = shown[0] as (typeof shown)[number];
    const { leaving, drawings } = pageFlow({
      blocks: shown,
      drawings: [{ ...pictureAt([100, 210, 300, 400]), shapes: [] }],
      now: { edits: [makeEdit(above, undefined, { style: { spaceAfter: 40 } })], boxes: new Map() },
      before: { edits: [], boxes: new Map() },
      feet: new Set(),
      geom: GEOM,
      obstacles: [],
    });
    // More than two lines remain below the heading, so that has no reason to leave, and neither
    // has the picture over it: it goes down by the full 40 and stays here.
    expect(leaving.at(-1)?.staying).toBeGreaterThan(2);
    expect(drawings).toMatchObject([{ by: [0, -40] }]);
    expect(drawings[0]).not.toHaveProperty('goesOn');
  });

  test('leaves the page with the paragraph to which it belongs, as a line over a name does', () => {
    const ruleAt = (y: number): PrintedDrawing => {
      const rect: Rect = [100, y, 180, y + 1];
      return { rect, images: [], shapes: [{ rect, color: [0, 0, 0], opacity: 1 }] };
    };
    // Both rules lie 6 points from a paragraph, one above the last and one below the first. The
    // first goes as far as the last paragraph and names it in `goesWith`; the other moves by the
    // plain 20.
    const [overName, underText] = [ruleAt(last.bbox[3] + 6), ruleAt(first.bbox[1] - 6)];
    const edits = [spaced(20), makeEdit(second, undefined, { style: { spaceAfter: 600 } })];
    const { leaving, drawings, pushed } = flowWith([overName, underText], edits);
    expect(leaving.map(({ block }) => block)).toEqual([last]);
    expect(drawings.map(({ rect, by, goesWith }) => [rect, -by[1], goesWith?.key])).toEqual([
      [overName.rect, pushed.get(last.key), last.key],
      [underText.rect, 20, undefined],
    ]);
  });

  test('is kept where it went the last time, and taken back when nothing pushes it', () => {
    const zone = TABLE.rect;
    const moved = { ...page, textEdits: [spaced(20)], movedRules: [{ zone, by: [0, -20] as const }] };
    expect(pushedPage(moved, flowWith([TABLE], [spaced(20)], moved.movedRules), ON_PAGE).movedRules).toEqual(
      moved.movedRules,
    );
    // This time the record has no earlier move, yet the outcome is the same. A move is counted
    // from where the drawing is printed, so opening the page again gives -20 and not -40.
    const again = pushedPage({ ...page, textEdits: [spaced(20)] }, flowWith([TABLE]), ON_PAGE);
    expect(again.movedRules).toEqual(moved.movedRules);
  });
});

/**
 * Four lines, 12 apart, wide enough to be read as a column. The first word differs from column to
 * column, so that tests can find a block by how its text starts.
 */
const column = (x: number, y: number, words: string) => {
  const line = `(${words} ${'mots '.repeat(7)})`;
  return `BT /F 10 Tf 12 TL ${x} ${y} Td ${line} Tj ${line} ' ${line} ' ${line} ' ET`;
};

test('a table at the foot of a column goes to the top of the next one, and stays there when the editor is opened again', () => {
  const shown = textBlocks(
    readPageText(
      pageWith(
        [
          column(50, 700, 'cinq'),
          column(50, 640, 'neuf'),
          'BT /F 10 Tf 55 90 Td (total) Tj ET',
          column(320, 700, 'sept'),
          column(320, 640, 'huit'),
        ].join(' '),
      ),
    ),
  );
  const rect: Rect = [50, 82, 270, 104];
  const flowWith = (edits: TextEdit[], before: TextEdit[] = [], movedBefore: readonly MovedRules[] = []) =>
    pageFlow({
      blocks: shown,
      drawings: [{ rect, images: [], shapes: [{ rect, color: [0, 0, 1], opacity: 1 }] }],
      movedBefore,
      now: { edits, boxes: new Map() },
      before: { edits: before, boxes: new Map() },
      feet: new Set(),
      geom: GEOM,
      obstacles: [],
    });
  const textOf = (text: string) => shown.find(({ flowText }) => flowText.startsWith(text)) as (typeof shown)[number];
  const edits = [makeEdit(textOf('cinq'), undefined, { style: { spaceAfter: 80 } })];
  const flow = flowWith(edits);
  const [dx, dy] = flow.drawings[0]?.by ?? [0, 0];
  expect(flow.leaving).toEqual([]);
  // The columns start at 50 and 320, hence the 270. The table's top edge comes to where the text
  // of that column had its top, within half a point.
  expect([dx, rect[3] + dy]).toEqual([270, expect.closeTo(textOf('sept').bbox[3], 0)]);
  expect(flow.places.find(({ block }) => block === textOf('total'))?.by).toEqual([dx, expect.closeTo(dy)]);
  // The column's own text has to clear the whole table, which is 104 - 82 = 22 high.
  expect(flow.pushed.get(textOf('sept').key)).toBeGreaterThan(rect[3] - rect[1]);

  const moved = pushedPage({ ...page, textEdits: edits }, flow, ON_PAGE);
  // The result goes in again as both `now` and `before`. Nothing has changed then, so the page
  // must come out equal; any drift would add up each time the editor is opened.
  const again = flowWith([...moved.textEdits], [...moved.textEdits], moved.movedRules);
  expect(pushedPage(moved, again, ON_PAGE)).toEqual(moved);
});

test('a table goes down with the text of its column, and leaves the page with its words, where text comes from the column before', () => {
  const shown = textBlocks(
    readPageText(
      pageWith(
        [
          column(50, 700, 'cinq'),
          column(50, 640, 'neuf'),
          column(50, 130, 'deux'),
          column(320, 700, 'sept'),
          'BT /F 10 Tf 325 90 Td (total) Tj ET',
        ].join(' '),
      ),
    ),
  );
  const blockOf = (text: string) => shown.find(({ flowText }) => flowText.startsWith(text)) as (typeof shown)[number];
  const rect: Rect = [320, 82, 540, 104];
  const { leaving, drawings, asides } = pageFlow({
    blocks: shown,
    drawings: [{ rect, images: [], shapes: [{ rect, color: [0, 0, 1], opacity: 1 }] }],
    now: { edits: [makeEdit(blockOf('cinq'), undefined, { style: { spaceAfter: 80 } })], boxes: new Map() },
    before: { edits: [], boxes: new Map() },
    feet: new Set(),
    geom: GEOM,
    obstacles: [],
  });
  // The paragraph at 130 no longer fits under its column after a push of 80 and goes to the next
  // one. What it pushes down there has no further column to go to, so the words at 90 leave the
  // page together with their table.
  expect([...asides.keys()]).toEqual([blockOf('deux').key]);
  expect(leaving.map(({ block }) => block)).toEqual([blockOf('total')]);
  expect(drawings).toMatchObject([{ leaves: true }]);
});

test('the number of a clause leaves the page with it, though there is room for one more line', () => {
  const [left, , right, high] = last.bbox;
  // A block 20 wide and 10 high, level with the first line of the last paragraph. It needs less
  // height than the two lines beside it, so judged alone it could stay.
  const number = { ...last, key: 'number', flowText: '3.2', lines: last.lines.slice(0, 1) };
  const { leaving } = pageFlow({
    blocks: [...blocks, { ...number, bbox: [left - 40, high - 10, left - 20, high] as Rect }],
    now: { edits: [], boxes: new Map() },
    before: { edits: [], boxes: new Map() },
    feet: feetOf(blocks, GEOM, []),
    geom: GEOM,
    obstacles: inTheWay([[left - 50, high - 26, right, high + 16]]),
  });
  expect(leaving.map(({ block }) => block.flowText).sort()).toEqual(['3.2', last.flowText]);
});

test('a row of a table without rules leaves the page whole: no name stays there without its amount', () => {
  const [left, , right, high] = last.bbox;
  const cell = (text: string, x: number, top = high) => ({
    ...{ ...last, key: text, flowText: text, lines: last.lines.slice(0, 1) },
    bbox: [x, top - 10, x + 40, top] as Rect,
  });
  // Two cells share the line of the last paragraph. The third is 26 higher, so its lower edge is
  // at `high + 16`, above the obstacle that ends at `high + 12`: that row stays.
  const { leaving } = pageFlow({
    blocks: [...blocks, cell('Dupont', left - 60), cell('830,26', right + 20), cell('Durand', left - 60, high + 26)],
    now: { edits: [], boxes: new Map() },
    before: { edits: [], boxes: new Map() },
    feet: feetOf(blocks, GEOM, []),
    geom: GEOM,
    obstacles: inTheWay([[left - 70, high - 26, right + 70, high + 12]]),
  });
  expect(leaving.map(({ block }) => block.flowText).sort()).toEqual(['830,26', 'Dupont', last.flowText]);
});

test('the rule under a header keeps its place when text comes from the page before; one over a paragraph goes down', () => {
  const [left, low, right, high] = first.bbox;
  const header = { ...first, key: 'header', flowText: 'Mairie', bbox: [left, high + 30, right, high + 40] as Rect };
  const ruleAt = (y: number): PrintedDrawing => ({ rect: [left, y, 500, y + 0.5], images: [] });
  // The rule 2 points under the header is missing from the result, as it keeps its place. Those 5
  // above and 5 below the first paragraph go down by the 24 that the arriving text takes.
  const { drawings } = pageFlow({
    blocks: [header, ...blocks],
    drawings: [ruleAt(high + 28), ruleAt(high + 5), ruleAt(low - 5)],
    heads: new Set([header.key]),
    arriving: 24,
    now: { edits: [], boxes: new Map() },
    before: { edits: [], boxes: new Map() },
    feet: feetOf(blocks, GEOM, []),
    geom: GEOM,
    obstacles: [],
  });
  expect(drawings.map(({ rect, by }) => [rect[1], by])).toEqual([
    [high + 5, [expect.closeTo(0), -24]],
    [low - 5, [expect.closeTo(0), -24]],
  ]);
});

describe('words under a black box', () => {
  // Reaches 10 points into each of the two paragraphs, so neither can move without the box, nor
  // the box without both.
  const [left, , right, high] = first.bbox;
  /** Over the end of the first paragraph and the beginning of the second. */
  const box: Rect = [left, second.bbox[3] - 10, right, first.bbox[1] + 10];
  const covered = [first, second].map(({ runs }) => ({ run: runs[0] as string, cover: box }));
  const flowWith = (edits: TextEdit[], drawings: PrintedDrawing[], obstacles: Rect[] = []) =>
    pageFlow({
      blocks,
      drawings,
      covered,
      obstacles: inTheWay(obstacles),
      now: { edits, boxes: new Map() },
      before: { edits: [], boxes: new Map() },
      feet: new Set(),
      geom: GEOM,
    });
  const drawing = { rect: box, images: [] };
  // Gives the moves of the first paragraph, the second and the box, in this order. A box that the
  // flow doesn't list counts as 0.
  const movesIn = ({ places, drawings }: PageFlow) => [
    ...[first, second].map(block => places.find(place => place.block === block)?.by[1]),
    drawings[0]?.by[1] ?? 0,
  ];

  // In the first case the space would move just the second paragraph, so nothing moves. In the
  // second, an obstacle overlaps the first paragraph by 1 point, and all three go down by 5. In
  // the third, the box is no drawing that can move, so the words stay even under the obstacle.
  test.each([
    ['stay where the box can not go with one of them', [spaced(20)], [drawing], [], [0, 0, 0]],
    ['go down with it', [], [drawing], [[left, high - 1, right, high + 16]], [-5, -5, -5]],
    ['stay under what never moves', [], [], [[left, high - 1, right, high + 16]], [0, 0, 0]],
  ] as [string, TextEdit[], PrintedDrawing[], Rect[], number[]][])('%s', (_, edits, drawings, obstacles, moves) => {
    expect(movesIn(flowWith(edits, drawings, obstacles))).toEqual(moves);
  });

  test('take their box along from the background on which both lie', () => {
    const [x, y] = second.bbox;
    const cover: Rect = [x, y, x + 30, y + 10];
    const { drawings, pushed } = pageFlow({
      blocks,
      obstacles: [],
      covered: [{ run: second.runs[0] as string, cover, isPath: true as const }],
      drawings: [{ rect: [50, 80, 500, 750], images: [] }],
      now: { edits: [spaced(20)], boxes: new Map() },
      before: { edits: [], boxes: new Map() },
      feet: feetOf(blocks, GEOM, []),
      geom: GEOM,
    });
    expect(pushed.get(second.key)).toBe(20);
    // One drawing comes out, with the rectangle of the cover and not of the background: the box
    // moves by itself, and the large area behind it stays.
    expect(drawings).toMatchObject([{ rect: cover, by: [0, -20] }]);
  });

  test('never leave their page, where nothing would cover them', () => {
    // The obstacle reaches down to 20 and leaves no room below it. The last paragraph, which isn't
    // covered, leaves; the two under the box have to stay all the same.
    const { leaving } = flowWith([], [drawing], [[left, 20, right, high + 16]]);
    expect(leaving.map(({ block }) => block)).toEqual([last]);
  });
});

test('text that can’t be read goes down as far as its page goes, and never leaves it', () => {
  const { pushed, leaving } = pageFlow({
    blocks: [{ ...last, flowText: '\ufffd'.repeat(9) }],
    now: { edits: [], boxes: new Map() },
    before: { edits: [], boxes: new Map() },
    feet: new Set(),
    geom: { view: [0, 30, 595, 842], rotation: 0 },
    obstacles: inTheWay([[100, 66, 200, 110]]),
  });
  expect(leaving).toEqual([]);
  expect(last.bbox[1] - (pushed.get(last.key) ?? 0)).toBeGreaterThan(30);
});

test('on a page that is turned, text makes room downwards as it is seen', () => {
  const shown = textBlocks(
    readPageText(pageWith('BT /F 10 Tf 0 1 -1 0 300 100 Tm (un) Tj ET BT /F 10 Tf 0 1 -1 0 560 100 Tm (deux) Tj ET')),
  );
  const [above, below] = shown as [(typeof shown)[number], (typeof shown)[number]];
  const flow = pageFlow({
    blocks: shown,
    now: { edits: [], boxes: new Map() },
    before: { edits: [], boxes: new Map() },
    feet: new Set(),
    geom: { view: [0, 0, 595, 842], rotation: 90 },
    // Just above the second one, and as wide.
    obstacles: inTheWay([[500, 90, 570, 200]]),
  });
  // Turned by 90, the page is seen with its x running downwards, so making room is a move of about
  // 21 in x and none in y. The precision of -1 allows a difference of up to 5.
  expect([flow.pushed.get(above.key), flow.places.find(({ block }) => block === below)?.by]).toEqual([
    0,
    [expect.closeTo(21, -1), expect.closeTo(0)],
  ]);
  // At 560 + 21 the text comes too close to the edge at 595 to stay. Its `x` is measured from the
  // left as seen, which is its y of 100 in page space.
  expect(flow.leaving).toMatchObject([{ block: below, x: expect.closeTo(100) }]);
});
