import { dictsAt, itemsAt, setList } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFRef } from '../../pdf/pdflib';
import { actionScript, writeScripts } from '../file/fieldScripts';
import { fieldNodes, formOf, fullName, terminals } from '../file/fieldTree';
import type { NumberFormat } from '../formats/fieldFormats';
import { formatScript, keystrokeScript } from '../formats/formatScripts';
import { calculationOrder } from './calculationOrder';
import { calculationScript } from './calculationScript';
import type { CalculatedField, ChosenCalculation } from './fieldCalculation';
import { parseCalculationScript } from './parseCalculationScript';

/** Makes a field a calculated one, or a plain one again. What else its triggers do stays. */
export const writeFieldCalculation = (
  out: PDFDocument,
  field: PDFDict,
  calculation: ChosenCalculation | null | undefined,
) => writeScripts(out, field, { C: calculation ? calculationScript(calculation) : undefined });

/** How a sum is shown. */
export const writeSumFormat = (out: PDFDocument, field: PDFDict, format: NumberFormat | null | undefined) =>
  writeScripts(out, field, {
    F: format ? formatScript(format) : undefined,
    K: format ? keystrokeScript(format) : undefined,
  });

/**
 * Puts the calculated fields into the order in which readers calculate them: each after those that it reads, then those
 * in a circle. Without a `chosen` order the present one stays, and only the `added` fields join it.
 */
export function writeCalculationOrder(
  out: PDFDocument,
  chosen?: readonly string[],
  added: ReadonlySet<string> = new Set(),
) {
  const form = formOf(out);
  if (!form) return;
  const present = dictsAt(form, 'CO').map(fullName);
  const listed = new Set(present);
  const fields: CalculatedField[] = [];
  const refs = new Map<string, PDFRef[]>();
  for (const { ref, dict } of terminals(fieldNodes(out.context, itemsAt(form, 'Fields')))) {
    const script = actionScript(dict, 'C');
    const name = fullName(dict);
    if (!script.trim() || !(chosen || listed.has(name) || added.has(name))) continue;
    // What a script of the author's reads is not always known.
    fields.push({ name, calculation: parseCalculationScript(script) ?? { kind: 'script', steps: [] } });
    refs.set(name, [...(refs.get(name) ?? []), ref]);
  }
  const names = [...calculationOrder(fields, joinOrders(chosen ?? present, present)), ...fields].map(
    ({ name }) => name,
  );
  setList(
    form,
    'CO',
    [...new Set(names)].flatMap(name => refs.get(name) ?? []),
  );
}

/** What the first list lacks comes after what it follows in the second. */
function joinOrders(first: readonly string[], second: readonly string[]): string[] {
  const joined = [...first];
  const known = new Set(first);
  for (const [rank, name] of second.entries())
    if (!known.has(name)) joined.splice(joined.indexOf(second[rank - 1] ?? '') + 1, 0, name);
  return joined;
}
