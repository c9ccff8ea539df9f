import { t } from '../../i18n';
import type { FileHit, FolderSearchResult, PropertyCriterion, StoredProps } from '../fileHits';
import { type IndexQuery, mayAnswer, prepareQuery, searchIndexedContent } from './indexQuery';
import { contentOf } from './indexSettings';
import { contentIn, type KeptFile, type MemoryIndex } from './memoryIndex';

export type MatchesCriteria = (props: StoredProps, criteria: readonly PropertyCriterion[]) => boolean;

/**
 * Gives the hits of each file, so that whoever asks can pause or stop between two. A file that stands in several indexes
 * is searched in the first.
 */
export function* searchIndexes(
  indexes: Iterable<MemoryIndex>,
  query: IndexQuery,
  matches: MatchesCriteria,
): Generator<FileHit[], Required<Pick<FolderSearchResult, 'errors' | 'ignored'>>> {
  const criteria = query.criteria.filter(({ value }) => value.trim());
  const ignored = new Set<string>();
  const met = new Set<string>();
  let withoutProps = 0;

  for (const { settings, files } of indexes) {
    const prepared = prepareQuery(query, settings.stopWords);
    if (!prepared) {
      const message = t('expression incomplète : vérifiez les parenthèses et les opérateurs (& | ^ -)');
      return { errors: [{ name: t('Requête'), message }], ignored: [] };
    }
    for (const word of prepared.ignored) ignored.add(word);
    const parts = {
      bookmarks: query.bookmarks,
      comments: query.comments,
      extras: true,
      metadata: contentOf(settings).metadata,
    };
    const hitsIn = (file: KeptFile) => {
      if (criteria.length && !file.props) {
        withoutProps++;
        return [];
      }
      if (criteria.length && !matches(file.props ?? {}, criteria)) return [];
      if (!prepared.leaves.length) return criteria.length ? [fileHit(file)] : [];
      if (!mayAnswer(prepared, query.mode, file.letters)) return [];
      // The path as it is stored may be a relative one.
      return searchIndexedContent({ ...contentIn(file), location: file.location }, query, prepared, parts);
    };
    for (const [key, file] of files) {
      if (met.has(key)) continue;
      met.add(key);
      yield hitsIn(file);
    }
  }
  const message = t('indexé(s) sans leurs propriétés : régénérez l’index pour les critères');
  const errors = withoutProps ? [{ name: t('{count} fichier(s)', { count: withoutProps }), message }] : [];
  return { errors, ignored: [...ignored] };
}

const fileHit = ({ name, location }: KeptFile): FileHit => ({
  name,
  location,
  pageNumber: null,
  kind: 'file',
  excerpt: { before: '', match: name, after: '' },
});
