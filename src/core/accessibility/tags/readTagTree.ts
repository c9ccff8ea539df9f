import { asDict, asNumber, dictAt, entryAt, nameAt, numberAt, oneOrManyAt, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject } from '../../pdf/pdflib';
import { decodeNameText } from '../../pdf/textString';
import { MAX_DEPTH } from '../../structure/finishStructure';
import { structureRoot } from '../../structure/mergeStructure';
import { ZONE_KEY } from '../../structure/ownKeys';
import { standardRole } from '../../structure/standardRole';
import { isElement } from '../../structure/walkTags';
import { readTableAttributes } from './tableAttributes';
import { shownName } from './tagNames';
import type { TableAttributes, TagContent, TagNode, TagPath, TagTree } from './tagTree';

const NO_CLASSES: string[] = [];

/** Trees have tens of thousands: those of a class are made and collected in half the time. */
class Node implements TagNode {
  readonly role: string;
  readonly standard: string;
  classes = NO_CLASSES;
  readonly content: TagContent[] = [];
  objects = 0;
  readonly kids: TagNode[] = [];
  declare page?: number;
  declare alt?: string;
  declare actualText?: string;
  declare expansion?: string;
  declare lang?: string;
  declare title?: string;
  declare table?: TableAttributes;
  declare zone?: string;
  constructor(
    readonly path: TagPath,
    { role, standard }: Pick<TagNode, 'role' | 'standard'>,
  ) {
    this.role = role;
    this.standard = standard;
  }
}

/** An element whose kids are being read, or the root. */
interface Level {
  node?: Node;
  kids: TagNode[];
  parts: readonly (PDFObject | undefined)[];
  next: number;
  page: PDFObject | undefined;
  /** The index of the page that the element itself names, or what it holds. */
  ownPage?: number | undefined;
}

/** The structure as it stands. A damaged one may reach an element twice, or from within: it is read where it comes first. */
export function readTagTree(doc: PDFDocument): TagTree {
  const root = structureRoot(doc);
  const roles = dictAt(root, 'RoleMap');
  const roleMap = Object.fromEntries(
    roles?.keys().flatMap(role => {
      const standsFor = shownName(roles.lookup(role));
      return standsFor === undefined ? [] : [[shownName(role), standsFor]];
    }) ?? [],
  );
  if (!root) return { kids: null, roleMap };

  const pages = new Map<PDFObject | undefined, number>(doc.getPages().map((page, index) => [page.ref, index]));
  /** By the name that is written. */
  const known = new Map<string, Pick<TagNode, 'role' | 'standard'>>();
  const rolesOf = (element: PDFDict) => {
    const written = nameAt(element, 'S') ?? '?';
    const found = known.get(written) ?? {
      role: decodeNameText(written),
      standard: decodeNameText(standardRole(written, roles)),
    };
    known.set(written, found);
    return found;
  };

  const kids: TagNode[] = [];
  const seen = new Set<PDFDict>();
  const open: Level[] = [{ kids, parts: oneOrManyAt(root, 'K'), next: 0, page: undefined }];
  for (let level = open.at(-1); level; level = open.at(-1)) {
    if (level.next === level.parts.length) {
      open.pop();
      const { node, ownPage } = level;
      if (node && ownPage !== undefined && !node.content.length && !node.kids.length) node.page = ownPage;
      continue;
    }
    const part = level.parts[level.next++];
    if (!isElement(part)) {
      if (level.node) readContent(level.node, part, level.page, pages);
      level.ownPage ??= pages.get(entryAt(asDict(part), 'Pg'));
      continue;
    }
    if (seen.has(part) || open.length > MAX_DEPTH) continue;
    seen.add(part);
    const node = new Node([...(level.node?.path ?? []), level.kids.length], rolesOf(part));
    readTexts(node, part);
    level.kids.push(node);
    const ownPage = entryAt(part, 'Pg');
    const parts = oneOrManyAt(part, 'K');
    open.push({ node, kids: node.kids, parts, next: 0, page: ownPage ?? level.page, ownPage: pages.get(ownPage) });
  }
  return { kids, roleMap };
}

/** The entries of an element that are texts. */
export const TEXTS = { alt: 'Alt', actualText: 'ActualText', expansion: 'E', lang: 'Lang', title: 'T' } as const;
const FIELDS = Object.keys(TEXTS) as (keyof typeof TEXTS)[];

function readTexts(node: Node, element: PDFDict) {
  const classes = oneOrManyAt(element, 'C').flatMap(name => shownName(name) ?? []);
  if (classes.length) node.classes = classes;
  for (const field of FIELDS) {
    const text = textAt(element, TEXTS[field]);
    if (text !== undefined) node[field] = text;
  }
  const table = readTableAttributes(element);
  if (table) node.table = table;
  const zone = textAt(element, ZONE_KEY);
  if (zone) node.zone = zone;
}

/** What stands in forms is not listed. */
function readContent(
  node: Node,
  part: PDFObject | undefined,
  elementPage: PDFObject | undefined,
  pages: ReadonlyMap<PDFObject | undefined, number>,
) {
  const dict = asDict(part);
  if (nameAt(dict, 'Type') === 'OBJR') node.objects++;
  const page = pages.get(entryAt(dict, 'Pg') ?? elementPage);
  const mcid = asNumber(part) ?? numberAt(dict, 'MCID');
  if (page !== undefined && mcid !== undefined && !entryAt(dict, 'Stm')) node.content.push({ page, mcid });
}
