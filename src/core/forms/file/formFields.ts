import { annotations, type PageAnnotation } from '../../pdf/annotations';
import { itemsAt, nameAt, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage, PDFRef } from '../../pdf/pdflib';
import { atOnce, type Steps } from '../../pdf/steps';
import { findNodes, formOf, fullName, parentField, terminals } from './fieldTree';
import { isBox } from './fieldType';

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
  /** The field's dictionary, which may be that of its one widget. */
  dict: PDFDict;
  /** Empty for one that is on no page. */
  widgets: WidgetOfField[];
}

/** A widget without a name shows the field above it. */
export const fieldOf = (widget: PDFDict) =>
  textAt(widget, 'T') === undefined ? (parentField(widget) ?? widget) : widget;

/** All that hold its answer: some files have a field of the same name for each box of a group. */
export const holdersOf = ({ dict, widgets }: FieldOfForm): ReadonlySet<PDFDict> =>
  new Set([dict, ...widgets.map(widget => fieldOf(widget.dict))]);

/** In the order of the pages, also those that the form's tree has lost; then those that are on no page. */
export const formFields = (doc: PDFDocument): FieldOfForm[] => atOnce(findFields(doc));

export function* findFields(doc: PDFDocument): Steps<FieldOfForm[]> {
  const fields = new Map<PDFDict, FieldOfForm>();
  const boxes = new Map<string, FieldOfForm>();
  function add(dict: PDFDict) {
    const known = fields.get(dict);
    if (known) return known;
    const name = fullName(dict);
    const field = (isBox(dict) && boxes.get(name)) || { name, dict, widgets: [] };
    fields.set(dict, field);
    if (isBox(dict)) boxes.set(name, field);
    return field;
  }

  const placed = new Set<PDFDict>();
  for (const [pageIndex, page] of doc.getPages().entries()) {
    for (const { ref, dict } of yield* readAnnotations(page)) {
      yield;
      if (!ref || placed.has(dict) || nameAt(dict, 'Subtype') !== 'Widget') continue;
      placed.add(dict);
      add(fieldOf(dict)).widgets.push({ ref, dict, pageIndex });
    }
  }
  for (const { dict } of terminals(yield* findNodes(doc.context, itemsAt(formOf(doc), 'Fields')))) {
    add(dict);
    yield;
  }
  return [...new Set(fields.values())].filter(({ name }) => name);
}

/** A damaged page gives none: it must not cost the others their fields. */
export function* readAnnotations(page: PDFPage): Steps<PageAnnotation[]> {
  try {
    for (const entry of itemsAt(page.node, 'Annots')) {
      // The first look at an entry reads it from the file.
      page.doc.context.lookup(entry);
      yield;
    }
    return annotations(page);
  } catch {
    return [];
  }
}
