import type { ChosenCalculation } from './fieldCalculation';
import { type FormulaNode, parseFormula } from './formula';
import { AF_OF } from './operations';

/** The script that has other readers calculate it. Fails for a formula that can't be read. */
export function calculationScript(calculation: ChosenCalculation): string {
  if (calculation.kind !== 'formula') {
    const names = calculation.fields.map(name => JSON.stringify(name)).join(', ');
    return `AFSimple_Calculate("${AF_OF[calculation.kind]}", new Array(${names}));`;
  }
  const { expression } = calculation;
  // The end of a comment, where a name that ends with a star is divided.
  const noted = expression.replaceAll('*/', '* /');
  return `/** BVCALC ${noted} EVCALC **/ event.value = ${codeOf(parseFormula(expression))};`;
}

function codeOf(node: FormulaNode): string {
  if ('num' in node) return String(node.num);
  if ('field' in node) return `AFMakeNumber(getField(${JSON.stringify(node.field)}).value)`;
  if ('neg' in node) return `-(${codeOf(node.neg)})`;
  return `(${codeOf(node.left)} ${node.op} ${codeOf(node.right)})`;
}
