import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import { NO_FILE_LINKS } from '../../document/fileLinks';
import { type PageRef, pagesFromSource } from '../../document/pageRef';
import type { Rect } from '../../geometry/geometry';
import { documentFonts } from '../../text/edits/letters/documentFonts';
import { makeEdit } from '../../text/edits/makeEdit';
import { writtenLines } from '../../text/edits/writtenLines';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import { continueTexts } from './continuation';
import { pushedPage } from './flowedPages';
import { partedParagraphs, takeLeavings, withLeavings } from './leavings';
import { pageFlow } from './pageFlow';

const GEOM = { view: [0, 0, 595, 842] as Rect, rotation: 0 };
const ON_PAGE = { links: { links: [], read: [], ...NO_FILE_LINKS }, fields: [] };

test('what a picture pushes off its page goes on on the next one, line by line, with what marks it and its items', async () => {
  const read = pageWith(
    `BT /F 10 Tf 12 TL 100 700 Td (un deux trois quatre) Tj ET
     BT /F 10 Tf 12 TL 100 102 Td (treize quatorze quinze) Tj (seize dix-sept quaran-) ' (te vingt un deux) ' (trois quatre) ' ET`,
  );
  const text = readPageText(read);
  const last = textBlocks(text).at(-1) as ReturnType<typeof textBlocks>[number];
  const [x1, , x2, y2] = last.bbox;
  const note = { id: 'n', kind: 'highlight', quads: [[x1, y2 - 48, x2, y2 - 36]] };
  // Over all of its lines: those that stay keep their mark, and those that leave have one.
  const secret: Rect = [x1, y2 - 48, x2, y2];
  const onVingt: Rect = [x1 + 15, y2 - 34, x1 + 40, y2 - 26];
  const page = {
    ...pagesFromSource('s', 1)[0],
    annotations: [note],
    redactions: [secret, onVingt],
  } as unknown as PageRef;
  const disc = (y: number) => ({ rect: [90, y, 94, y + 4] as Rect, color: [0, 0, 0] as const, opacity: 1 });
  const marks = [104, 80]
    .map(disc)
    .map(shape => ({ rect: shape.rect, images: [], disc: { ...shape, isRound: true as const } }));
  const flow = pageFlow({
    blocks: textBlocks(text),
    drawings: marks,
    now: { edits: [], boxes: new Map() },
    before: { edits: [], boxes: new Map() },
    feet: new Set(),
    geom: GEOM,
    obstacles: [{ id: 'o', rect: [100, 91, 200, 120] }],
  });
  const lines = await writtenLines(text, makeEdit(last, undefined, {}), documentFonts(read.doc), GEOM.view);
  const linesOf = new Map([[last.key, lines ?? []]]);
  const parted = { ...flow, leaving: partedParagraphs(page, flow, linesOf, GEOM) };
  expect(parted.leaving).toMatchObject([{ block: last, staying: 2 }]);

  const lookOf: Parameters<typeof takeLeavings>[2]['lookOf'] = (_, edit, from) => ({
    text: edit.text.slice(from),
    style: { ...DEFAULT_TEXT_STYLE, size: 10 },
    spans: [],
  });
  const { left, leavings } = takeLeavings(pushedPage(page, parted, ON_PAGE), parted, {
    ...{ stood: page, geom: GEOM },
    lookOf,
    linesOf,
  });
  const blank = pagesFromSource('next', 1)[0] as PageRef;
  const next = withLeavings(blank, leavings, continueTexts(leavings.texts, [72, 806]), {
    ...{ geom: GEOM, number: 0, name: 'o' },
  });

  expect(left.textEdits).toMatchObject([
    { id: last.key, text: 'treize quatorze quinze seize dix-sept quaran-', goesOn: true },
  ]);
  expect(next.objects).toMatchObject([{ shape: 'ellipse' }, { kind: 'text', text: 'te vingt un deux\ntrois quatre' }]);
  expect(left.erasedZones).toEqual([marks[1]?.rect]);
  expect([left.annotations.length, next.annotations.length]).toEqual([0, 1]);
  expect(left.redactions).toHaveLength(1);
  // All of its lines, and the one word: its letters are narrower there.
  expect(next.redactions.map(([from, , to]) => [from, to].map(Math.round))).toEqual([
    [100, 181],
    [100, 161],
    [114, 136],
  ]);
});
