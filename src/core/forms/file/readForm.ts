import { compact } from '../../../shared/compact';
import { parseDefaultAppearance } from '../../comments/file/defaultAppearance';
import { rectOf } from '../../pages/pageBoxes';
import type { Pause } from '../../pdf/file/readFile';
import { asText, dictAt, dictsAt, inheritedAt, numberAt, objectAt, objectId, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import type { CalculatedField } from '../calculation/fieldCalculation';
import { parseCalculationScript } from '../calculation/parseCalculationScript';
import { parseFormatScript } from '../formats/parseFormatScripts';
import type { FieldFacts, FileForm, FormWidget } from '../formWidget';
import { boxesOf } from './boxes';
import { actionScript } from './fieldScripts';
import { formOf, fullName } from './fieldTree';
import { formFields } from './formFields';
import { alignOf, readFacts } from './readField';

/** A file's form, read from its tree at once. */
export async function readForm(doc: PDFDocument, pause: Pause = () => undefined): Promise<FileForm> {
  const form = formOf(doc);
  const ownStyle = textAt(form, 'DA') ?? '';
  const ownAlignment = numberAt(form, 'Q') ?? 0;
  const fields = new Map<string, FieldFacts>();
  const placed = new Map<PDFDict, FormWidget>();
  const calculated: CalculatedField[] = [];
  const unknown: string[] = [];

  for (const field of formFields(doc)) {
    const wait = pause();
    if (wait) await wait;
    const boxes = boxesOf(field);
    const facts = readFacts(field, boxes, ownAlignment);
    if (!fields.has(field.name)) fields.set(field.name, facts);
    for (const [index, { ref, dict }] of field.widgets.entries()) {
      placed.set(dict, {
        ...facts,
        id: objectId(ref),
        rect: rectOf(objectAt(dict, 'Rect')) ?? [0, 0, 0, 0],
        flags: numberAt(dict, 'F') ?? 0,
        align: alignOf(dict, ownAlignment),
        exportValue: boxes[index]?.answer ?? '',
        style: parseDefaultAppearance(asText(inheritedAt(dict, 'DA')) ?? ownStyle),
        turn: numberAt(dictAt(dict, 'MK'), 'R') ?? 0,
      });
    }
    const script = actionScript(field.dict, 'C');
    const calculation = script.trim() ? parseCalculationScript(script) : undefined;
    const format = calculation && parseFormatScript(actionScript(field.dict, 'F'));
    if (calculation) calculated.push(compact({ name: field.name, calculation, format: format ?? undefined }));
    else if (calculation === null) unknown.push(field.name);
  }

  const widgets = new Map<number, FormWidget[]>();
  for (const [pageIndex, { node }] of doc.getPages().entries()) {
    const shown = dictsAt(node, 'Annots').flatMap(dict => placed.get(dict) ?? []);
    if (shown.length) widgets.set(pageIndex, shown);
  }
  const order = dictsAt(form, 'CO').map(fullName);
  return { fields, widgets, calculations: { fields: calculated, order, unknown } };
}
