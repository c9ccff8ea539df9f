// Loaded with the first search: it measures letters with the object library, which the window starts without.
import { parseExpression, positiveLeaves } from '../../../core/search/searchExpression';
import { splitTerms } from '../../../core/search/splitTerms';
import { withLettersApart } from '../../../core/search/withLettersApart';
import {
  type PageSearch,
  patternsInText,
  searchAnswers,
  searchComments,
  searchExpression,
  searchPatterns,
  searchTerms,
  termsInText,
} from '../../pdf/reading/search';
import type { Asked } from '../../state/search/search';

export { exactFirst } from '../../../core/search/findInPage';
export { badlyRead } from '../../pdf/ocr/badlyRead';
export { beginningAt, readForSearch, scanDocument, searchBookmarks, unreadScans } from '../../pdf/reading/search';
export { textsShown } from '../../pdf/reading/textsShown';

/**
 * Gives the same question in two forms: `search` for the text of a page, `inText` for loose
 * strings such as bookmarks, comments and answers. Patterns take precedence, and the query is then
 * not looked at.
 */
function planInText({ query, choices, patterns, forRedaction }: Asked) {
  const options = forRedaction ? { ...choices, asTyped: true } : choices;
  if (patterns) {
    const { ids, masks } = patterns;
    return { search: searchPatterns(ids, masks), inText: patternsInText(ids, masks), incomplete: false };
  }
  // Without a usable expression the query is searched as plain terms, and `incomplete` tells that
  // operators were asked for but not applied.
  const expression = choices.operators ? parseExpression(query) : undefined;
  const plainTerms = choices.multiple ? splitTerms(query) : [query];
  // Loose strings are matched by terms and not by the expression, so only what it wants found is
  // taken: "commun SAUF commune" gives "commun". Leaves without text give nothing.
  const asked = expression ? positiveLeaves(expression).flatMap(leaf => ('text' in leaf ? leaf.text : [])) : plainTerms;
  const terms = forRedaction ? withLettersApart(asked) : asked;
  return {
    search: expression ? searchExpression(expression, options) : searchTerms(terms, options),
    inText: termsInText(terms, options),
    incomplete: choices.operators && !expression,
  };
}

/** `answersOn` gives those of a page whose fields are to be searched too. */
export function planOf(asked: Asked, answersOn?: Parameters<typeof searchAnswers>[1]) {
  const { search: inPage, inText, incomplete } = planInText(asked);
  const searches = [
    inPage,
    ...(answersOn ? [searchAnswers(inText, answersOn)] : []),
    ...(asked.choices.comments ? [searchComments(inText)] : []),
  ];
  // The searches of a page run together, but `Promise.all` keeps their order: page text, then
  // answers, then comments, whichever ends first. If one fails, the whole page fails.
  const search: PageSearch = async (page, view) => (await Promise.all(searches.map(one => one(page, view)))).flat();
  return { search, inText, incomplete };
}
