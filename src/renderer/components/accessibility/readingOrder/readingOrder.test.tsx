/*
 * Plays the reading order panel and the tagging command in a test window, on small handmade
 * documents. `play` opens a page, gives it zones, marks it as saved and selects the first zone;
 * tests then click and type as a user would and read the zones back from the snapshot. Changes are
 * wrapped in `flushSync`, so that the panel is drawn before the next line looks at it. Where a
 * test needs proof that nothing changed, it compares objects by identity.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { restrict } from '../../../../../test/playWindow';
import type { ReadingZone } from '../../../../core/accessibility/zones/readingZone';
import { createZone } from '../../../../core/accessibility/zones/readingZones';
import { changeZones } from '../../../state/readingZones';
import { finishForSave, hasUnsaved, writtenDocument } from '../../../state/typing/typing';
import { accessibilityFeature } from '../feature';
import { selectZone } from './editZones';
import ReadingOrderPanel from './ReadingOrderPanel';

/** A page with these zones, and its panel, in which the first one is selected. */
async function play(...zones: ReadingZone[]) {
  const played = playDocuments([accessibilityFeature]);
  const { app, open, state } = played;
  await open('/a.pdf', handmade('A'));
  const pageId = state().pages[0]?.id ?? '';
  changeZones(app, pageId, () => zones);
  // Comes after the zones are set, so that giving them does not itself count as unsaved work.
  app.doc.markSaved({ name: 'a.pdf' });
  const panel = draw(app, <ReadingOrderPanel />);
  flushSync(() => selectZone(app, pageId, zones[0] as ReadingZone));
  const find = <Kind extends HTMLElement>(selector: string) => panel.querySelector(selector) as Kind;
  return {
    ...played,
    panel,
    find,
    // Reads the current snapshot unless given another document, such as the one that would be
    // written.
    zones: (document = state().snapshot) => document.extras.readingZones?.[pageId] ?? [],
    // Finds a button by its whole text. A label that no button has clicks nothing, so the test
    // fails only at a later check.
    press: (label: string) =>
      flushSync(() => [...panel.querySelectorAll('button')].find(({ textContent }) => textContent === label)?.click()),
    write(field: HTMLElement, text: string) {
      field.focus();
      // React puts its own `value` property on the field to follow changes. A plain assignment
      // would go through it, and the input event would then seem to bring nothing new; the setter
      // of the prototype goes round it.
      Object.getOwnPropertyDescriptor(Reflect.getPrototypeOf(field), 'value')?.set?.call(field, text);
      flushSync(() => field.dispatchEvent(new Event('input', { bubbles: true })));
    },
  };
}

const logo = createZone([10, 10, 60, 60], 'Figure', 'logo');
const costs = createZone([10, 80, 90, 120], 'Table', 'costs');

test('a description is one step once its field is left, and neither a copy nor a save goes without it', async () => {
  const { app, find, write, zones } = await play(logo);
  const field = find('textarea');
  write(field, 'Le pont');
  write(field, 'Le pont neuf');
  // While the field has the focus, the snapshot lacks the text, but the document to be written has
  // it and counts as unsaved.
  expect([zones()[0]?.alt, zones(app.get(writtenDocument))[0]?.alt, app.get(hasUnsaved)]).toEqual([
    undefined,
    'Le pont neuf',
    true,
  ]);
  // Ends the typing without leaving the field: both writes become one step.
  flushSync(() => void finishForSave(app));
  expect(zones()[0]?.alt).toBe('Le pont neuf');
  write(field, 'Le pont vieux');
  flushSync(() => field.blur());
  // The first undo takes back "vieux" alone; the second takes back "neuf" and all typed before it,
  // down to the very object given at the start.
  flushSync(() => app.doc.undo());
  expect(zones()[0]?.alt).toBe('Le pont neuf');
  flushSync(() => app.doc.undo());
  expect(zones()[0]).toBe(logo);
});

test('a number of rows counts once it is typed: its first digit takes no cells away', async () => {
  const { find, write, zones, press, panel } = await play(costs);
  // Marks the first cell, so that the last check on its header shows whether it outlived the
  // typing.
  press('Cellule d’en-tête');
  const rows = find<HTMLInputElement>('[role=spinbutton]');
  const sizeAfter = async (typed: string) => {
    // Types one more character each time: "12" passes through "1", which must not cut the table
    // down to one row.
    for (let end = 1; end <= typed.length; end++) write(rows, typed.slice(0, end));
    flushSync(() => rows.blur());
    return zones()[0]?.table?.rows;
  };
  // 12 is taken as it is, 0 is refused and leaves 12, and 500 is brought down to 200.
  expect([await sizeAfter('12'), await sizeAfter('0'), await sizeAfter('500')]).toEqual([12, 12, 200]);
  expect(zones()[0]?.table?.cells[0]?.header).toBe(true);
  // Only what is near the view is in the page.
  expect(panel.querySelectorAll('.table-cells button').length).toBeLessThan(100);
});

test('a selection grows over the merged cells that it cuts, and names several scopes as such', async () => {
  const { panel, press, zones, find } = await play(costs);
  const cells = () => [...panel.querySelectorAll<HTMLElement>('.table-cells button')];
  const click = (at: number, shiftKey = false) =>
    flushSync(() => cells()[at]?.dispatchEvent(new MouseEvent('click', { bubbles: true, shiftKey })));
  // Gives the text of each cell, then its row, column, row span and column span: "TD 1 / 2 / 2 /
  // 1" starts in row 1, column 2, and covers two rows.
  const shown = () => cells().map(cell => `${cell.textContent} ${cell.style.gridArea.replaceAll('span ', '')}`);
  const scope = () => find<HTMLSelectElement>('.table-editor > .labelled select');
  const choose = (label: string) =>
    flushSync(() => {
      const option = [...scope().options].find(({ text }) => text === label);
      scope().value = option?.value ?? '';
      scope().dispatchEvent(new Event('change', { bubbles: true }));
    });

  // Of the four cells, 1 and 3 form the right column; merged, they leave three cells.
  click(1);
  click(3, true);
  press('Fusionner');
  expect(shown()).toEqual(['TD 1 / 1 / 1 / 1', 'TD 1 / 2 / 2 / 1', 'TD 2 / 1 / 1 / 1']);
  click(0);
  press('Cellule d’en-tête');
  choose('ligne');
  // The range from the first cell to the merged one covers row 1 only, but the merged cell reaches
  // into row 2. The selection grows to that row and so takes in the third cell too.
  click(1, true);
  press('Cellule d’en-tête');
  // Only the first header had been given "ligne", so the scopes differ and the select says that
  // there are several.
  expect([
    shown()
      .map(cell => cell.slice(0, 2))
      .join(' '),
    scope().selectedOptions[0]?.text,
  ]).toEqual(['TH TH TH', '(plusieurs)']);
  choose('les deux');
  expect(zones()[0]?.table?.cells.map(cell => cell.scope)).toEqual(['Both', 'Both', 'Both']);
});

test('zones leave and change places, each with its own buttons; what is selected stays so', async () => {
  const { panel, zones, press } = await play(logo, costs, createZone([10, 130, 90, 190], 'H1', 'title'));
  const ids = () => zones().map(({ id }) => id);
  const button = (label: string, at: number) => panel.querySelectorAll<HTMLElement>(`[aria-label="${label}"]`)[at];
  // Both clicks go to the third row at the same point. The first moves the title up and leaves the
  // table under the pointer; the second must still move the title, not the table.
  for (const expected of ['logo title costs', 'title logo costs']) {
    // The row has left the pointer after the first click.
    const click = new MouseEvent('click', { bubbles: true, detail: 1, clientX: 5, clientY: 5 });
    flushSync(() => button('Lire plus tôt', 2)?.dispatchEvent(click));
    expect(ids().join(' ')).toBe(expected);
  }
  // Removes the table, which is not selected: the figure stays current, now with rank 2.
  flushSync(() => button('Supprimer la zone', 2)?.click());
  const current = () => panel.querySelector('[aria-current]')?.getAttribute('aria-label');
  expect([ids(), current()]).toEqual([['title', 'logo'], '2. Figure']);
  // Removes the selected figure, after which no row is current.
  flushSync(() => button('Supprimer la zone', 1)?.click());
  expect([ids(), current()]).toEqual([['title'], undefined]);
  press('Retirer toutes les zones');
  // An entry all the same: else the page would have those of its file.
  expect(ids()).toEqual([]);
});

test('« Baliser » asks before the tags of another program are lost, and takes its own back', async () => {
  const { app, open, state, said } = playDocuments([accessibilityFeature]);
  // A structure tree in the catalog makes the file count as already tagged.
  await open('/a.pdf', handmade('A', { catalog: '/StructTreeRoot<</K<</S/Document>>>>' }));
  const before = state().snapshot;
  app.command('tagDocument');
  await answer('déjà balisé par un autre logiciel', 'Annuler');
  // The same object, so cancelling has not even added a step.
  expect(state().snapshot).toBe(before);
  app.command('tagDocument');
  await answer('déjà balisé par un autre logiciel', 'Remplacer');
  await vi.waitFor(() => expect(state().extras).toMatchObject({ tagging: true, tagLayout: true }));
  await vi.waitFor(() => expect(said()).toContain('Document balisé à l’enregistrement'));
  // The tags are now the program's own: no question is answered here, and the command turns
  // tagging off.
  app.command('tagDocument');
  await vi.waitFor(() => expect(state().extras.tagging).toBe(false));
});

test('where the author of a file forbids changes, it gets no tags and no zones', async () => {
  const { app, open, state, said } = playDocuments([accessibilityFeature]);
  await open('/a.pdf', handmade('A'));
  await vi.waitUntil(() => state().commentsRead);
  restrict(app, { modifying: false });
  const before = state().snapshot;
  app.command('tagDocument');
  await vi.waitFor(() => expect(said()).toContain('n’autorise pas « Baliser »'));
  // Calls the state directly, without a button, which shows that the refusal does not depend on
  // the panel.
  changeZones(app, state().pages[0]?.id ?? '', () => [logo]);
  await vi.waitFor(() => expect(said()).toContain('n’autorise pas « Ordre de lecture »'));
  // Neither refused change may leave a new snapshot behind.
  expect(state().snapshot).toBe(before);
});
