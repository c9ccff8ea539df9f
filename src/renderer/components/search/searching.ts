// Loaded with the first search: it measures letters with the object library, which the window starts without.
import { parseExpression, positiveLeaves } from '../../../core/search/searchExpression';
import { type PageSearch, searchComments, searchExpression, searchTerms, splitTerms } from '../../pdf/search';
import type { SearchChoices } from '../../state/search';

export { exactFirst } from '../../../core/search/findInPage';
export { scanDocument, searchBookmarks } from '../../pdf/search';

export function planOf(query: string, choices: SearchChoices) {
  const expression = choices.operators ? parseExpression(query) : undefined;
  const plainTerms = choices.multiple ? splitTerms(query) : [query];
  const terms = expression ? positiveLeaves(expression).flatMap(leaf => ('text' in leaf ? leaf.text : [])) : plainTerms;
  const searches = [
    expression ? searchExpression(expression, choices) : searchTerms(terms, choices),
    ...(choices.comments ? [searchComments(terms, choices)] : []),
  ];
  const search: PageSearch = async (page, view) => (await Promise.all(searches.map(one => one(page, view)))).flat();
  return { terms, search, incomplete: choices.operators && !expression };
}
