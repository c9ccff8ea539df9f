import { annotations } from '../../pdf/annotations';
import { itemsAt, nameAt, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFRef } from '../../pdf/pdflib';
import { fieldNodes, formOf, fullName, isTerminal, parentField } from './fieldTree';

export interface WidgetOfField {
  ref: PDFRef;
  dict: PDFDict;
  /** From 0. */
  pageIndex: number;
}

/** A field that has an answer of its own, which it may share with others of its name. */
export interface FieldOfForm {
  /** The full one. */
  name: string;
  /** It may be its one widget. */
  dict: PDFDict;
  /** Empty for one that is on no page. */
  widgets: WidgetOfField[];
}

/** A widget without a name shows the field above it. */
export const fieldOf = (widget: PDFDict) =>
  textAt(widget, 'T') === undefined ? (parentField(widget) ?? widget) : widget;

/** In the order of the pages, also those that the form's tree has lost; then those that are on no page. */
export function formFields(doc: PDFDocument): FieldOfForm[] {
  const fields = new Map<PDFDict, FieldOfForm>();
  const add = (dict: PDFDict) => {
    const field = fields.get(dict) ?? { name: fullName(dict), dict, widgets: [] };
    fields.set(dict, field);
    return field;
  };
  for (const [pageIndex, page] of doc.getPages().entries()) {
    for (const { ref, dict } of annotations(page)) {
      if (ref && nameAt(dict, 'Subtype') === 'Widget') add(fieldOf(dict)).widgets.push({ ref, dict, pageIndex });
    }
  }
  for (const node of fieldNodes(doc.context, itemsAt(formOf(doc), 'Fields'))) if (isTerminal(node)) add(node.dict);
  return [...fields.values()].filter(({ name }) => name);
}
