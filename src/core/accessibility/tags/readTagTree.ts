import { compact } from '../../../shared/compact';
import { asDict, asNumber, dictAt, entryAt, nameAt, numberAt, oneOrManyAt, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject } from '../../pdf/pdflib';
import { decodeNameText } from '../../pdf/textString';
import { MAX_DEPTH } from '../structure/finishStructure';
import { structureRoot } from '../structure/mergeStructure';
import { standardRole } from '../structure/standardRole';
import { readTableAttributes } from './tableAttributes';
import { shownName } from './tagNames';
import type { TagContent, TagNode, TagPath, TagTree } from './tagTree';
import { isElement } from './walkTags';

interface Waiting {
  element: PDFDict;
  siblings: TagNode[];
  parent: TagPath;
  page: PDFObject | undefined;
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
  const waiting: Waiting[] = [];
  const wait = (parts: readonly (PDFObject | undefined)[], place: Omit<Waiting, 'element'>) => {
    for (const kid of parts.toReversed()) if (isElement(kid)) waiting.push({ element: kid, ...place });
  };

  wait(oneOrManyAt(root, 'K'), { siblings: kids, parent: [], page: undefined });
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { element, siblings, parent } = next;
    if (seen.has(element) || parent.length > MAX_DEPTH) continue;
    seen.add(element);
    const page = entryAt(element, 'Pg') ?? next.page;
    const parts = oneOrManyAt(element, 'K');
    const node: TagNode = {
      path: [...parent, siblings.length],
      ...rolesOf(element),
      ...textsOf(element),
      ...contentOf(parts, page, pages),
      kids: [],
    };
    siblings.push(node);
    wait(parts, { siblings: node.kids, parent: node.path, page });
  }
  return { kids, roleMap };
}

const textsOf = (element: PDFDict) =>
  compact({
    classes: oneOrManyAt(element, 'C').flatMap(name => shownName(name) ?? []),
    alt: textAt(element, 'Alt'),
    actualText: textAt(element, 'ActualText'),
    expansion: textAt(element, 'E'),
    lang: textAt(element, 'Lang'),
    title: textAt(element, 'T'),
    table: readTableAttributes(element),
    zone: textAt(element, 'OPdfZone') || undefined,
  });

/** What stands in forms is not listed. */
function contentOf(
  parts: readonly (PDFObject | undefined)[],
  elementPage: PDFObject | undefined,
  pages: ReadonlyMap<PDFObject | undefined, number>,
) {
  const content: TagContent[] = [];
  let objects = 0;
  for (const part of parts) {
    const dict = asDict(part);
    if (isElement(dict)) continue;
    if (nameAt(dict, 'Type') === 'OBJR') objects++;
    const page = pages.get(entryAt(dict, 'Pg') ?? elementPage);
    const mcid = asNumber(part) ?? numberAt(dict, 'MCID');
    if (page !== undefined && mcid !== undefined && !entryAt(dict, 'Stm')) content.push({ page, mcid });
  }
  return { content, objects };
}
