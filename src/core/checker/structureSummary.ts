import { type Cell, rowWidths } from '../accessibility/tags/rowWidths';
import { asDict, asNumber, asRef, dictAt, dictsAt, entryAt, itemsAt, nameAt, numberAt, textAt } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFRef } from '../pdf/pdflib';
import { structureRoot } from '../structure/mergeStructure';

export interface StructureSummary {
  /** Of every element, in the order of the tree; a role of the document's own counts as what it stands for. */
  types: string[];
  figures: number;
  figuresWithoutAlt: number;
  tables: number;
  tablesWithoutHeaders: number;
  tablesWithoutSummary: number;
  irregularTables: number;
  /** Rows and cells that are not where they belong. */
  tableRelations: number;
  badLists: number;
  badListItems: number;
  /** Such as "H1 → H3". */
  skippedLevels: string[];
  /** Elements whose description hides that of another one, belongs to nothing on a page, or hides an annotation. */
  altNested: number;
  altWithoutContent: number;
  altHidesAnnot: number;
  /** By annotation: the element that says what it is. */
  annotOwner: Map<PDFRef, PDFDict>;
}

/** What lies under a place of the tree. */
interface Facts {
  hasContent: boolean;
  hasAlt: boolean;
  annotations: number;
}

const MAX_DEPTH = 60;
const MAX_TABLE_DEPTH = 6;
const MAX_GROUP_DEPTH = 3;
const MAX_ROLES = 5;
/** A damaged file may ask for more than any table has. */
const MOST_CELLS = 1000;

const ROW_GROUPS = ['THead', 'TBody', 'TFoot'];
const CELLS = ['TH', 'TD'];
/** What may have a number or a bullet. */
const LABELLED = ['LI', 'Note', 'TOCI', 'BibEntry', 'Caption'];

export const says = (dict: PDFDict | undefined, key: string) => !!textAt(dict, key)?.trim();

/** Nothing for a document without tags. */
export function readStructure(doc: PDFDocument): StructureSummary | undefined {
  const root = structureRoot(doc);
  if (!root) return undefined;
  const roles = dictAt(root, 'RoleMap');
  const summary: StructureSummary = {
    types: [],
    figures: 0,
    figuresWithoutAlt: 0,
    tables: 0,
    tablesWithoutHeaders: 0,
    tablesWithoutSummary: 0,
    irregularTables: 0,
    tableRelations: 0,
    badLists: 0,
    badListItems: 0,
    skippedLevels: [],
    altNested: 0,
    altWithoutContent: 0,
    altHidesAnnot: 0,
    annotOwner: new Map(),
  };
  const visited = new Set<PDFDict>();
  let level = 0;

  function typeOf(element: PDFDict | undefined): string {
    let type = nameAt(element, 'S') ?? '';
    for (let step = 0; step < MAX_ROLES; step++) type = nameAt(roles, type) ?? type;
    return type;
  }

  const elementsIn = (element: PDFDict) => dictsAt(element, 'K').filter(kid => typeOf(kid));

  function visitKids(holder: PDFDict, parent: string, owner: PDFDict | undefined, depth: number): Facts {
    const facts: Facts = { hasContent: false, hasAlt: false, annotations: 0 };
    for (const kid of itemsAt(holder, 'K')) {
      const under = visit(kid, parent, owner, depth);
      facts.hasContent ||= under?.hasContent ?? false;
      facts.hasAlt ||= under?.hasAlt ?? false;
      facts.annotations += under?.annotations ?? 0;
    }
    return facts;
  }

  function visit(kid: PDFObject, parent: string, owner: PDFDict | undefined, depth: number): Facts | undefined {
    if (depth > MAX_DEPTH) return undefined;
    const object = doc.context.lookup(kid);
    const dict = asDict(object);
    // The number of a piece of content.
    if (asNumber(object) !== undefined) return { hasContent: true, hasAlt: false, annotations: 0 };
    if (!dict) return undefined;
    if (visited.has(dict)) return undefined;
    visited.add(dict);
    const kind = nameAt(dict, 'Type');
    if (kind === 'MCR') return { hasContent: true, hasAlt: false, annotations: 0 };
    if (kind === 'OBJR') {
      const annotation = asRef(entryAt(dict, 'Obj'));
      if (owner && annotation) summary.annotOwner.set(annotation, owner);
      return { hasContent: true, hasAlt: false, annotations: 1 };
    }
    const type = typeOf(dict);
    return type ? visitElement(dict, type, parent, depth) : undefined;
  }

  function visitElement(element: PDFDict, type: string, parent: string, depth: number): Facts {
    summary.types.push(type);
    const hasAlt = says(element, 'Alt');
    if (type === 'Figure') {
      summary.figures++;
      if (!hasAlt && !says(element, 'ActualText')) summary.figuresWithoutAlt++;
    }
    if (/^H[1-6]$/.test(type)) takeHeading(Number(type[1]));
    if (type === 'Table') takeTable(element);
    if (type === 'L' && elementsIn(element).some(kid => !['LI', 'L', 'Caption'].includes(typeOf(kid))))
      summary.badLists++;
    if (!isInPlace(type, parent)) summary.tableRelations++;
    const isStray = (type === 'LBody' && parent !== 'LI') || (type === 'Lbl' && !LABELLED.includes(parent));
    if (isStray || (type === 'LI' && !isListItem(element))) summary.badListItems++;

    const under = visitKids(element, type, element, depth + 1);
    if (hasAlt) {
      if (under.hasAlt) summary.altNested++;
      if (!under.hasContent) summary.altWithoutContent++;
      if (under.annotations && !['Link', 'Annot', 'Form'].includes(type)) summary.altHidesAnnot++;
    }
    return { ...under, hasAlt: hasAlt || under.hasAlt };
  }

  function takeHeading(next: number) {
    if (next > level + 1) summary.skippedLevels.push(`H${level} → H${next}`);
    level = next;
  }

  function takeTable(table: PDFDict) {
    summary.tables++;
    if (!hasHeader(table, 0)) summary.tablesWithoutHeaders++;
    if (!says(tableAttributes(table), 'Summary')) summary.tablesWithoutSummary++;
    if (new Set(rowWidths(rowsIn(table, 0))).size > 1) summary.irregularTables++;
  }

  const hasHeader = (element: PDFDict, depth: number): boolean =>
    depth < MAX_TABLE_DEPTH && elementsIn(element).some(kid => typeOf(kid) === 'TH' || hasHeader(kid, depth + 1));

  const rowsIn = (holder: PDFDict, depth: number): Cell[][] =>
    elementsIn(holder).flatMap(kid => {
      const type = typeOf(kid);
      if (type === 'TR')
        return [
          elementsIn(kid)
            .filter(cell => CELLS.includes(typeOf(cell)))
            .map(cellOf),
        ];
      return ROW_GROUPS.includes(type) && depth < MAX_GROUP_DEPTH ? rowsIn(kid, depth + 1) : [];
    });

  const isListItem = (item: PDFDict) =>
    itemsAt(item, 'K').every(kid => {
      const dict = asDict(doc.context.lookup(kid));
      return nameAt(dict, 'Type') === 'OBJR' || ['Lbl', 'LBody'].includes(typeOf(dict));
    });

  visitKids(root, '', undefined, 0);
  return summary;
}

function isInPlace(type: string, parent: string) {
  if (type === 'TR') return parent === 'Table' || ROW_GROUPS.includes(parent);
  if (CELLS.includes(type)) return parent === 'TR';
  return !ROW_GROUPS.includes(type) || parent === 'Table';
}

const tableAttributes = (element: PDFDict) => dictsAt(element, 'A').find(dict => nameAt(dict, 'O') === 'Table');

function cellOf(cell: PDFDict): Cell {
  const attributes = tableAttributes(cell);
  const span = (key: string) => Math.min(Math.max(1, Math.round(numberAt(attributes, key) ?? 1)), MOST_CELLS);
  return { rowSpan: span('RowSpan'), colSpan: span('ColSpan') };
}
