/*
 * Plays the stamps panel and the stamp dialog in a simulated window, with the stamp library kept
 * in a fake IndexedDB and the arrangement of groups in stored JSON. Both stores outlive a single
 * test, so they are set again before each one. The two open functions draw a component and hand
 * back small readers and finders; the tests then type, click or answer a prompt, and compare what
 * is shown with what was stored. Much of this happens asynchronously, hence the waits before many
 * of the checks.
 */
import 'fake-indexeddb/auto';
import { flushSync } from 'react-dom';
import { beforeEach, expect, test, vi } from 'vitest';
import { answer, type } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow, restrict, showPages } from '../../../../test/playWindow';
import type { CustomStamp } from '../../../core/comments/customStamp';
import { changeStamps, loadStampLibrary } from '../../state/stamps/stampLibrary';
import {
  changeStampOrganization,
  loadStampOrganization,
  visibleStandardStamps,
} from '../../state/stamps/stampOrganization';
import { writeStoredJson } from '../../state/storage/storage';
import { toolSettings } from '../../state/tools';
import { StampDialog } from './StampDialog';
import StampsPanel from './StampsPanel';
import { addStamp, createGroup, deleteStamp, renameStamp } from './stampActions';

/**
 * Without a group the key itself is left out, as in a stamp that was never filed.
 */
const stamp = (id: string, label: string, group?: string): CustomStamp => ({
  id,
  label,
  color: [0, 0, 1],
  ...(group && { group }),
});
/**
 * The order counts: the tests take the first as the stamp without a group, and expect the other
 * two once it is deleted.
 */
const STAMPS = [stamp('a', 'VALIDÉ'), stamp('b', 'PAYÉ PAR CB', 'Régie'), stamp('c', 'REÇU EN MAIRIE', 'Accueil')];

/**
 * The aria-label comes first because it names a tile in full; group names are read from their
 * text.
 */
const texts = (root: Element, selector: string) =>
  Array.from(root.querySelectorAll(selector), found => found.ariaLabel ?? found.textContent);

// The arrangement is emptied before the library is filled, so no group, fold or hidden stamp of an
// earlier test reaches the next.
beforeEach(async () => {
  changeStampOrganization(() => ({ groups: [], collapsed: [], hiddenStandard: [] }));
  await changeStamps(() => STAMPS);
});

/**
 * The stamps arrive after the first drawing. The wait for two groups, Accueil and Régie, makes
 * sure that they are there before a test looks for a tile.
 */
async function openPanel() {
  const played = playWindow();
  showPages(played.app, 1);
  const panel = draw(played.app, <StampsPanel />);
  await vi.waitFor(() => expect(panel.querySelectorAll('.stamp-group')).toHaveLength(2));
  const tile = (label: string) => panel.querySelector(`[aria-label="${label}"]`) as HTMLElement;
  // Only tiles whose section isn't hidden are counted, so a folded group keeps its name in groups
  // while its stamps are missing from tiles.
  const shown = () => ({
    tiles: texts(panel, ':not([hidden]) > .stamp-tiles > button'),
    groups: texts(panel, '.stamp-group-name'),
  });
  return { ...played, panel, tile, shown };
}

test('a search unfolds the groups that have what is sought and hides the others, for as long as it lasts', async () => {
  const { panel, shown } = await openPanel();
  const standard = visibleStandardStamps().map(({ label }) => label);
  // Without flushSync the panel might not yet be drawn again when the next line reads it.
  flushSync(() => changeStampOrganization(stored => ({ ...stored, collapsed: ['Accueil', 'Régie'] })));
  expect(shown()).toEqual({ tiles: ['VALIDÉ', ...standard], groups: ['Accueil', 'Régie'] });

  const field = panel.querySelector('input') as HTMLInputElement;
  await type(field, ' paye ');
  // « paye » with blanks around it finds PAYÉ PAR CB in the folded group Régie and the standard
  // stamp PAYÉ: blanks at the ends, case and accents don't count. Accueil has no match, so even
  // its name goes.
  expect(shown()).toEqual({ tiles: ['PAYÉ PAR CB', 'PAYÉ'], groups: ['Régie'] });
  await type(field, 'rien');
  expect([shown().tiles, panel.textContent]).toEqual([[], expect.stringContaining('Aucun tampon de ce nom.')]);
  // The folds come back by themselves, which shows that the search opened the groups without
  // changing the stored arrangement.
  await type(field, '');
  expect(shown().tiles).toEqual(['VALIDÉ', ...standard]);
});

test('groups of two tabs are both kept; a damaged arrangement loses only what is damaged', async () => {
  const key = 'ostrel.tampons.classement';
  const { panel, shown } = await openPanel();
  // Not awaited yet: the promise settles only after the question is answered, and the other tab
  // has to write before that.
  const made = createGroup(STAMPS, STAMPS[0]);
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeTruthy());
  // Another tab, while the question is open.
  writeStoredJson(key, { groups: [{ name: 'Urbanisme', iconId: 7 }, { name: ' ' }, null], hiddenStandard: ['vu', 3] });
  // The blanks around the name are there on purpose; it is stored as « État civil ».
  await answer('Nom du nouveau groupe', 'OK', ' État civil ');
  await made;
  // Urbanisme survives and loses only its iconId, which is a number. The blank name, the null and
  // the 3 are dropped, and the missing collapsed list becomes an empty one.
  expect(loadStampOrganization()).toEqual({
    groups: [{ name: 'Urbanisme' }, { name: 'État civil' }],
    collapsed: [],
    hiddenStandard: ['vu'],
  });
  // Urbanisme is listed though no stamp is in it, and É sorts next to E rather than after Z.
  await vi.waitFor(() => expect(shown().groups).toEqual(['Accueil', 'État civil', 'Régie', 'Urbanisme']));
  expect((await loadStampLibrary())[0]).toMatchObject({ id: 'a', group: 'État civil' });
  expect(panel.textContent).toContain('Rétablir les tampons standard retirés (1)');
});

test('the stamp in hand that is deleted gives way to the first of ours; a name of blanks changes nothing', async () => {
  const { app, tile, said } = await openPanel();
  flushSync(() => tile('VALIDÉ').click());
  expect([app.get(toolSettings), said(), tile('VALIDÉ').getAttribute('aria-pressed')]).toMatchObject([
    { tool: 'stamp', stampId: 'a' },
    'Tampon « VALIDÉ » : cliquez sur la page, ou appuyez sur Entrée, pour l’apposer.',
    'true',
  ]);
  // First half: a name of two blanks is confirmed with OK, and the library must come out the same.
  const renamed = renameStamp(STAMPS[0] as CustomStamp);
  await answer('Nouveau nom du tampon', 'OK', '  ');
  await renamed;
  expect(await loadStampLibrary()).toEqual(STAMPS);

  const deleted = deleteStamp(app, STAMPS[0] as CustomStamp);
  await answer('« VALIDÉ »', 'Supprimer');
  await deleted;
  // The choice falls on the standard stamp « approuve », not on the next one in the user's
  // library.
  expect([app.get(toolSettings).stampId, await loadStampLibrary()]).toEqual(['approuve', STAMPS.slice(1)]);
});

/**
 * Creation goes to the real addStamp unless a test gives its own, so the library and the tool in
 * hand can be checked afterwards. The other actions do nothing.
 */
function openDialog(initial?: CustomStamp, onCreate?: (stamp: CustomStamp) => Promise<void>) {
  const played = playWindow();
  showPages(played.app, 1);
  const { app } = played;
  const onClose = vi.fn();
  const dialog = draw(
    app,
    <StampDialog
      stamps={[]}
      initial={initial}
      pickFile={async () => null}
      onCreate={onCreate ?? (stamp => addStamp(app, stamp))}
      onImportFolder={async () => {}}
      onExport={async () => {}}
      onDelete={async () => {}}
      onClose={onClose}
    />,
  );
  // Looked up again at each call, because the dialog may have been drawn anew since the last one.
  const field = () => dialog.querySelector('input') as HTMLInputElement;
  const button = (label: string) =>
    [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === label) as HTMLButtonElement;
  return { ...played, dialog, field, button, onClose };
}

test('a typed stamp is kept in capitals and taken in hand; one that can’t be kept stays to be tried again', async () => {
  const { app, dialog, field, button } = openDialog();
  await type(field(), '  ');
  expect(button('Créer').disabled).toBe(true);
  await type(field(), ' contrôlé le ');
  flushSync(() => button('Créer').click());
  await vi.waitFor(() => expect(dialog.textContent).toContain('Tampon « CONTRÔLÉ LE » créé.'));
  const made = (await loadStampLibrary()).at(-1);
  // The test types only a name, so the colour and the model come from the dialog. The name has
  // lost its outer blanks and gained capitals.
  expect(made).toMatchObject({ label: 'CONTRÔLÉ LE', color: [0.1, 0.5, 0.2], dynamic: true, model: 'dateTimeAuthor' });
  expect([app.get(toolSettings), field().value]).toMatchObject([{ tool: 'stamp', stampId: made?.id }, '']);

  // This creation is refused. The reason must appear as an alert, and « vu » must stay in the
  // field as it was typed.
  const failing = openDialog(undefined, () => Promise.reject(new Error('Tampons non enregistrés : plein')));
  await type(failing.field(), 'vu');
  flushSync(() => failing.button('Créer').click());
  await vi.waitFor(() => expect(failing.dialog.querySelector('[role=alert]')?.textContent).toContain('plein'));
  expect(failing.field().value).toBe('vu');
});

/**
 * Has an image but no colour, unlike a typed stamp.
 */
const AREA: CustomStamp = {
  id: 'zone',
  label: 'Zone de la page 2',
  image: { format: 'png', base64: 'AA==', width: 9, height: 9 },
};

test('an area of a page only waits for its name', async () => {
  const { field, button, onClose, said } = openDialog(AREA);
  await type(field(), 'Cachet');
  flushSync(() => button('Créer').click());
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  // The name keeps its small letters here, where a typed stamp gets capitals, and black is filled
  // in as the colour.
  expect((await loadStampLibrary()).at(-1)).toEqual({ ...AREA, label: 'Cachet', color: [0, 0, 0] });
  await vi.waitFor(() =>
    expect(said()).toBe('Tampon « Cachet » créé : cliquez sur une page, ou appuyez sur Entrée, pour l’apposer.'),
  );
});

test('where there may be no comment, that is said of a new stamp', async () => {
  const { app, button, onClose, said } = openDialog(AREA);
  // Set after the dialog is drawn but before the click, so the right to annotate has to be read
  // when the stamp is made. No name is typed: the one of the area serves.
  restrict(app, { annotating: false });
  flushSync(() => button('Créer').click());
  await vi.waitFor(() => expect(onClose).toHaveBeenCalled());
  await vi.waitFor(() => expect(said()).toBe('L’auteur de ce document interdit d’y ajouter des commentaires.'));
});
