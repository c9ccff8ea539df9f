// Arithmetic that the author of a form wrote himself, in JavaScript: fields and numbers, variables, conditions and a few
// functions. It is read into steps of our own, which can do nothing but calculate. Whatever else stands in a script
// makes it unreadable as a whole.
import { unescaped } from '../formats/scriptCall';
import { AF_NAMES, type Operation } from './operations';

export type ScriptNode =
  | { num: number }
  | { text: string }
  | { field: string }
  | { variable: string }
  | { neg: ScriptNode }
  | { not: ScriptNode }
  | { op: string; left: ScriptNode; right: ScriptNode }
  | { test: ScriptNode; yes: ScriptNode; no: ScriptNode }
  | { call: string; with: readonly ScriptNode[] }
  | { kind: Operation; fields: readonly string[] };

export type ScriptStep =
  { set: string; to: ScriptNode } | { test: ScriptNode; yes: readonly ScriptStep[]; no: readonly ScriptStep[] };

/** The variable that becomes the field's value. */
export const RESULT = 'event.value';

const FUNCTIONS: ReadonlySet<string> = new Set([
  ...['AFMakeNumber', 'Number', 'String', 'parseFloat', 'parseInt', 'isNaN'],
  ...['round', 'floor', 'ceil', 'abs', 'min', 'max', 'pow'].map(name => `Math.${name}`),
]);

/** The operators that bind weakest come first. */
const LEVELS: readonly (readonly string[])[] = [
  ['||'],
  ['&&'],
  ['==', '!=', '===', '!=='],
  ['<', '>', '<=', '>='],
  ['+', '-'],
  ['*', '/', '%'],
];

/** No sum of an author's has as many; working out a hostile one would take long, or break off. */
const MOST_TOKENS = 4000;

/** What lies between, a text, a number, a word, a sign. The parts of the reader's own objects that we know are words. */
const TOKEN =
  /(\s+|\/\/[^\n\r]*|\/\*.*?\*\/)|("(?:[^"\\\n\r]|\\.)*"|'(?:[^'\\\n\r]|\\.)*')|((?:(?:0|[1-9]\d*)(?:\.\d*)?|\.\d+)(?:[eE][-+]?\d+)?(?![\w$]))|((?:event\.value|this\.getField|Math\.\w+)(?![\w$])|[\p{L}_$][\p{L}\w$]*)|([=!]==?|[<>]=|&&|\|\||\+\+|--|[-+*/]=|[-+*/%<>=!?:(){}[\],;.])/suy;

interface Token {
  kind: 'text' | 'number' | 'word' | 'sign' | 'end';
  value: string;
  /** The token begins a line: what is before it may have ended without a sign. */
  leads: boolean;
}

function tokenize(script: string): Token[] {
  const tokens: Token[] = [];
  let leads = true;
  TOKEN.lastIndex = 0;
  while (TOKEN.lastIndex < script.length) {
    const found = TOKEN.exec(script);
    if (!found || tokens.length === MOST_TOKENS) throw new SyntaxError();
    const [value, space, text, number, word] = found;
    if (space) {
      leads ||= /[\n\r]/.test(space);
      continue;
    }
    tokens.push({ kind: text ? 'text' : number ? 'number' : word ? 'word' : 'sign', value, leads });
    leads = false;
  }
  return [...tokens, { kind: 'end', value: '', leads: true }];
}

/** Null for a script that does anything else. */
export function readAuthorScript(script: string): ScriptStep[] | null {
  try {
    return readSteps(tokenize(script));
  } catch {
    return null;
  }
}

/** The names of all fields that the steps may read, each once. */
export function fieldsRead(steps: readonly ScriptStep[]): string[] {
  const names = new Set<string>();
  function visit(part: ScriptNode | ScriptStep) {
    if ('field' in part) names.add(part.field);
    if ('fields' in part) for (const name of part.fields) names.add(name);
    for (const inner of Object.values(part).flat()) if (typeof inner === 'object') visit(inner);
  }
  steps.forEach(visit);
  return [...names];
}

function readSteps(tokens: readonly Token[]): ScriptStep[] {
  const variables = new Set<string>();
  /** Variables that stand for a field. */
  const fields = new Map<string, string>();
  let at = 0;

  const present = () => tokens[at] as Token;
  function take(kind: Token['kind'], ...values: readonly string[]): string | undefined {
    const token = present();
    if (token.kind !== kind || (values.length && !values.includes(token.value))) return undefined;
    at++;
    return token.value;
  }
  function need(kind: Token['kind'], ...values: readonly string[]): string {
    const value = take(kind, ...values);
    if (value === undefined) throw new SyntaxError();
    return value;
  }
  function list<Item>(end: string, item: () => Item): Item[] {
    const items: Item[] = [];
    while (!take('sign', end)) {
      if (items.length) need('sign', ',');
      items.push(item());
    }
    return items;
  }
  const text = () => unescaped(need('text').slice(1, -1));

  function block(): ScriptStep[] {
    if (!take('sign', '{')) return statement();
    const steps: ScriptStep[] = [];
    while (!take('sign', '}')) steps.push(...statement());
    return steps;
  }

  function statement(): ScriptStep[] {
    if (take('sign', ';')) return [];
    if (take('word', 'if')) {
      need('sign', '(');
      const test = expression();
      need('sign', ')');
      const yes = block();
      return [{ test, yes, no: take('word', 'else') ? block() : [] }];
    }
    const steps: ScriptStep[] = [];
    if (take('word', 'var', 'let', 'const')) {
      do steps.push(...declaration());
      while (take('sign', ','));
    } else if (take('word', 'AFSimple_Calculate')) steps.push(...assignTo(RESULT, simpleCalculation()));
    else steps.push(...assignment());
    if (!take('sign', ';') && !present().leads && present().value !== '}') throw new SyntaxError();
    return steps;
  }

  function declaration(): ScriptStep[] {
    const name = need('word');
    if (take('sign', '=')) return assign(name);
    return assignTo(name, { text: '' });
  }

  function assignment(): ScriptStep[] {
    const start = at;
    const name = take('word');
    const sign = name && take('sign', '=', '+=', '-=', '*=', '/=');
    if (name && sign === '=') return assign(name);
    if (name && sign) {
      return assignTo(name, { op: sign.slice(0, 1), left: variable(name), right: expression() });
    }
    // A value that nothing is done with.
    at = start;
    expression();
    return [];
  }

  function assign(name: string): ScriptStep[] {
    const start = at;
    const field = fieldName();
    if (field === undefined || present().value === '.') {
      at = start;
      return assignTo(name, expression());
    }
    if (variables.has(name) || (fields.get(name) ?? field) !== field) throw new SyntaxError();
    fields.set(name, field);
    return [];
  }

  function assignTo(name: string, to: ScriptNode): ScriptStep[] {
    if (fields.has(name)) throw new SyntaxError();
    variables.add(name);
    return [{ set: name, to }];
  }

  function variable(name: string): ScriptNode {
    // A function or a value of the whole document may bear it.
    if (!variables.has(name)) throw new SyntaxError();
    return { variable: name };
  }

  function simpleCalculation(): ScriptNode {
    need('sign', '(');
    const kind = AF_NAMES.get(text().toUpperCase());
    need('sign', ',');
    const names = fieldNames();
    need('sign', ')');
    if (!kind || !names.length) throw new SyntaxError();
    return { kind, fields: names };
  }

  function fieldNames(): string[] {
    if (take('sign', '[')) return list(']', text);
    if (!take('word', 'new'))
      return text()
        .split(',')
        .flatMap(name => name.trim() || []);
    need('word', 'Array');
    need('sign', '(');
    return list(')', text);
  }

  /** Of `this.getField("a")`, or of a variable that holds it. */
  function fieldName(): string | undefined {
    if (fields.has(present().value)) return fields.get(need('word'));
    if (!take('word', 'getField', 'this.getField')) return undefined;
    need('sign', '(');
    const name = text();
    need('sign', ')');
    return name;
  }

  function expression(): ScriptNode {
    const test = binary(0);
    if (!take('sign', '?')) return test;
    const yes = expression();
    need('sign', ':');
    return { test, yes, no: expression() };
  }

  function binary(level: number): ScriptNode {
    const signs = LEVELS[level];
    if (!signs) return unary();
    let left = binary(level + 1);
    for (let op = take('sign', ...signs); op; op = take('sign', ...signs)) {
      left = { op, left, right: binary(level + 1) };
    }
    return left;
  }

  function unary(): ScriptNode {
    if (take('sign', '!')) return { not: unary() };
    if (take('sign', '-')) return { neg: unary() };
    if (take('sign', '+')) return { call: 'Number', with: [unary()] };
    let node = primary();
    while (take('sign', '.')) {
      const call = need('word', 'toFixed');
      need('sign', '(');
      node = { call, with: [node, ...list(')', expression)] };
    }
    return node;
  }

  function primary(): ScriptNode {
    if (take('sign', '(')) {
      const inner = expression();
      need('sign', ')');
      return inner;
    }
    if (present().kind === 'text') return { text: text() };
    const number = take('number');
    if (number) return { num: Number(number) };

    const field = fieldName();
    if (field !== undefined) {
      need('sign', '.');
      need('word', 'value', 'valueAsString');
      return { field };
    }
    const name = need('word');
    if (!FUNCTIONS.has(name)) return variable(name);
    need('sign', '(');
    return { call: name, with: list(')', expression) };
  }

  const steps: ScriptStep[] = [];
  while (present().kind !== 'end') steps.push(...statement());
  return steps;
}
