/*
 * Tests the option sections and the options page in a drawn window: when a value is stored, what
 * is shown meanwhile, and how asynchronous platform calls end. Some tests draw a single section;
 * the last two open the whole page, which needs Suspense. The final test also compares the
 * program's texts with the tabs that are really drawn.
 */
import { Suspense } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { readTexts } from '../../../../scripts/texts/rows';
import { type } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import { authorState } from '../../state/comments/author';
import { loadIdentity, saveIdentity } from '../../state/comments/identity';
import { DEFAULT_DOC_OPTIONS, loadDocOptions, saveDocOptions } from '../../state/files/docOptions';
import { backstage, openOptions } from '../../state/frame/frame';
import { useSlice } from '../../window/hooks';
import { DocumentOption } from './DocumentOption';
import { FilesOption } from './fileOptions';
import { IdentityOption } from './IdentityOption';
import OptionsPage from './OptionsPage';
import { PrinterOption, type VirtualPrinter } from './PrinterOption';

// The store is changed after the component was drawn, as another tab would do. A click that wrote
// back the values from the first render would put keepRevisions to its old value.
test('an option is stored at once, and undoes none that another tab has chosen', () => {
  const host = draw(playWindow().app, <DocumentOption />);
  saveDocOptions({ ...DEFAULT_DOC_OPTIONS, keepRevisions: true });
  // flushSync has React finish its updates before the next line reads the store.
  flushSync(() => host.querySelector('input')?.click());
  expect(loadDocOptions()).toMatchObject({ askWebLinks: false, keepRevisions: true });
});

// The initials JMP are derived from the author's name, Jean-Marc Petit, and serve as placeholder
// and as fallback in the example.
test('the line of the stamps is shown as it is typed; without a short identifier it has that of the author', async () => {
  const { app } = playWindow();
  app.set(authorState, { author: 'Jean-Marc Petit' });
  saveIdentity({ stampModel: 'initialsDate' });
  const host = draw(app, <IdentityOption />);
  const field = host.querySelector('[placeholder=JMP]') as HTMLInputElement;
  expect(host.textContent).toContain('Exemple : JMP · ');
  await type(field, 'Urba 2');
  expect([host.textContent, loadIdentity()]).toEqual([
    expect.stringContaining('Exemple : Urba 2 · '),
    { stampModel: 'initialsDate', initials: 'Urba 2' },
  ]);
  // A blank identifier counts as none, so the example returns to the author's initials.
  await type(field, ' ');
  expect(host.textContent).toContain('Exemple : JMP · ');
});

// The number typed passes through an empty field and 3, below the minimum of 5. Trimming at either
// would lose documents for good, so exactly one call is expected, with 30.
test('the recent documents are cut when their number is left, not while it is typed', async () => {
  const recentsChange = vi.fn(async () => []);
  const field = draw(playWindow([], { recentsChange }).app, <FilesOption />).querySelector('input') as HTMLInputElement;
  field.focus();
  for (const text of ['', '3', '30']) await type(field, text);
  field.blur();
  expect(recentsChange.mock.calls).toEqual([[{ kind: 'trim' }, 30]]);
});

// Follows the buttons through four stages: none enabled while the state loads, three once it is
// known, only the profiles during a change, and only the installation after the failure.
test('one change of the printer at a time, after which its state is asked again, also when it has failed', async () => {
  // Replaced when change is called, as the promise hands out its reject function. The test thus
  // decides when the change fails and can look at the buttons before that.
  let fail = (_: Error) => {};
  // The state is answered twice: installed and healthy at first, then null, which stands for a
  // state that could not be determined. Seeing the unknown state proves that it was asked again.
  const printer: VirtualPrinter = {
    state: vi.fn().mockResolvedValueOnce({ installed: true, healthy: true }).mockResolvedValue(null),
    change: () => new Promise((_, reject) => (fail = reject)),
    resident: async () => true,
    setResident: async () => {},
    openProfiles: async () => {},
  };
  const host = draw(playWindow().app, <PrinterOption printer={printer} />);
  const enabled = () => Array.from(host.querySelectorAll('button:not([disabled])'), button => button.textContent);
  expect(enabled()).toEqual([]);

  await vi.waitFor(() => expect(enabled()).toHaveLength(3));
  flushSync(() => host.querySelector('button')?.click());
  expect(enabled()).toEqual(['Profils d’impression…']);
  fail(new Error('Refusé.'));
  await vi.waitFor(() => expect(enabled()).toEqual(['Installer l’imprimante']));
  expect(host.textContent).toMatch(/État inconnu.*Refusé\./);
});

/**
 * Replaces the page by plain text once backstage shows nothing, so that leaving it really unmounts
 * it.
 */
const Screen = () => (useSlice(backstage, ({ shown }) => !!shown) ? <OptionsPage /> : 'Document');

test('a page that was scrolled to its options for signatures can be left', async () => {
  // As new browsers do.
  vi.spyOn(Element.prototype, 'scrollIntoView').mockImplementation(async () => {});
  const { app } = playWindow();
  openOptions(app, 'signatures');
  const host = draw(
    app,
    <Suspense>
      <Screen />
    </Suspense>,
  );
  // The page must have scrolled before it is left, or the test would pass without reaching the
  // case.
  await vi.waitFor(() => expect(Element.prototype.scrollIntoView).toHaveBeenCalled());
  app.set(backstage, { shown: null });
  await vi.waitFor(() => expect(host.textContent).toBe('Document'));
});

// Texts that send the user to a tab of the options must use its present name, in each language.
// Renaming a tab without those texts makes this fail.
test('whoever is sent to the options finds the tab that is named', async () => {
  const { app } = playWindow();
  openOptions(app, 'signatures');
  const host = draw(
    app,
    <Suspense>
      <OptionsPage />
    </Suspense>,
  );
  // The tabs arrive after the lazy page; waiting for one known name avoids collecting an empty
  // list.
  const tabs = await vi.waitFor(() => {
    const found = Array.from(host.querySelectorAll('[role=tab]'), ({ textContent }) => textContent);
    expect(found).toContain('Impression et e-mail');
    return found;
  });
  const rows = readTexts().flatMap(file => file.rows);
  // A row holds one text in its languages, French first. Rows whose French text is a tab give that
  // tab's names in the other languages too.
  const names = rows.filter(([french]) => tabs.includes(french)).flat();
  // Cuts each text after the menu path and drops what stood before the first one. "Fichier ›
  // Options › Documents, puis" leaves "Documents, puis", which is why names are compared with the
  // start only.
  const paths = rows.flat().flatMap(text => text.split(/(?:Fichier|File|Datei|Archivo) › Op\p{L}+ › /u).slice(1));
  // Without this, a pattern that no longer matched would leave nothing to compare, and the next
  // check would pass on an empty list.
  expect(paths).not.toEqual([]);
  expect(paths.filter(path => !names.some(name => path.startsWith(name)))).toEqual([]);
});
