// Searches such as: facture ET (2023 OU 2024) SAUF avoir, « bon de commande » & -brouillon, montant 1000..5000
import { byPosition, findInPage, findRangeInPage, type SearchMatch } from './findInPage';
import type { SearchOptions } from './normalize';
import type { PageTextItem } from './prepare';

export type Leaf = { kind: 'term'; text: string } | { kind: 'range'; low: number; high: number };

export type SearchExpression =
  | Leaf
  | { kind: 'not'; expr: SearchExpression }
  | { kind: 'and' | 'or' | 'xor'; left: SearchExpression; right: SearchExpression };

const WORD_OPS = new Map(Object.entries({ ET: '&', AND: '&', OU: '|', OR: '|', SAUF: '-', NOT: '-', '~': '-' }));
const TOKEN = /"([^"]*)"|«([^»]*)»|([&|^()~]|-(?=\S))|([^\s&|^()~"«»]+)/g;
const RANGE = /^(-?\d+(?:[.,]\d+)?)\.\.(-?\d+(?:[.,]\d+)?)$/;

function leafOf(word: string): Leaf {
  const [low, high] =
    RANGE.exec(word)
      ?.slice(1)
      .map(bound => Number(bound.replace(',', '.'))) ?? [];
  return low === undefined || high === undefined ? { kind: 'term', text: word } : { kind: 'range', low, high };
}

/** An operator is its sign. */
const tokenize = (query: string) =>
  Array.from(query.matchAll(TOKEN), ([whole, quoted, inGuillemets, sign, word]): string | Leaf =>
    sign || word
      ? (WORD_OPS.get(whole) ?? sign ?? leafOf(whole))
      : { kind: 'term', text: (quoted ?? inGuillemets ?? '').trim() },
  );

/** Nothing for an empty or incomplete query. From the tightest: not, and (also side by side), exclusive or, or. */
export function parseExpression(query: string): SearchExpression | undefined {
  const tokens = tokenize(query);
  const take = (sign: string) => tokens[0] === sign && !!tokens.shift();
  type Level = () => SearchExpression | undefined;

  const chain = (kind: 'and' | 'or' | 'xor', operand: Level, goesOn: () => boolean) => () => {
    let left = operand();
    while (left && goesOn()) {
      const right = operand();
      left = right && { kind, left, right };
    }
    return left;
  };
  function unary(): SearchExpression | undefined {
    const token = tokens.shift();
    if (typeof token !== 'string') return token?.kind === 'term' && !token.text ? undefined : token;
    const expr = token === '-' ? unary() : token === '(' ? or() : undefined;
    if (token === '-') return expr && { kind: 'not', expr };
    return take(')') ? expr : undefined;
  }
  const and = chain('and', unary, () => take('&') || ![undefined, '|', '^', ')'].some(end => end === tokens[0]));
  const xor = chain('xor', and, () => take('^'));
  const or: Level = chain('or', xor, () => take('|'));

  const expression = or();
  return tokens.length ? undefined : expression;
}

export function holdsExpression(expression: SearchExpression, has: (leaf: Leaf) => boolean): boolean {
  const holds = (part: SearchExpression) => holdsExpression(part, has);
  switch (expression.kind) {
    case 'not':
      return !holds(expression.expr);
    case 'and':
      return holds(expression.left) && holds(expression.right);
    case 'or':
      return holds(expression.left) || holds(expression.right);
    case 'xor':
      return holds(expression.left) !== holds(expression.right);
    default:
      return has(expression);
  }
}

/** The terms that are searched for, and not excluded. */
export function positiveLeaves(expression: SearchExpression, isPositive = true): Leaf[] {
  if (expression.kind === 'not') return positiveLeaves(expression.expr, !isPositive);
  if ('left' in expression)
    return [expression.left, expression.right].flatMap(side => positiveLeaves(side, isPositive));
  return isPositive ? [expression] : [];
}

/** Without the terms to drop; nothing when none is left. */
export function pruneExpression(
  expression: SearchExpression,
  drop: (term: string) => boolean,
): SearchExpression | undefined {
  if (expression.kind === 'not') {
    const expr = pruneExpression(expression.expr, drop);
    return expr && { kind: 'not', expr };
  }
  if (!('left' in expression)) return expression.kind === 'term' && drop(expression.text) ? undefined : expression;
  const [left, right] = [pruneExpression(expression.left, drop), pruneExpression(expression.right, drop)];
  return left && right ? { ...expression, left, right } : (left ?? right);
}

/** A page that satisfies it gives the occurrences of all that it searches for, from the top down. */
export function findExpressionInPage(
  items: readonly PageTextItem[],
  expression: SearchExpression,
  options?: SearchOptions,
) {
  const found = new Map<Leaf, SearchMatch[]>();
  function matchesOf(leaf: Leaf) {
    const matches =
      found.get(leaf) ??
      (leaf.kind === 'term' ? findInPage(items, leaf.text, options) : findRangeInPage(items, leaf.low, leaf.high));
    found.set(leaf, matches);
    return matches;
  }
  if (!holdsExpression(expression, leaf => matchesOf(leaf).length > 0)) return [];

  const places = new Map<string, SearchMatch>();
  for (const match of positiveLeaves(expression).flatMap(matchesOf)) {
    const place = match.rects.map(rect => rect.map(side => side.toFixed(1))).join(';');
    if (!places.has(place)) places.set(place, match);
  }
  return [...places.values()].sort(byPosition);
}
