import type { FieldCalculation } from './fieldCalculation';

const SIMPLE = /AFSimple_Calculate\s*\(\s*["'](\w+)["']\s*,\s*new\s+Array\s*\(([^)]*)\)\s*\)/;
const KINDS: Readonly<Record<string, 'sum' | 'product' | 'average' | 'min' | 'max'>> = {
  SUM: 'sum',
  PRD: 'product',
  AVG: 'average',
  MIN: 'min',
  MAX: 'max',
};

/** Null for a script that we don't understand. */
export function parseCalculationScript(script: string): FieldCalculation | null {
  const [, name = '', list = ''] = SIMPLE.exec(script) ?? [];
  const kind = KINDS[name.toUpperCase()];
  const fields = Array.from(list.matchAll(/"([^"]*)"|'([^']*)'/g), match => match[1] ?? match[2] ?? '');
  return kind && fields.length ? { kind, fields } : null;
}
