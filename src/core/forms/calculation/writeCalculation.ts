import { itemsAt, setList } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFRef } from '../../pdf/pdflib';
import { actionScript, writeScripts } from '../file/fieldScripts';
import { fieldNodes, formOf, fullName, terminals } from '../file/fieldTree';
import type { NumberFormat } from '../formats/fieldFormats';
import { formatScript, keystrokeScript } from '../formats/formatScripts';
import { calculationOrder } from './calculationOrder';
import { calculationScript } from './calculationScript';
import type { CalculatedField, ChosenCalculation } from './fieldCalculation';
import { parseCalculationScript } from './parseCalculationScript';

/** Makes a field a calculated one. What else its triggers do stays. */
export function writeFieldCalculation(
  out: PDFDocument,
  field: PDFDict,
  calculation: ChosenCalculation,
  format?: NumberFormat,
) {
  writeScripts(out, field, {
    C: calculationScript(calculation),
    ...(format && { F: formatScript(format), K: keystrokeScript(format) }),
  });
}

/**
 * Puts the calculated fields into the order in which readers calculate them: each after those that it reads, then those
 * in a circle, and at last those whose scripts we don't understand.
 */
export function writeCalculationOrder(out: PDFDocument, preferred: readonly string[] = []) {
  const form = formOf(out);
  if (!form) return;
  const known: CalculatedField[] = [];
  const custom: string[] = [];
  const refs = new Map<string, PDFRef[]>();
  for (const { ref, dict } of terminals(fieldNodes(out.context, itemsAt(form, 'Fields')))) {
    const script = actionScript(dict, 'C');
    if (!script.trim()) continue;
    const name = fullName(dict);
    const calculation = parseCalculationScript(script);
    if (calculation) known.push({ name, calculation });
    else custom.push(name);
    refs.set(name, [...(refs.get(name) ?? []), ref]);
  }
  const names = [...calculationOrder(known, preferred), ...known].map(({ name }) => name);
  setList(
    form,
    'CO',
    [...new Set([...names, ...custom])].flatMap(name => refs.get(name) ?? []),
  );
}
