// The lines of the panel, made of what the engine shows of a file and of the order that the file gives its layers.
import { isGone, type LayerEdits, type LayerFacts, type LayerOrderItem } from '../../../core/document/layer';
import { t } from '../../i18n';
import type { ContentConfig } from '../../pdf/opening/engine';
import type { DocumentSource } from '../../pdf/opening/source';

export interface LayerRow {
  key: string;
  /** The id of the layer; empty for a label. */
  id: string;
  name: string;
  depth: number;
  visible: boolean;
  /** The keys of the rows around it, the outermost first. */
  ancestors: readonly string[];
  hasChildren: boolean;
  /** The number of its first page, where other layers of the file have the same name. */
  page?: number;
}

/** What tells it from others. */
export const layerLabel = ({ name, page }: Pick<LayerRow, 'name' | 'page'>) =>
  page ? t('{name} (p. {page})', { name, page }) : name;

/** What a file says of its layers; nothing when it can't be read. */
export interface FileLayers {
  facts: LayerFacts | undefined;
  order: readonly LayerOrderItem[] | null;
  /** The first page of each of those whose name isn't theirs alone, from 0, by layer key. */
  namesakes: ReadonlyMap<string, number>;
}

export function rowsOf(
  { id: sourceId, editorLayerIds }: Pick<DocumentSource, 'id' | 'editorLayerIds'>,
  config: ContentConfig,
  { facts, order }: Pick<FileLayers, 'facts' | 'order'>,
): LayerRow[] {
  const groups = new Map(config);
  // The file's facts leave out the editor's own.
  const left = new Set([...groups.keys()].filter(id => !editorLayerIds.includes(id) && facts?.has(id) !== false));
  const rows: LayerRow[] = [];

  function walk(items: readonly LayerOrderItem[], depth: number, ancestors: readonly string[], path: string) {
    for (const [index, item] of items.entries()) {
      const key = `${path}/${index}`;
      const row = { key, depth, ancestors, hasChildren: item.children.length > 0 };
      if (item.kind === 'label') rows.push({ ...row, id: '', name: item.name, visible: true });
      else if (left.delete(item.key)) {
        const { name, visible } = groups.get(item.key) ?? {};
        rows.push({ ...row, id: item.key, name: name || t('Sans nom'), visible: !!visible });
      } else {
        walk(item.children, depth, ancestors, key);
        continue;
      }
      walk(item.children, depth + 1, [...ancestors, key], key);
    }
  }
  walk(order ?? orderOfEngine(config.getOrder() ?? []), 0, [], sourceId);
  walk([...left].map(asItem), 0, [], `${sourceId}/…`);
  return rows;
}

const asItem = (key: string): LayerOrderItem => ({ kind: 'layer', key, children: [] });

/** A list without a name holds the children of the layer before it. */
function orderOfEngine(entries: readonly unknown[]): LayerOrderItem[] {
  let items: LayerOrderItem[] = [];
  let last: LayerOrderItem | undefined;
  for (const entry of entries) {
    if (typeof entry === 'string') {
      last = asItem(entry);
      items.push(last);
      continue;
    }
    const { name, order = [] } = entry as { name?: string | null; order?: readonly unknown[] };
    const children = orderOfEngine(order);
    if (name) items.push({ kind: 'label', name, children });
    else if (last) last.children = children;
    else items = items.concat(children);
    last = undefined;
  }
  return items;
}

/** Without the layers that the next save takes out of the list. */
export function shownRows(rows: readonly LayerRow[], edits: LayerEdits): LayerRow[] {
  const gone = new Set(rows.flatMap(({ id, key }) => (isGone(edits[id]) ? key : [])));
  const kept = rows.flatMap(row => {
    if (gone.has(row.key)) return [];
    // What was below one of them takes its place.
    const ancestors = row.ancestors.filter(key => !gone.has(key));
    return { ...row, ancestors, depth: row.depth - (row.ancestors.length - ancestors.length) };
  });
  const parents = new Set(kept.flatMap(({ ancestors }) => ancestors));
  return kept.map(row => ({ ...row, hasChildren: parents.has(row.key) }));
}
