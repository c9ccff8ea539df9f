import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { setTextEdit } from '../../../core/opening/pageEdits';
import { makeEdit, pageTextBlocks } from '../../pdf/editing/pageEditing';
import { acceptTextsOver } from '../../state/typing/tellTextsOver';
import { textsOver } from '../../state/typing/textsOver';
import { keepChanges } from '../document/keepChanges';
import { save } from '../files/saving/save';

const TWO_LINES = '<<>> stream BT /F 20 Tf 20 150 Td (Le maire) Tj 0 -72 Td (Le tribunal) Tj ET';

test('who saves a text that lies over another is told where, and can’t close before he could read it', async () => {
  const { app, open, state } = playDocuments();
  await open('/a.pdf', handmade('A B', { Btext: TWO_LINES }));
  const [page] = state().pages.slice(1);
  const source = app.doc.source(page?.sourceId ?? '');
  if (!page || !source) throw new Error('no second page');
  const [block] = await pageTextBlocks(source, page.pageIndex);
  if (!block) throw new Error('no paragraph');
  const write = (text: string) =>
    app.doc.update(pages => setTextEdit(pages, page.id, makeEdit(block, undefined, { text })));
  const told = () => app.get(textsOver).map(({ number }) => number);

  write('Le préfet');
  await save(app, 'save');
  expect([told(), await keepChanges(app, 'join')]).toEqual([[], true]);

  write('Le maire\n\n\nLe préfet');
  expect([await keepChanges(app, 'save'), told(), state().dirty]).toEqual([false, [2], false]);
  expect(await keepChanges(app, 'join')).toBe(true);
  acceptTextsOver(app);
  await save(app, 'saveAs');
  expect(told()).toEqual([]);

  write('Le maire\n\n\nLa préfète');
  await save(app, 'save');
  expect(told()).toEqual([2]);
  write('Le préfet');
  expect(told()).toEqual([]);
});
