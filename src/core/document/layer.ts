// The layers of an opened file: its optional-content groups (ISO 32000-1, 8.11). Each goes by its `objectId` there.

export const USAGES = ['view', 'print', 'export'] as const;
export type Usage = (typeof USAGES)[number];
/** Always or never, whatever the state of the layer. */
export type UsageState = 'ON' | 'OFF';

/** The name of a usage in /Usage, which is also its event and its category. */
export const usageEvent = (usage: Usage) => (({ view: 'View', print: 'Print', export: 'Export' }) as const)[usage];

export interface LayerFact extends Partial<Record<Usage, UsageState>> {
  initial: boolean;
  locked: boolean;
}

/** By layer key. */
export type LayerFacts = Map<string, LayerFact>;

export type LayerOrderItem =
  | { kind: 'layer'; key: string; children: LayerOrderItem[] }
  | { kind: 'label'; name: string; children: LayerOrderItem[] };

/** What the user has changed of a layer. A usage that is null follows the layer's state again. */
export interface LayerEdit extends Partial<Record<Usage, UsageState | null>> {
  name?: string;
  /** It is shown when the document opens. */
  initial?: boolean;
  locked?: boolean;
  /** It is made final: true keeps its content, false removes it. */
  flatten?: boolean;
  /** The key of the layer of the same file that takes its content. */
  mergeInto?: string;
}

/** Of one file, by layer key. */
export type LayerEdits = Readonly<Record<string, LayerEdit>>;

/** Whether the next save takes the layer off the list. */
export const isGone = ({ mergeInto, flatten }: LayerEdit = {}) => mergeInto !== undefined || flatten !== undefined;

/** The layer that has the content of this one in the end: it may have been merged into one that was merged in turn. */
export function heirOf(key: string, edits: LayerEdits): string {
  const line = new Set<string>();
  for (let heir = key; !line.has(heir); ) {
    line.add(heir);
    const { flatten, mergeInto } = edits[heir] ?? {};
    if (flatten !== undefined || !mergeInto) return heir;
    heir = mergeInto;
  }
  return key;
}
