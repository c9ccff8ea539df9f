import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type ESTree, parseSync, Visitor } from 'vite';
import { SOURCES } from './rows.ts';

/** A French text that the code hands over for translation. */
export interface Use {
  text: string;
  place: string;
  /** The names of the values given with it, where the call shows them all. */
  values?: string[];
}

export interface FoundTexts {
  uses: Use[];
  /** Every string of the code, with what finds its place: one that has a row may lack its mark. */
  literals: Map<string, () => string>;
  /** Calls whose text cannot be looked up. */
  faults: string[];
}

/** The functions that take a French text, each with the argument that needs a row. */
const TEXT_ARGUMENT = { t: 0, ts: 1, french: 0 };

/** The texts of the whole program. */
export function findAllTexts(): FoundTexts {
  const found = readdirSync(SOURCES, { recursive: true, encoding: 'utf8' })
    .filter(name => /\.(tsx?|cpp|h)$/.test(name) && !/\.(test|d)\.tsx?$/.test(name))
    .map(name => {
      const find = /\.tsx?$/.test(name) ? findTexts : findNativeTexts;
      return find(`src/${name.replaceAll('\\', '/')}`, readFileSync(join(SOURCES, name), 'utf8'));
    });
  return {
    uses: found.flatMap(({ uses }) => uses),
    literals: new Map(found.flatMap(({ literals }) => [...literals])),
    faults: found.flatMap(({ faults }) => faults),
  };
}

/** Native programs write French sentences, and the core translates them. */
function findNativeTexts(file: string, code: string): FoundTexts {
  const uses = [...code.matchAll(/\bfrench\("(.*?)"\)/g)].map(({ 1: text = '', index }) => ({
    text,
    place: `${file}:${code.slice(0, index).split('\n').length}`,
  }));
  return { uses, literals: new Map(), faults: [] };
}

export function findTexts(file: string, code: string): FoundTexts {
  const { program, errors } = parseSync(file, code);
  const found: FoundTexts = { uses: [], literals: new Map(), faults: errors.map(error => `${file}: ${error.message}`) };
  const translators = new Map(Object.entries(TEXT_ARGUMENT));
  // The language of a page stands when its code loads; everywhere else it is asked at each call.
  const languageStands = file.startsWith('src/renderer/');
  let functions = 0;
  const enter = () => void functions++;
  const leave = () => void functions--;
  const placeOf = (node: ESTree.Node) => `${file}:${code.slice(0, node.start).split('\n').length}`;

  /** What an expression can give; nothing for a variable, whose texts are marked where they stand. */
  function textsOf(node: ESTree.Node | undefined): string[] {
    switch (node?.type) {
      case 'Literal':
        return typeof node.value === 'string' ? [node.value] : [];
      case 'TemplateLiteral':
        if (node.expressions.length === 0) return [node.quasis[0]?.value.cooked ?? ''];
        break;
      case 'BinaryExpression': {
        const [left, right] = [textsOf(node.left), textsOf(node.right)];
        if (left.length === 1 && right.length === 1) return [`${left}${right}`];
        break;
      }
      case 'ConditionalExpression':
        return [...textsOf(node.consequent), ...textsOf(node.alternate)];
      case 'LogicalExpression':
        return [...textsOf(node.left), ...textsOf(node.right)];
      case 'ParenthesizedExpression':
      case 'TSAsExpression':
      case 'TSNonNullExpression':
        return textsOf(node.expression);
      default:
        return [];
    }
    found.faults.push(
      `${placeOf(node)}: a text put together has no row. Write it whole, with a {placeholder} for each value.`,
    );
    return [];
  }

  new Visitor({
    ImportDeclaration({ source, specifiers }) {
      if (!source.value.endsWith('/i18n')) return;
      for (const specifier of specifiers) {
        if (specifier.type !== 'ImportSpecifier' || specifier.imported.type !== 'Identifier') continue;
        const argument = translators.get(specifier.imported.name);
        if (argument !== undefined) translators.set(specifier.local.name, argument);
      }
    },
    Literal(node) {
      if (typeof node.value === 'string') found.literals.set(node.value, () => placeOf(node));
    },
    FunctionDeclaration: enter,
    'FunctionDeclaration:exit': leave,
    FunctionExpression: enter,
    'FunctionExpression:exit': leave,
    ArrowFunctionExpression: enter,
    'ArrowFunctionExpression:exit': leave,
    PropertyDefinition: enter,
    'PropertyDefinition:exit': leave,
    CallExpression(call) {
      const name = call.callee.type === 'Identifier' ? call.callee.name : '';
      const argument = translators.get(name);
      if (argument === undefined) return;
      const place = placeOf(call);
      const values = valueNames(call.arguments[argument + 1]);
      const texts = textsOf(call.arguments[argument]);
      found.uses.push(...texts.map(text => ({ text, place, values })));
      if (texts.length > 0 && functions === 0 && !languageStands && name !== 'french')
        found.faults.push(
          `${place}: translated while the code loads, before the language is known. Write french('…') here and t(…) where it is shown.`,
        );
    },
  }).visit(program);
  return found;
}

function valueNames(node: ESTree.Node | undefined) {
  if (node?.type !== 'ObjectExpression') return undefined;
  const names = node.properties.map(property => {
    if (property.type !== 'Property' || property.computed) return undefined;
    return property.key.type === 'Identifier'
      ? property.key.name
      : String((property.key as ESTree.StringLiteral).value);
  });
  return names.every(name => name !== undefined) ? names : undefined;
}
