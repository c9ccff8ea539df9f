// @ts-nocheck
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { test, vi } from 'vitest';
import { playDocuments } from '../../../../../test/playDocuments';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { printedTables } from '../../../pdf/editing/pageObjects';
import { sizeIn } from '../../../pdf/opening/source';
import { additions, editorUi } from '../../../state/advancedEditor/editorUi';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { sourceLookup } from '../../../state/document/document';
import { finishTyping } from '../../../state/typing/typing';
import { textEditingFeature } from '../../textEditing/feature';
import { openParagraph } from '../../textEditing/openParagraph';
import { typeLetters } from '../../textEditing/typeParagraph';
import { replaceEverywhere } from '../changes/replaceEverywhere';
import { finish } from '../closeEditor';
import { advancedEditorFeature } from '../feature';
import { openEditor } from '../openEditor';
import { changeRowsOrColumns } from './changeTables';
import { changeSelected } from '../objects/changeBoxes';
import { convertTable } from './convertTable';

/**
 * The documents and the results both lie under this folder. The variables of the environment
 * choose what runs within it, so that one run can be compared with another by giving OUT a
 * different name.
 */
const ROOT = "/tmp/found18/ledger18"; const DOCS = process.env.DOCS ?? "docs";
const OUT = process.env.OUT ?? 'out/now';
const OPS = (process.env.OPS ?? 'replace,short,row').split(',');
/**
 * The first number counts from zero: '1/4' takes cases 1, 5, 9 and so on, while '4/4' would take
 * none. The default '0/1' takes them all.
 */
const [SHARD, SHARDS] = (process.env.SHARD ?? '0/1').split('/').map(Number);
mkdirSync(`${ROOT}/${OUT}`, { recursive: true });
const docs = readdirSync(`${ROOT}/${DOCS}`).filter(f => f.endsWith('.pdf') && (!process.env.ONLY || new RegExp(process.env.ONLY).test(f)));
/**
 * The operations of one document stand next to each other here, so with three operations and three
 * shards each shard gets a single operation for all documents.
 */
const cases = docs.flatMap(doc => OPS.map(op => [doc, op])).filter((_, at) => at % SHARDS === SHARD);

test.each(cases)('%s %s', async (doc, op) => {
  const { app, open, files, idle, state } = playDocuments([textEditingFeature, advancedEditorFeature], { listFonts: async () => [] });
  const pdf = new Uint8Array(readFileSync(`${ROOT}/${DOCS}/${doc}`));
  await open('/a.pdf', pdf);
  openEditor(app);
  const [page] = state().pages;
  const source = app.get(sourceLookup)(page.sourceId);
  if (op === 'replace' || op === 'short') {
    await app.run('', async app => {
      // The short name has 14 letters and the long one 54, so the same replacement is tried with
      // little and with much text to make room for.
      const by = op === 'short' ? 'Martin et fils' : 'Martin et fils, plomberie et chauffage du Val de Loire';
      await replaceEverywhere(app, { text: 'Martin', matchCase: true }, by, app.signal);
    });
  } else if (op === 'note') {
    const blocks = await pageTextBlocks(source, 0);
    const block = blocks.find(({ flowText }) => /Martin/.test(flowText));
    openParagraph(app, page.id, block);
    // An empty range at the end of the text makes the letters follow it instead of replacing any.
    const { length } = block.flowText;
    typeLetters(app, [length, length], ' et fils, plomberie et chauffage du Val de Loire, facture à revoir');
    finishTyping(app);
  } else {
    const size = sizeIn(source, page);
    const [, , w, h] = size.view;
    const tables = await printedTables(source, 0);
    const blocks = (await pageTextBlocks(source, 0)).filter(({ flowText }) => !/^Journal|^Page|^SARL/.test(flowText));
    // Blocks have their y from the bottom of the page, the zone to convert from its top. That is
    // why the highest edge, taken from the page height, becomes the zone's upper side.
    const low = Math.min(...blocks.map(b => b.bbox[1])) - 3;
    const high = Math.max(...blocks.map(b => b.bbox[3])) + 3;
    await convertTable(app, page.id, [30, h - high, w - 30, h - low]);
    const [table] = app.get(additions).boxes;
    // Without a table the message of the editor is kept as the result, and the case ends without
    // failing.
    if (!table) { writeFileSync(`${ROOT}/${OUT}/${doc}-${op}.none`, app.get(editorUi).message); return; }
    app.set(editorUi, { cell: [3, 0] });
    for (const n of [7, 8, 9]) {
      // Row 3 is chosen anew before each row is added, because the values always go into row 4.
      // Their seven entries follow the order of the columns.
      app.set(editorUi, { cell: [3, 0] });
      changeRowsOrColumns(app, 'addRow');
      changeSelected(app, 'table', table => ({ ...table, cells: table.cells.with(4, table.cells[4].map((_, at) => ['31/12', `E99${n}`, 'Oubli', '1,11', '2,22', '3,33', '4,44'][at])) }));
    }
  }
  await app.get(textFlow).follower?.settle();
  await finish(app);
  app.command('save');
  // The file is compared by identity: as long as it is the very array that was opened, nothing has
  // been saved.
  await vi.waitFor(() => { if (files.get('/a.pdf') === pdf) throw new Error('not saved'); }, { timeout: 60000 });
  await idle();
  writeFileSync(`${ROOT}/${OUT}/${doc.replace('.pdf', '')}-${op}.pdf`, files.get('/a.pdf'));
});
