import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { isOwnStream } from '../../content/pageContent';
import { drawnMarks } from '../../exports/pages/drawnMarks';
import type { UprightPage } from '../../exports/pages/uprightPage';
import { IDENTITY } from '../../geometry/geometry';
import { changeRules } from '../../pageObjects/changeRules';
import { asDict, dictAt, entriesOf, entryAt, inheritedAt, setEntries } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { PDFRef, type PDFStream } from '../../pdf/pdflib';
import { contentStream } from '../../pdf/streams/deflate';
import { findDrawnTables } from '../../tables/findDrawnTables';
import { editableBlocks } from '../../text/edits/writing/printedUnderlines';
import { readPageText } from '../../text/readPageText';
import type { TableBox } from '../additions/advancedExtras';
import { boxObjects, type PageGeom } from './boxObjects';
import { tableBoxes } from './tableBoxes';

const GEOM: PageGeom = { view: [0, 0, 300, 200], rotation: 0 };
const TABLE: TableBox = {
  id: 'ae-table-k1',
  page: 'p',
  kind: 'table',
  x: 20,
  y: 20,
  width: 200,
  height: 40,
  cells: [
    ['Wposte', 'Wprix'],
    ['Wpapier', 'Wsecret'],
  ],
  size: 10,
};
const onPage = async () => {
  const { page, save } = await opened(handmade('A1', { A1text: '<<>> stream ' }));
  return { page: page(0, { objects: boxObjects(TABLE, GEOM) }), save };
};
/** All that a file says, also in strings that are written as numbers. */
const said = (file: { everything(): string }) =>
  file
    .everything()
    .replace(/<((?:[0-9a-f]{2})+)>/gi, (_, hex: string) =>
      (hex.match(/../g) ?? []).map(code => String.fromCharCode(Number.parseInt(code, 16)).replace('\0', '')).join(''),
    );
const tablesIn = async (bytes: Uint8Array) => tableBoxes((await opened(bytes)).page(0).objects, 'p', GEOM);

test('a table comes back from its file, with its rules, also after the page has changed', async () => {
  const { page, save } = await onPage();
  const saved = await save([page]);
  const [found] = await tablesIn(saved.bytes);
  expect(found?.box).toMatchObject({ cells: TABLE.cells, width: 200, height: 40 });
  const again = await opened(saved.bytes);
  const anew = await again.save([again.page(0, { objects: again.page(0).objects.map(object => ({ ...object })) })]);
  expect(anew.picture(1)).toEqual(saved.picture(1));
});

test('what is redacted of a table is nowhere in the file, nor in a cleaned or flattened copy', async () => {
  const { page, save } = await onPage();
  const redacted = await save([{ ...page, redactions: [[125, 140, 215, 160]] }]);
  expect(said(redacted)).toMatch(/Wpapier/);
  expect(said(redacted)).not.toMatch(/Wsecret/);
  for (const options of [{ flatten: { layers: true } as never }, { sanitize: { metadata: true } }]) {
    const copy = await save([page], {}, options);
    expect(copy.everything()).not.toMatch(/OPdfData/);
    expect(copy.pages()[0]).toMatch(/Wsecret/);
  }
});

test('a table of which a name was redacted is text of its page as a whole, with its rules', async () => {
  const { page, save } = await onPage();
  const below = boxObjects({ ...TABLE, id: 'ae-table-k2', y: 100 }, GEOM);
  const { bytes } = await save([{ ...page, objects: [...page.objects, ...below], redactions: [[125, 140, 215, 160]] }]);
  const again = await opened(bytes);
  const { objects } = again.page(0);
  expect(objects.map(({ id }) => id)).toEqual(below.map(({ id }) => id));
  const printed = (await openPdf(bytes)).getPage(0);
  const text = readPageText(printed, isOwnStream);
  expect(editableBlocks(text).map(({ text }) => text)).toEqual(['Wposte', 'Wprix', 'Wpapier']);
  const sheet: UprightPage = { turn: 0, matrix: IDENTITY, view: GEOM.view, unit: 1, width: 300, height: 200 };
  const tables = () => findDrawnTables(drawnMarks(readPageText(printed, isOwnStream), sheet).lines);
  expect(tables()).toMatchObject([{ xs: [20, 120, 220], ys: [180, 160, 140] }]);
  // Once the editor has taken it up.
  await changeRules(printed, { erasedZones: [[20, 140, 220, 180]] });
  expect(tables()).toEqual([]);
});

test('what another program has taken out of a table does not come back', async () => {
  const { page, save } = await onPage();
  const saved = await save([page]);
  expect(said(saved).match(/Wsecret/g)).toHaveLength(2);
  const doc = await openPdf(saved.bytes);
  const forms = dictAt(asDict(inheritedAt(doc.getPage(0).node, 'Resources')), 'XObject');
  for (const [name, form] of entriesOf(forms)) {
    const ref = entryAt(forms, name);
    const { dict } = form as PDFStream;
    if (!(ref instanceof PDFRef) || !entryAt(dict, 'OPdfData')) continue;
    const emptied = await contentStream(doc.context, ['0 0 9 9 re f']);
    const kept = entriesOf(dict).filter(([key]) => !['Length', 'Filter'].includes(key));
    setEntries(emptied.dict, Object.fromEntries(kept));
    doc.context.assign(ref, emptied);
  }
  const changed = await opened(await doc.save());
  expect(changed.page(0).objects).toEqual([]);
  expect(said(await changed.save())).not.toMatch(/Wsecret/);
});
