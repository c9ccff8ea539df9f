import { useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { type } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import type { PrintLayoutSettings } from '../../../../core/printing/settings/layoutSettings';
import { useAppWindow } from '../../../window/hooks';
import { LayoutSections } from './LayoutSections';
import { loadSettings, printPresets, saveSettings, sheetFormats } from './printSettings';

function Sections() {
  const app = useAppWindow();
  const [settings, setSettings] = useState(() => loadSettings(app));
  function change(fields: Partial<PrintLayoutSettings>) {
    saveSettings(app, { ...settings, ...fields });
    // Read back from storage instead of merged in memory, so the controls show what was really
    // kept.
    setSettings(loadSettings(app));
  }
  return <LayoutSections settings={settings} change={change} firstPage={[595, 842]} />;
}

/** The sections in a window whose user opens the files given, one after the other. */
function play(start: Partial<PrintLayoutSettings>, toOpen: string[] = []) {
  // Each pick of a file takes the next text out of toOpen. The array is emptied as it goes, so a
  // test may fill it later, before it presses the import button.
  const { app, files, picks } = playWindow([], {
    openFiles: async () => [{ name: 'a', path: '/a', bytes: new TextEncoder().encode(toOpen.shift()) } as never],
  });
  let host = document.body;
  // Finds a control by the start of its accessible name: its aria-label, else the text of the
  // label around it, else its own text. The first match in the document wins.
  const control = <Control extends HTMLElement>(name: string) =>
    [...host.querySelectorAll<Control>('select, input, button')].find(element =>
      (element.getAttribute('aria-label') ?? (element.closest('label') ?? element).textContent).startsWith(name),
    ) as Control;
  function open(settings: Partial<PrintLayoutSettings>) {
    // Stored before the drawing, because Sections reads the settings only when it is first
    // rendered.
    saveSettings(app, { ...loadSettings(app), ...settings });
    host = draw(app, <Sections />);
  }
  open(start);
  return {
    settings: () => loadSettings(app),
    files,
    picks,
    open,
    // Waits until the element with this role has some text, as import and export finish after the
    // click.
    said: (role: string) => vi.waitUntil(() => host.querySelector(`[role=${role}]`)?.textContent),
    press: (name: string) => flushSync(() => control(name).click()),
    type: (name: string, text: string) => type(control(name), text),
    choose(name: string, entry: string) {
      const list = control<HTMLSelectElement>(name);
      // Matches the visible text, since the values of the sheet list are mere indexes.
      list.value = [...list.options].find(({ text }) => text.startsWith(entry))?.value ?? '';
      flushSync(() => list.dispatchEvent(new Event('change', { bubbles: true })));
    },
  };
}

test('saved settings go to another workstation, where a damaged file changes nothing', async () => {
  const toOpen: string[] = [];
  const { settings, type, press, choose, files, picks, open, said } = play({ layout: 'repeat', columns: 7 }, toOpen);
  await type('Nom', ' Cartes ');
  press('Enregistrer');
  picks.push('/r.json');
  press('Exporter');
  const text = new TextDecoder().decode(await vi.waitUntil(() => files.get('/r.json')));

  // Plays the other workstation: the presets are gone, and only the exported text still has them.
  localStorage.clear();
  open({ layout: 'booklet' });
  // The second text is the same file with an impossible number of columns. The replacement counts
  // on the export writing a space after the colon; without a match, both files would be sound and
  // no alert would come.
  toOpen.push(text, text.replace('"columns": 7', '"columns": 7000000'));
  press('Importer');
  expect(await said('status')).toBe('1 réglage(s) importé(s).');
  press('Importer');
  expect(await said('alert')).toMatch(/^Ce fichier est endommagé : le réglage « Cartes »/);
  choose('Charger', 'Cartes');
  // Looks at the settings in force and at the stored preset: the damaged import must not have
  // replaced the 7 columns brought by the first one.
  expect([settings(), printPresets.load().get('Cartes')]).toMatchObject(
    Array(2).fill({ layout: 'repeat', columns: 7 }),
  );
});

test('a sheet of one’s own gets a name, under which it is in the list', async () => {
  const { settings, type, press, choose } = play({ layout: 'nup' });
  choose('Feuille', 'Personnalisé');
  await type('Largeur', '8,5');
  await type('Nom du format', ' Carte  de visite');
  // Meanwhile, in another tab.
  sheetFormats.keep(['Plan', [600, 900]]);
  // The save has to add to what is stored now, "Plan" included, and not to the list as it was
  // before the other tab wrote.
  press('Enregistrer le format');
  expect([...sheetFormats.load().keys()]).toEqual(['Plan', 'Carte de visite']);
  choose('Feuille', 'A3');
  expect(settings()).toMatchObject({ sheet: 'A3', customName: '' });
  // 8,5 typed in centimetres is stored as 85 mm. The height was never touched, so 29,7 cm is the
  // one the settings already had.
  choose('Feuille', 'Carte de visite (8,5 cm × 29,7 cm)');
  expect(settings()).toMatchObject({ sheet: 'custom', customW: 85, customName: 'Carte de visite' });
});
