// The formulas that users write: "qte * prix - remise". The names of fields stand as they are; a backslash takes what
// follows it into a name.
import { reasonOf } from '../../../shared/reasonOf';
import { t } from '../../i18n';

/** What a field is called now, if it has another name than before. */
export type NameNow = (name: string) => string | undefined;

export type Sign = '+' | '-' | '*' | '/';

export type FormulaNode =
  { num: number } | { field: string } | { neg: FormulaNode } | { op: Sign; left: FormulaNode; right: FormulaNode };

export type Token = { kind: 'operator' | 'name'; value: string } | { kind: 'number'; value: number };

const TOKEN = /(?<operator>[-+*/()])|(?<number>(?:\d*\.)?\d+(?:[eE][-+]?\d+)?)|(?<name>(?:\\.|[^-\s+*/()])+)/gsu;

export const tokenize = (formula: string): Token[] =>
  Array.from(formula.matchAll(TOKEN), ({ groups: { operator, number, name = '' } = {} }) => {
    if (operator) return { kind: 'operator', value: operator };
    return number ? { kind: 'number', value: Number(number) } : { kind: 'name', value: name.replace(/\\(.)/gsu, '$1') };
  });

/** A name as it stands in a formula. */
export const formulaName = (name: string) => name.replace(/[-\s+*/()\\]|^(?=\.?\d)/gu, '\\$&');

/** The formula once fields are called something else; `nameNow` gives nothing for those that aren't. */
export const renameInFormula = (formula: string, nameNow: NameNow) =>
  formula.replace(TOKEN, (written, _operator, _number, name?: string) => {
    const now = name && nameNow(name.replace(/\\(.)/gsu, '$1'));
    return now ? formulaName(now) : written;
  });

/** Fails with what is wrong, for the user to read. */
export function parseFormula(formula: string): FormulaNode {
  const tokens = tokenize(formula);
  let at = 0;

  function take<Operator extends string>(...operators: readonly Operator[]): Operator | undefined {
    const token = tokens[at];
    const found = operators.find(operator => token?.kind === 'operator' && token.value === operator);
    if (found) at++;
    return found;
  }

  function chain<Operator extends Sign>(part: () => FormulaNode, ...operators: readonly Operator[]): FormulaNode {
    let left = part();
    for (let op = take(...operators); op; op = take(...operators)) left = { op, left, right: part() };
    return left;
  }
  const expression = () => chain(term, '+', '-');
  const term = () => chain(factor, '*', '/');

  function factor(): FormulaNode {
    if (take('+')) return factor();
    if (take('-')) return { neg: factor() };
    if (take('(')) {
      const inner = expression();
      if (!take(')')) throw new Error(t('« {v} » attendu', { v: ')' }));
      return inner;
    }
    const token = tokens[at++];
    if (!token) throw new Error(t('Formule incomplète'));
    if (token.kind === 'operator') throw new Error(t('« {v} » inattendu', { v: token.value }));
    return token.kind === 'number' ? { num: token.value } : { field: token.value };
  }

  const tree = expression();
  if (at < tokens.length) throw new Error(t('Formule mal formée'));
  return tree;
}

export function tryParse(formula: string): FormulaNode | null {
  try {
    return parseFormula(formula);
  } catch {
    return null;
  }
}

/** What is wrong with it; null for a formula that can be worked out. */
export function formulaError(formula: string): string | null {
  try {
    parseFormula(formula);
    return null;
  } catch (error) {
    return reasonOf(error);
  }
}

/** The names of the fields that a formula reads, each once, from left to right. */
export function namesIn(node: FormulaNode, names = new Set<string>()): Set<string> {
  if ('field' in node) names.add(node.field);
  else if ('neg' in node) namesIn(node.neg, names);
  else if ('op' in node) {
    namesIn(node.left, names);
    namesIn(node.right, names);
  }
  return names;
}
