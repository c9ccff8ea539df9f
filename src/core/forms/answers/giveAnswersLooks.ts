import { deleteEntries, dictAt, flagAt, inheritedAt, nameAt, objectAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { boxesOf } from '../file/boxes';
import { formOf } from '../file/fieldTree';
import { type FieldOfForm, formFields, type WidgetOfField } from '../file/formFields';
import { hasFace, readFacts } from '../file/readField';
import { addMissingLooks } from './addMissingLooks';
import { answerFonts } from './answerFonts';
import { answerPens } from './answerPen';

/**
 * Gives a picture to the fields that have none, also where the form leaves all of them to the readers, which from now on
 * is not so. Only those matter of which a widget `isShown`.
 */
export async function giveAnswersLooks(doc: PDFDocument, isShown: (widget: PDFDict) => boolean) {
  const form = formOf(doc);
  const areUndrawn = flagAt(form, 'NeedAppearances') ?? false;
  const lacksLook = ({ dict }: WidgetOfField) => isShown(dict) && !objectAt(dictAt(dict, 'AP'), 'N');
  const lacking = form ? formFields(doc).filter(({ widgets }) => areUndrawn || widgets.some(lacksLook)) : [];
  const fields = lacking.filter(hasSomethingToShow);
  if (fields.length === 0) return;
  const values = fields.map(field => [field.name, readFacts(field, boxesOf(field)).value]);
  const fontsFor = await answerFonts(doc, fields, Object.fromEntries(values));
  addMissingLooks(fields, form, answerPens(form, fontsFor), areUndrawn);
  deleteEntries(form, 'NeedAppearances');
}

/** A form may have hundreds of fields that are empty, without as much as a frame. */
function hasSomethingToShow({ dict, widgets }: FieldOfForm) {
  const isSeenWithout = (widget: PDFDict) => {
    const isOn = (nameAt(widget, 'AS') ?? 'Off') !== 'Off';
    return isOn || !!dictAt(widget, 'AP') || hasFace(widget);
  };
  return !!inheritedAt(dict, 'V') || widgets.some(({ dict }) => isSeenWithout(dict));
}
