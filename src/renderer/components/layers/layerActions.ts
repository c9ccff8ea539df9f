import { heirOf, isGone, type LayerEdit, type LayerEdits } from '../../../core/document/layer';
import { compact } from '../../../shared/compact';
import { bumpLayers } from '../../state/viewer/layerVersion';
import type { AppWindow } from '../../window/appWindow';
import type { LayerSection } from './layerSections';

/** What was merged into another layer is shown as that is. */
function followTargets({ config }: LayerSection, edits: LayerEdits) {
  for (const id of Object.keys(edits)) {
    const heir = heirOf(id, edits);
    const target = heir !== id && !isGone(edits[heir]) && config.getGroup(heir);
    if (target) config.setVisibility(id, target.visible, false);
  }
  bumpLayers();
}

/** On the screen alone. Shown by itself, a layer hides those that exclude it. */
export function setVisible(section: LayerSection, edits: LayerEdits, layers: readonly string[], visible: boolean) {
  for (const id of layers) section.config.setVisibility(id, visible, layers.length === 1);
  followTargets(section, edits);
}

/** As the document opens, the locked ones too. */
export function restoreVisibility(section: LayerSection, edits: LayerEdits) {
  for (const [id, visible] of section.initial) {
    if (!isGone(edits[id])) section.config.setVisibility(id, visible, false);
  }
  followTargets(section, edits);
}

/** One step of undo. A layer that is left without changes is no longer among them. */
export function editLayers(app: AppWindow, sourceId: string, patch: Readonly<Record<string, LayerEdit | null>>) {
  app.doc.updateExtras(extras => {
    const ofSource = { ...extras.layerEdits?.[sourceId], ...patch };
    const edits = Object.entries(ofSource).filter((entry): entry is [string, LayerEdit] => hasEntries(entry[1]));
    const { [sourceId]: _, ...others } = extras.layerEdits ?? {};
    const all = edits.length ? { ...others, [sourceId]: Object.fromEntries(edits) } : others;
    return compact({ ...extras, layerEdits: hasEntries(all) ? all : undefined });
  });
}

const hasEntries = (record: object | null | undefined) => !!record && Object.keys(record).length > 0;

export const isLocked = ({ facts }: Pick<LayerSection, 'facts'>, edits: LayerEdits, id: string) =>
  edits[id]?.locked ?? facts?.get(id)?.locked ?? false;

export function flipLock(app: AppWindow, section: LayerSection, edits: LayerEdits, id: string) {
  const locked = !isLocked(section, edits, id);
  const isOfFile = locked === (section.facts?.get(id)?.locked ?? false);
  editLayers(app, section.source.id, { [id]: compact({ ...edits[id], locked: isOfFile ? undefined : locked }) });
}

/** The layers themselves and their content wait for the next save. */
export function mergeInto(
  app: AppWindow,
  section: LayerSection,
  edits: LayerEdits,
  ids: readonly string[],
  target: string,
) {
  const patch = Object.fromEntries(ids.map(id => [id, { ...edits[id], mergeInto: target }]));
  editLayers(app, section.source.id, patch);
  followTargets(section, { ...edits, ...patch });
}

export function flatten(app: AppWindow, section: LayerSection, edits: LayerEdits, ids: readonly string[]) {
  const isVisible = (id: string) => !!section.config.getGroup(id)?.visible;
  const patch = Object.fromEntries(ids.map(id => [id, { ...edits[id], flatten: isVisible(id) }]));
  editLayers(app, section.source.id, patch);
}

export function takeBackCombining(app: AppWindow, { source }: LayerSection, edits: LayerEdits) {
  const without = ({ mergeInto: _, flatten: __, ...edit }: LayerEdit) => edit;
  editLayers(app, source.id, Object.fromEntries(Object.entries(edits).map(([id, edit]) => [id, without(edit)])));
}
