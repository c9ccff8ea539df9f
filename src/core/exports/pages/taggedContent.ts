// What the structure tree of a tagged PDF says of the marked contents of a page: headings, lists and cells.

import { clamp } from '../../../shared/clamp';
import {
  asDict,
  asList,
  asName,
  asNumber,
  asRef,
  dictAt,
  dictsAt,
  entryAt,
  itemsAt,
  nameAt,
  numberAt,
  objectAt,
  objectId,
} from '../../pdf/objects';
import { PDFArray, type PDFDict, type PDFDocument, type PDFObject, type PDFPage } from '../../pdf/pdflib';
import { numberPairs } from '../../pdf/trees';
import { structureRoot } from '../../structure/mergeStructure';
import { AUTO_TAG_KEY } from '../../structure/ownKeys';
import { isOfUsersZone } from '../../structure/readStructure';
import { standardRole } from '../../structure/standardRole';
import type { CellPlace } from '../../tables/cellPlace';
import type { ElementId, HeadingRole } from './exportPage';

export interface TaggedContent {
  /** Those of its element and of all around it, from the inside. */
  roles: readonly string[];
  element: ElementId;
  cell?: CellPlace;
  listItem?: ListItem;
}

export interface ListItem {
  item: ElementId;
  list?: ElementId;
  /** The list says so itself. */
  numbered: boolean;
}

export type WordRole = 'label' | 'li' | HeadingRole;

const HEADINGS: ReadonlyMap<string, HeadingRole> = new Map([
  ...(['h1', 'h2', 'h3', 'h4', 'h5', 'h6'] as const).map(role => [role.toUpperCase(), role] as const),
  ['H', 'h1'],
  ['Title', 'h1'],
]);
const ITEMS = new Set(['LBody', 'LI']);
const CONTAINERS = new Set(['Table', 'Sect', 'Document', 'Part', 'Art']);

/** What a word becomes whose content has these roles; nothing for an ordinary one. */
export function wordRoleOf(roles: readonly string[]): WordRole | undefined {
  if (roles[0] === 'Lbl' && roles.includes('LI')) return 'label';
  for (const role of roles) {
    const heading = HEADINGS.get(role);
    if (heading) return heading;
    if (ITEMS.has(role)) return 'li';
    if (CONTAINERS.has(role)) return undefined;
  }
  return undefined;
}

/** Whether the label of a list item says something, such as "1.", "(b)" or "Art. 2": a bullet may be an "o". */
export const numberedLabel = (label: string) => /\p{N}|\p{L}./u.test(label);

interface Element {
  dict: PDFDict;
  id: ElementId;
}

const NUMBERINGS = new Set(['Decimal', 'UpperRoman', 'LowerRoman', 'UpperAlpha', 'LowerAlpha']);
/** Elements may stand in each other. */
const MOST_AROUND = 64;
const MOST_CELLS = 64;

/**
 * Reads the tree once for all pages of a document. The result tells what each marked content of a page is. Of our own
 * tags only those of the user's zones count: the others are guesses, and exports guess better. Headings are an
 * exception, since exports look for none where some are tagged.
 */
export function createTagReader(doc: PDFDocument): (page: PDFPage) => ReadonlyMap<number, TaggedContent> {
  const root = structureRoot(doc);
  const roles = dictAt(root, 'RoleMap');
  const owners = new Map(
    numberPairs(dictAt(root, 'ParentTree')).map(([key, value]) => [asNumber(key), doc.context.lookup(value)]),
  );
  const isOwn = !!entryAt(root, AUTO_TAG_KEY);
  const isHeading = (dict: PDFDict) => HEADINGS.has(nameAt(dict, 'S') ?? '');
  const hasHeadings = isOwn && dictsAt(dictsAt(root, 'K')[0], 'K').some(dict => isHeading(dict) && isOfUsersZone(dict));
  const counts = (dict: PDFDict) => !isOwn || isOfUsersZone(dict) || (hasHeadings && isHeading(dict));
  const grids = new Map<PDFDict, ReadonlyMap<PDFDict, CellPlace>>();
  const known = new Map<PDFDict, TaggedContent | undefined>();

  const roleOf = (dict: PDFDict) => {
    const role = nameAt(dict, 'S');
    return role && standardRole(role, roles);
  };

  /** With those around it, from the inside. */
  function chainOf(first: Element) {
    const chain: (Element & { role: string })[] = [];
    for (let element: Element | undefined = first; element && chain.length < MOST_AROUND; ) {
      const role = roleOf(element.dict);
      if (!role || role === 'StructTreeRoot' || nameAt(element.dict, 'Type') === 'StructTreeRoot') break;
      chain.push({ ...element, role });
      element = elementOf(entryAt(element.dict, 'P'), `${element.id}<`);
    }
    return chain;
  }

  function elementOf(object: PDFObject | undefined, otherwise: string): Element | undefined {
    const dict = asDict(doc.context.lookup(object));
    const ref = asRef(object);
    return dict && { dict, id: ref ? objectId(ref) : otherwise };
  }

  function contentOf(first: Element): TaggedContent | undefined {
    if (known.has(first.dict)) return known.get(first.dict);
    const chain = chainOf(first);
    if (!chain.some(({ dict }) => counts(dict))) {
      known.set(first.dict, undefined);
      return undefined;
    }
    const content: TaggedContent = { roles: chain.map(({ role }) => role), element: first.id };
    const cell = cellAmong(chain);
    if (cell) content.cell = cell;
    const at = content.roles.indexOf('LI');
    const item = chain[at];
    if (item) {
      const list = chain[at + 1]?.role === 'L' ? chain[at + 1] : undefined;
      content.listItem = { item: item.id, numbered: !!list && isNumbered(list.dict), ...(list && { list: list.id }) };
    }
    known.set(first.dict, content);
    return content;
  }

  function cellAmong(chain: ReturnType<typeof chainOf>) {
    const at = chain.findIndex(({ role }) => role === 'TH' || role === 'TD');
    const cell = chain[at];
    const table = chain.slice(at + 1).find(({ role }) => role === 'Table');
    if (!cell || !table || chain[at + 1]?.role !== 'TR') return undefined;
    const grid = grids.get(table.dict) ?? gridOf(table);
    grids.set(table.dict, grid);
    return grid.get(cell.dict);
  }

  /** Only elements: what else stands among them are contents. */
  const childrenOf = (dict: PDFDict) =>
    itemsAt(dict, 'K').flatMap(item => {
      const child = asDict(doc.context.lookup(item));
      const role = child && roleOf(child);
      return role ? [{ dict: child, role }] : [];
    });

  function gridOf(table: Element) {
    const rows = childrenOf(table.dict).flatMap(child => {
      if (child.role === 'TR') return [child];
      return /^T(?:Head|Body|Foot)$/.test(child.role) ? childrenOf(child.dict).filter(({ role }) => role === 'TR') : [];
    });
    const taken = new Set<string>();
    const places: [PDFDict, Omit<CellPlace, 'columns'>][] = [];
    let columns = 1;
    for (const [row, { dict }] of rows.entries()) {
      let column = 0;
      for (const cell of childrenOf(dict).filter(({ role }) => role === 'TH' || role === 'TD')) {
        while (taken.has(`${row} ${column}`)) column++;
        const [down, span] = [spanOf(cell.dict, 'RowSpan'), spanOf(cell.dict, 'ColSpan')];
        for (let y = row; y < row + down; y++) for (let x = column; x < column + span; x++) taken.add(`${y} ${x}`);
        places.push([cell.dict, { table: table.id, row, column, span, header: cell.role === 'TH' }]);
        column += span;
        columns = Math.max(columns, column);
      }
    }
    return new Map(places.map(([cell, place]) => [cell, { ...place, columns }]));
  }

  return ({ node }) => {
    const key = numberAt(node, 'StructParents');
    const items = key === undefined ? undefined : owners.get(key);
    const contents = new Map<number, TaggedContent>();
    if (!(items instanceof PDFArray)) return contents;
    for (const [mcid, item] of items.asArray().entries()) {
      const element = elementOf(item, `${key}.${mcid}`);
      const content = element && contentOf(element);
      if (content) contents.set(mcid, content);
    }
    return contents;
  };
}

function attributeOf(element: PDFDict, owner: string, key: string) {
  const attributes = objectAt(element, 'A');
  const holders = (asList(attributes) ?? [attributes]).map(asDict);
  return objectAt(
    holders.find(holder => nameAt(holder, 'O') === owner && objectAt(holder, key)),
    key,
  );
}

function spanOf(cell: PDFDict, key: 'RowSpan' | 'ColSpan') {
  return clamp(Math.round(asNumber(attributeOf(cell, 'Table', key)) ?? 1), 1, MOST_CELLS);
}

const isNumbered = (list: PDFDict) => NUMBERINGS.has(asName(attributeOf(list, 'List', 'ListNumbering')) ?? '');
