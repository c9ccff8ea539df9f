import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { withOverlays } from '../../../core/decorations/overlays';
import { ALL_PAGES } from '../../../core/decorations/pageRange';
import type { DocumentSource } from '../../pdf/opening/source';
import { shownOverlays } from '../../state/decorations/decorations';
import { documentState } from '../../state/document/document';
import LayersPanel from './LayersPanel';
import { flatten, mergeInto } from './layerActions';
import type { LayerSection } from './layerSections';

const PLAN = handmade('A', {
  catalog: `/OCProperties<</OCGs[@walls @doors @wires @own @mark]
    /D<</Order[[(Bâti)@walls[@doors]]@walls @own]/OFF[@doors]/Locked[@walls]/RBGroups[[@walls @wires]]>>>>`,
  walls: '<</Type/OCG/Name(Murs)>>',
  doors: '<</Type/OCG/Name(Portes)>>',
  wires: '<</Type/OCG/Name(Câbles)>>',
  own: '<</Type/OCG/Name(objets)/OPdfLayer true>>',
  mark: '<</Type/OCG/Name(filigrane)/OPdfWmOC true>>',
});

async function play(pdf = PLAN, count = 4) {
  const played = playDocuments([]);
  await played.open('/plan.pdf', pdf);
  const host = draw(played.app, <LayersPanel />);
  const source = played.app.get(documentState).sources[0] as DocumentSource;
  const config = await source.contentConfig;
  const keys = new Map(Array.from(config, ([id, { name }]) => [name, id]));
  const lines = () =>
    Array.from(host.querySelectorAll('li'), line => {
      const box = line.querySelector('input');
      return `${line.textContent}${box ? ` ${box.checked ? 'on' : 'off'}${box.disabled ? ' locked' : ''}` : ''}`;
    });
  const press = (label: string) =>
    Array.from(host.querySelectorAll('button'))
      .find(button => (button.getAttribute('aria-label') ?? button.textContent) === label)
      ?.click();
  await vi.waitFor(() => expect(lines()).toHaveLength(count));
  return { ...played, host, source, config, key: (name: string) => keys.get(name) as string, lines, press };
}

test('layers are listed once, as the file arranges them, and shown and hidden unless they are locked', async () => {
  const { lines, press, app } = await play();
  expect(lines()).toEqual(['Bâti', 'Murs on locked', 'Portes off', 'Câbles on']);
  press('Tout masquer');
  await vi.waitFor(() => expect(lines()).toEqual(['Bâti', 'Murs on locked', 'Portes off', 'Câbles off']));
  // Also those that exclude each other.
  press('Rétablir');
  await vi.waitFor(() => expect(lines()).toEqual(['Bâti', 'Murs on locked', 'Portes off', 'Câbles on']));
  press('Tout réduire');
  await vi.waitFor(() => expect(lines()).toEqual(['Bâti', 'Câbles on']));
  expect(app.get(documentState).extras.layerEdits).toBeUndefined();
});

test('layers of joined plans say on which page they are, and what was below a flattened one takes its place', async () => {
  const plans = handmade('A B', {
    A: '/Resources<</Properties<</a @a/b @b>>/Font<</F @font>>>>',
    B: '/Resources<</Properties<</a @c/b @d>>/Font<</F @font>>>>',
    ...{ a: '<</Type/OCG/Name(Cadastre)>>', b: '<</Type/OCG/Name(Noms)>>' },
    ...{ c: '<</Type/OCG/Name(Zones)>>', d: '<</Type/OCG/Name(Noms)>>' },
    catalog: '/OCProperties<</OCGs[@a @b @c @d]/D<</Order[@a[@b]@c[@d]]>>>>',
  });
  const { app, source, config, host, lines, key } = await play(plans);
  expect(lines()).toEqual(['Cadastre on', 'Noms (p. 1) on', 'Zones on', 'Noms (p. 2) on']);
  const indents = () => Array.from(host.querySelectorAll('li'), ({ style }) => style.paddingLeft);
  const [outer, inner] = indents();
  flatten(app, { source, config } as LayerSection, {}, [key('Zones')]);
  await vi.waitFor(() => expect(lines()).toEqual(['Cadastre on', 'Noms (p. 1) on', 'Noms (p. 2) on']));
  expect(indents()).toEqual([outer, inner, outer]);
});

test('an imported page is listed at once, and can be hidden before the save', async () => {
  const { app, lines } = await play();
  const layer = { name: 'Logo', offset: [0, 0], rotation: 0, opacity: 1, keepLayers: false } as const;
  const page = { name: 'papier.pdf', bytes: PLAN, pageCount: 1, pageIndex: 0, pageByPage: false, behind: false };
  app.doc.updateExtras(extras => withOverlays(extras, [{ ...page, range: ALL_PAGES, layer }]));
  await vi.waitFor(() => expect(lines().at(-1)).toBe('Logo on'));
  expect(app.get(shownOverlays)).toHaveLength(1);
  [...document.querySelectorAll('li')].at(-1)?.querySelector('input')?.click();
  await vi.waitFor(() => expect(lines().at(-1)).toBe('Logo off'));
  expect(app.get(shownOverlays)).toEqual([]);
});

test('what is merged is shown with its target until the save, and comes back by undo', async () => {
  const { app, source, config, key, lines, press } = await play();
  const section = {
    source,
    config,
    rows: [],
    initial: new Map(),
    facts: undefined,
    order: null,
    namesakes: new Map(),
  } as LayerSection;
  mergeInto(app, section, {}, [key('Câbles')], key('Portes'));
  await vi.waitFor(() => expect(lines()).toEqual(['Bâti', 'Murs on locked', 'Portes off']));
  expect(config.getGroup(key('Câbles'))?.visible).toBe(false);
  press('Tout afficher');
  await vi.waitFor(() => expect(config.getGroup(key('Câbles'))?.visible).toBe(true));

  flatten(app, section, app.get(documentState).extras.layerEdits?.[source.id] ?? {}, [key('Portes')]);
  await vi.waitFor(() => expect(lines()).toEqual(['Bâti', 'Murs on locked']));
  press('Annuler les fusions et aplatissements');
  await vi.waitFor(() => expect(lines()).toHaveLength(4));
  app.doc.undo();
  expect(app.get(documentState).extras.layerEdits?.[source.id]).toEqual({
    [key('Câbles')]: { mergeInto: key('Portes') },
    [key('Portes')]: { flatten: true },
  });
});
