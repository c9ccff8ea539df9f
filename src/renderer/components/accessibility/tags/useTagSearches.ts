import { useRef, useState } from 'react';
import {
  type ContentStyle,
  type ContentStyles,
  type Likeness,
  similarTags,
} from '../../../../core/accessibility/tags/similarTags';
import type { TagFindings, TagNode, TagPath, TagSearch } from '../../../../core/accessibility/tags/tagTree';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { useAppWindow } from '../../../window/hooks';
import { keyOf } from './tagLines';
import type { TagReading } from './tagReading';
import { NOTHING_FOUND } from './tagWords';

/** What is looked for in the tags: those that look like another one, and the content that none of them holds. */
export function useTagSearches(reading: TagReading | null, tell: (sentence: string) => void) {
  const app = useAppWindow();
  const [similar, setSimilar] = useState<{ paths: readonly TagPath[]; at: number } | null>(null);
  const [like, setLike] = useState({ likeness: 'intermediate' as Likeness, font: false, attributes: false });
  const [found, setFound] = useState<TagFindings | null>(null);
  const styles = useRef<{ of: TagReading; known: ContentStyles }>(null);

  async function stylesNow() {
    if (!reading) return new Map();
    if (styles.current?.of !== reading) {
      const entries = (await app.doc.askTags({ kind: 'styles' })) as [string, ContentStyle][];
      styles.current = { of: reading, known: new Map(entries) };
    }
    return styles.current.known;
  }

  return {
    similar,
    like,
    setLike,
    found,
    forgetFound: () => setFound(null),
    forgetSimilar: () => setSimilar(null),

    async findSimilar({ path }: TagNode) {
      const { likeness, font, attributes } = like;
      const filter = font || attributes ? { styles: await stylesNow(), font, attributes } : undefined;
      const paths = similarTags(reading?.tree.kids ?? [], path, likeness, filter);
      // The next one is that which follows the chosen one in the document.
      const at = paths.findIndex(other => keyOf(other) === keyOf(path));
      setSimilar({ paths, at: Math.max(at, 0) });
      tell(t('{n} balise(s) semblable(s), celle-ci comprise.', { n: paths.length }));
    },

    /** The path of the next one, after the last that of the first. */
    nextSimilar(): TagPath | undefined {
      if (!similar) return undefined;
      const at = (similar.at + 1) % similar.paths.length;
      setSimilar({ ...similar, at });
      return similar.paths[at];
    },

    async search(what: TagSearch, inDocument: boolean, pageIndex: number) {
      setFound(null);
      const page = inDocument ? undefined : app.get(documentState).pages[pageIndex];
      const [{ found, count: n }] = (await app.doc.askTags({ kind: 'search', what }, page)) as [TagFindings];
      // A page that is read alone is the first.
      setFound({ found: page ? found.map(({ text }) => ({ page: pageIndex, text })) : found, count: n });
      const where = page ? t('sur la page {n}', { n: pageIndex + 1 }) : t('dans le document');
      tell(n ? t('{n} trouvé(s) {where}.', { n, where }) : NOTHING_FOUND[what]);
    },
  };
}
