import { compact } from '../../../shared/compact';
import type { Pause } from '../../pdf/file/readFile';
import { dictAt, dictsAt, flagAt, inheritedAt, nameAt, numberAt, objectAt, objectId } from '../../pdf/objects';
import { pageRotation, rectOf } from '../../pdf/pageBoxes';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { withPauses } from '../../pdf/steps';
import type { CalculatedField, UnknownCalculation } from '../calculation/fieldCalculation';
import { mayRead, parseCalculationScript } from '../calculation/parseCalculationScript';
import { parseFormatScript } from '../formats/parseFormatScripts';
import { shownAnswer } from '../formats/shownAnswer';
import { isEmptyAnswer, isTicked } from '../formValue';
import type { FieldFacts, FileForm, FormWidget } from '../formWidget';
import { TAB_ORDERS, tabSequence } from '../tabOrder';
import { type Box, boxesOf } from './boxes';
import { actionScript } from './fieldScripts';
import { fieldStyles } from './fieldStyles';
import { formOf, fullName } from './fieldTree';
import { findFields, readAnnotations } from './formFields';
import { alignOf, hasFace, hasOldRanks, readFacts } from './readField';

/** Fields are turned by no other angle. */
const quarterTurns = (angle: number) => (angle % 90 ? 0 : ((angle % 360) + 360) % 360);

function isUndrawn(widget: PDFDict, { type, value }: FieldFacts, areDrawnAnew: boolean) {
  if (objectAt(dictAt(widget, 'AP'), 'N')) return false;
  // The rendering engine draws none, though other readers do.
  if (type === 'button') return hasFace(widget);
  return !areDrawnAnew && (type === 'text' || type === 'choice') && !isEmptyAnswer(value);
}

/**
 * Where readers are to draw the fields, the rendering engine does so without formats, shows what a field begins with as
 * its answer, leaves ticks as they were, and believes the ranks of an older choice.
 */
function isMisdrawn(widget: PDFDict, box: Box | undefined, facts: FieldFacts) {
  const { value, inputFormat, customScripts } = facts;
  const answer = inheritedAt(widget, 'V');
  if (box) return !!answer && (nameAt(widget, 'AS') ?? 'Off') !== (isTicked(box.answer, value) ? box.state : 'Off');
  if ((facts.type !== 'text' && facts.type !== 'choice') || facts.password) return false;
  if (isEmptyAnswer(value)) return !answer && !!inheritedAt(widget, 'DV');
  const isFormatted = customScripts || (typeof value === 'string' && shownAnswer(value, inputFormat).text !== value);
  return isFormatted || hasOldRanks(widget, facts);
}

/** A file's form, read from its tree at once. */
export async function readForm(doc: PDFDocument, pause: Pause = () => undefined): Promise<FileForm> {
  const form = formOf(doc);
  const styleOf = fieldStyles(form);
  const ownAlignment = numberAt(form, 'Q') ?? 0;
  const areDrawnAnew = flagAt(form, 'NeedAppearances') ?? false;
  const fields = new Map<string, FieldFacts>();
  const placed = new Map<PDFDict, FormWidget>();
  const calculated: CalculatedField[] = [];
  const unknown: UnknownCalculation[] = [];

  for (const field of await withPauses(findFields(doc), pause)) {
    const wait = pause();
    if (wait) await wait;
    const boxes = boxesOf(field);
    const facts = readFacts(field, boxes, ownAlignment);
    if (!fields.has(field.name)) fields.set(field.name, facts);
    for (const [index, { ref, dict }] of field.widgets.entries()) {
      placed.set(dict, {
        id: objectId(ref),
        rect: rectOf(objectAt(dict, 'Rect')) ?? [0, 0, 0, 0],
        flags: numberAt(dict, 'F') ?? 0,
        exportValue: boxes[index]?.answer ?? '',
        style: styleOf(dict),
        turn: quarterTurns(numberAt(dictAt(dict, 'MK'), 'R') ?? 0),
        // These come late: spread out first, they take forty times as long, which counts for thousands of fields.
        ...facts,
        align: alignOf(dict, ownAlignment),
        ...(isUndrawn(dict, facts, areDrawnAnew) && { isUndrawn: true }),
        ...(areDrawnAnew && isMisdrawn(dict, boxes[index], facts) && { isMisdrawn: true }),
      });
    }
    const script = actionScript(field.dict, 'C');
    const calculation = script.trim() ? parseCalculationScript(script) : undefined;
    const format = calculation && parseFormatScript(actionScript(field.dict, 'F'));
    if (calculation) calculated.push(compact({ name: field.name, calculation, format: format ?? undefined }));
    else if (calculation === null) unknown.push({ name: field.name, reads: mayRead(script) });
  }

  const widgets = new Map<number, FormWidget[]>();
  for (const [pageIndex, page] of doc.getPages().entries()) {
    const dicts = (await withPauses(readAnnotations(page), pause)).map(({ dict }) => dict);
    const shown = [...new Set(dicts)].flatMap(dict => placed.get(dict) ?? []);
    const order = TAB_ORDERS[nameAt(page.node, 'Tabs') ?? ''];
    if (shown.length) widgets.set(pageIndex, order ? tabSequence(shown, order, pageRotation(page)) : shown);
  }
  const order = dictsAt(form, 'CO').map(fullName);
  return { fields, widgets, calculations: { fields: calculated, order, unknown } };
}
