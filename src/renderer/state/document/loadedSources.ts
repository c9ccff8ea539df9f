import type { Pages } from '../../../core/document/pageList';
import { sourceIdsOf } from '../../../core/document/pageRef';
import type { DocumentSource } from '../../pdf/opening/source';

type Holder = { pages: Pages };

export type LoadedSources = ReturnType<typeof createLoadedSources>;

/** The files that a document has open. Each is ended once no state of the document can come back to it. */
export function createLoadedSources() {
  const loaded = new Map<string, DocumentSource>();
  /** Opened, and not yet part of any state. */
  const waiting = new Set<string>();
  let pinned: readonly string[] = [];
  const known = new WeakMap<Pages, ReadonlySet<string>>();

  function idsOf({ pages }: Holder) {
    const ids = known.get(pages) ?? new Set(sourceIdsOf(pages, loaded.keys()));
    known.set(pages, ids);
    return ids;
  }

  return {
    get: (id: string) => loaded.get(id),
    all: () => [...loaded.values()],
    /** What the pages of a file have stored. */
    zonesIn: (id: string) => loaded.get(id)?.readingZones,

    add(source: DocumentSource) {
      loaded.set(source.id, source);
      waiting.add(source.id);
    },
    /** Says whether any was waiting. */
    stopWaiting() {
      const count = waiting.size;
      waiting.clear();
      return count > 0;
    },
    /** Files that stay, used or not. */
    pin(ids: readonly string[]) {
      pinned = ids;
    },

    /** Gives `before` back when they are the same. */
    usedBy(state: Holder, before: readonly DocumentSource[] = []) {
      const used = [...loaded.values()].filter(({ id }) => idsOf(state).has(id));
      return used.length === before.length && used.every((source, index) => source === before[index]) ? before : used;
    },

    /** Says whether any has ended. */
    keepOnlyFor(states: readonly Holder[]) {
      const before = loaded.size;
      for (const [id, source] of loaded) {
        if (states.some(state => idsOf(state).has(id))) waiting.delete(id);
        else if (!waiting.has(id) && !pinned.includes(id) && loaded.delete(id)) void source.destroy();
      }
      return loaded.size < before;
    },
  };
}
