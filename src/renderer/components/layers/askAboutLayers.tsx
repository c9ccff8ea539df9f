import type { LayerEdits } from '../../../core/document/layer';
import type { AppWindow } from '../../window/appWindow';
import { showPrompt } from '../kit/dialogs/prompts';
import { CombineLayersDialog, type Combining } from './CombineLayersDialog';
import { type LayerProperties, LayerPropertiesDialog } from './LayerPropertiesDialog';
import { editLayers, flatten, mergeInto, setVisible } from './layerActions';
import type { LayerRow } from './layerRows';
import type { LayerSection } from './layerSections';

export async function askForProperties(
  app: AppWindow,
  section: LayerSection,
  edits: LayerEdits,
  { id, name }: LayerRow,
) {
  const { facts, initial, config, source } = section;
  const properties: LayerProperties = {
    name,
    fileName: config.getGroup(id)?.name ?? '',
    facts: facts?.get(id) ?? { initial: initial.get(id) ?? true, locked: false },
    edit: edits[id] ?? {},
  };
  const edit = await showPrompt<LayerProperties['edit'] | null | undefined>(done => (
    <LayerPropertiesDialog {...properties} onApply={done} onClose={() => done(undefined)} />
  ));
  if (edit === undefined) return;
  editLayers(app, source.id, { [id]: edit });
  if (edit?.view) setVisible(section, edits, [id], edit.view === 'ON');
}

export async function askForCombining(
  app: AppWindow,
  section: LayerSection,
  edits: LayerEdits,
  layers: readonly LayerRow[],
  mode: 'merge' | 'flatten',
) {
  const combining = await showPrompt<Combining | undefined>(done => (
    <CombineLayersDialog mode={mode} layers={layers} onCombine={done} onClose={() => done(undefined)} />
  ));
  if (!combining) return;
  const { ids, target } = combining;
  if (target) mergeInto(app, section, edits, ids, target);
  else flatten(app, section, edits, ids);
}
