// Which layers of a file the window shows. The user changes that on the screen alone, in its `contentConfig`.
import { isGone, type LayerEdits } from '../../../core/document/layer';
import { groupBy } from '../../../shared/groupBy';
import type { DocumentSource } from './source';

type WithLayers = Pick<DocumentSource, 'contentConfig' | 'editorLayerIds'>;

/** By layer key: whether it is shown when the file opens. */
export async function layersAtOpening({ pdf }: Pick<DocumentSource, 'pdf'>): Promise<ReadonlyMap<string, boolean>> {
  return new Map(Array.from(await pdf.getOptionalContentConfig(), ([key, { visible }]) => [key, visible]));
}

const layersOf = async ({ contentConfig, editorLayerIds }: WithLayers) =>
  Array.from((await contentConfig.catch(() => null)) ?? []).filter(([key]) => !editorLayerIds.includes(key));

/** The layers that are seen or hidden otherwise than when the file opens. */
export async function changedLayers(source: DocumentSource) {
  const layers = await layersOf(source);
  if (layers.length === 0) return [];
  const initial = await layersAtOpening(source);
  return layers.flatMap(([key, layer]) => (layer.visible === initial.get(key) ? [] : layer));
}

/**
 * Shows the layers of a file as those were from which it was made: they have other keys there. `edits` are the changes
 * that it was made with, by source id.
 */
export async function showLayersAsBefore(
  made: WithLayers,
  before: readonly (WithLayers & Pick<DocumentSource, 'id'>)[],
  edits: Readonly<Record<string, LayerEdits>> = {},
) {
  const layers = await layersOf(made);
  if (layers.length === 0) return;
  const config = await made.contentConfig;
  const former = await Promise.all(
    before.map(async source =>
      (await layersOf(source)).flatMap(([key, { name, visible }]) => {
        const edit = edits[source.id]?.[key];
        return isGone(edit) ? [] : { name: edit?.name?.trim() || name, visible };
      }),
    ),
  );
  const named = groupBy(former.flat(), ({ name }) => name);
  for (const [name, own] of groupBy(layers, ([, layer]) => layer.name)) {
    const were = named.get(name) ?? [];
    for (const [rank, [key, { visible }]] of own.entries()) {
      // Of several with one name, some may have gone with their pages: then one that was hidden hides them all.
      const was = were.length === own.length ? were[rank]?.visible : were.every(layer => layer.visible);
      if (was !== undefined && was !== visible) config.setVisibility(key, was, false);
    }
  }
}
