import type { PageRef } from '../../../core/document/pageRef';
import type { ContentConfig } from '../opening/engine';
import type { DocumentSource } from '../opening/source';

const bare = new WeakMap<Promise<ContentConfig>, Promise<ContentConfig>>();

/** The layers that the engine draws of a page. What the editor has added is among them, unless the window draws it itself. */
export function contentConfigOf(
  { takenLayer }: Pick<PageRef, 'takenLayer'>,
  source: DocumentSource,
): Promise<ContentConfig> {
  const { contentConfig, editorLayerIds } = source;
  if (!takenLayer) return contentConfig;
  const known = bare.get(contentConfig) ?? contentConfig.then(config => without(config, new Set(editorLayerIds)));
  known.catch(() => {});
  bare.set(contentConfig, known);
  return known;
}

/** A configuration without these layers. It follows the other one in all that the user shows and hides. */
const without = (config: ContentConfig, ids: ReadonlySet<string>): ContentConfig =>
  new Proxy(config, {
    get(target, key) {
      if (key === 'isVisible')
        return (group?: { id?: string }) => !ids.has(group?.id ?? '') && target.isVisible(group as never);
      if (key === Symbol.iterator)
        return function* () {
          for (const [id, group] of target) yield [id, ids.has(id) ? { visible: false } : group];
        };
      const value: unknown = Reflect.get(target, key, target);
      return typeof value === 'function' ? value.bind(target) : value;
    },
  });
