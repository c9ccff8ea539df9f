// The layers of the files of a document, as the panel lists them.
import { useEffect, useState } from 'react';
import { groupBy } from '../../../shared/groupBy';
import type { ContentConfig } from '../../pdf/opening/engine';
import { layersAtOpening } from '../../pdf/opening/shownLayers';
import { type DocumentSource, editableDoc } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import { useLayersVersion } from '../../state/viewer/layerVersion';
import { useSlice } from '../../window/hooks';
import { type FileLayers, type LayerRow, rowsOf } from './layerRows';

export interface LayerSection extends FileLayers {
  source: DocumentSource;
  config: ContentConfig;
  rows: readonly LayerRow[];
  /** What is shown when the file opens. */
  initial: ReadonlyMap<string, boolean>;
}

type Facts = Omit<FileLayers, 'namesakes'>;

const factsCache = new WeakMap<DocumentSource, Promise<Facts>>();
const namesakesCache = new WeakMap<DocumentSource, Promise<FileLayers['namesakes']>>();

/** Read once for each file. */
function factsOf(source: DocumentSource): Promise<Facts> {
  const known = factsCache.get(source) ?? readFacts(source);
  factsCache.set(source, known);
  return known;
}

async function readFacts(source: DocumentSource): Promise<Facts> {
  try {
    const { readLayerFacts, readLayerOrder } = await import('../../../core/document/readLayers');
    const doc = await editableDoc(source);
    return { facts: readLayerFacts(doc), order: readLayerOrder(doc) };
  } catch {
    return { facts: undefined, order: null };
  }
}

/** Files that were joined often have layers of the same names: one for each plan. */
async function readNamesakes(source: DocumentSource, config: ContentConfig): Promise<FileLayers['namesakes']> {
  const byName = groupBy([...config], ([, { name }]) => name ?? '');
  const ids = new Set([...byName.values()].flatMap(alike => (alike.length > 1 ? alike.map(([id]) => id) : [])));
  if (!ids.size) return new Map();
  try {
    const { firstPages } = await import('../../../core/layers/firstPages');
    return new Map([...firstPages(await editableDoc(source))].filter(([id]) => ids.has(id)));
  } catch {
    return new Map();
  }
}

function namesakesOf(source: DocumentSource, config: ContentConfig) {
  const known = namesakesCache.get(source) ?? readNamesakes(source, config);
  namesakesCache.set(source, known);
  return known;
}

/** A file that the engine can't tell about has no section. */
async function readSection(source: DocumentSource): Promise<LayerSection[]> {
  const config = await source.contentConfig.catch(() => undefined);
  if (!config) return [];
  const [initial, facts, namesakes] = await Promise.all([
    layersAtOpening(source),
    factsOf(source),
    namesakesOf(source, config),
  ]);
  const rows = rowsOf(source, config, facts);
  return rows.some(({ id }) => id) ? [{ source, config, rows, initial, namesakes, ...facts }] : [];
}

/** Null until the first reading is done. */
export function useLayerSections(): readonly LayerSection[] | null {
  const sources = useSlice(documentState, state => state.sources);
  const version = useLayersVersion();
  const [sections, setSections] = useState<readonly LayerSection[] | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the engine's objects stay the same when layers are shown or hidden
  useEffect(() => {
    let isCurrent = true;
    void Promise.all(sources.map(readSection)).then(read => isCurrent && setSections(read.flat()));
    return () => {
      isCurrent = false;
    };
  }, [sources, version]);
  return sections;
}
