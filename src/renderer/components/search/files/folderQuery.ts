// What the dialog lets one choose, and what it asks of the files with it.
import { filledCriteria } from '../../../../core/search/criteria';
import type { PropertyCriterion } from '../../../../core/search/fileHits';
import type { FolderQuery } from '../../../../core/search/searchContent';
import { parseExpression, positiveLeaves } from '../../../../core/search/searchExpression';
import { splitTerms } from '../../../../core/search/splitTerms';
import type { IndexQuery } from '../../../../core/search/textIndex/indexQuery';
import { t } from '../../../i18n';

export const NO_CHOICES = {
  caseSensitive: false,
  wholeWord: false,
  fuzzy: false,
  exactOnTop: false,
  stem: false,
  operators: false,
  bookmarks: true,
  comments: true,
};
export type Choices = typeof NO_CHOICES;

interface Typed {
  query: string;
  choices: Choices;
  criteria: readonly PropertyCriterion[];
  /** Null while files are searched. */
  indexMode: IndexQuery['mode'] | null;
  hasPlace: boolean;
}

/** A sentence where something is lacking for it. */
export function folderQueryOf({ query, choices, criteria, indexMode, hasPlace }: Typed): FolderQuery | string {
  const { caseSensitive, wholeWord, fuzzy, stem, operators, bookmarks, comments } = choices;
  const isBoolean = indexMode ? indexMode === 'boolean' : operators;
  const expression = isBoolean && query.trim() ? parseExpression(query) : undefined;
  if (isBoolean && query.trim() && !expression)
    return t('Expression incomplète : vérifiez les parenthèses et les opérateurs (& | ^ -).');
  const leaves = expression ? positiveLeaves(expression) : [];
  const terms = expression ? leaves.flatMap(leaf => (leaf.kind === 'term' ? leaf.text : [])) : splitTerms(query);
  const asked = filledCriteria(criteria);
  if (!indexMode && !hasPlace) return t('Choisissez d’abord où chercher.');
  if (!terms.length && !leaves.length && !asked.length) return t('Saisissez un mot, ou un critère sur les propriétés.');
  const options = { caseSensitive, wholeWord, fuzzy, ...(stem && { stem }) };
  return { terms, expression, options, bookmarks, comments, criteria: asked };
}
