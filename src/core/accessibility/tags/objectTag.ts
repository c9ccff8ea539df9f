import { compact } from '../../../shared/compact';
import { isName } from '../../content/operands';
import { type KeepStream, pageContentBytes } from '../../content/pageContent';
import { parseContent } from '../../content/parseContent';
import {
  asDict,
  asNumber,
  dictAt,
  entryAt,
  inheritedAt,
  nameAt,
  numberAt,
  oneOrManyAt,
  textAt,
} from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage } from '../../pdf/pdflib';
import type { Steps } from '../../pdf/steps';
import { structureRoot } from '../../structure/mergeStructure';
import { standardRole } from '../../structure/standardRole';
import { walkTags } from '../../structure/walkTags';
import { type Marks, openMark } from '../../text/glyphs/markedContent';

/** How a page's content marks one of its operations: by the number that the structure tree knows, or as decoration. */
export type ContentMark = number | 'artifact' | undefined;

/** `operation` is its rank in the content of the streams that are kept. */
export function markOf(page: PDFPage, operation: number, keep?: KeepStream): ContentMark {
  const resources = asDict(inheritedAt(page.node, 'Resources'));
  const outermost = { marks: {} as Marks, isArtifact: false };
  const open = [outermost];
  for (const [rank, { op, args }] of parseContent(pageContentBytes(page, keep)).entries()) {
    if (rank === operation) break;
    if (op === 'EMC') open.pop();
    if (op !== 'BMC' && op !== 'BDC') continue;
    const { marks, isArtifact } = open.at(-1) ?? outermost;
    const [tag, properties] = args;
    open.push({
      marks: openMark(marks, properties, resources),
      isArtifact: isArtifact || (isName(tag) && tag.v === 'Artifact'),
    });
  }
  const { marks, isArtifact } = open.at(-1) ?? outermost;
  return isArtifact ? 'artifact' : marks.mcid;
}

/** What the structure tree says of something that is drawn. */
export interface ObjectTag {
  role: string;
  /** What a role of the document's own stands for. */
  standard: string;
  alt?: string;
  actualText?: string;
}

/** The element that holds marked content of a page. Of several the last, an element coming before those in it. */
export function* objectTag(doc: PDFDocument, page: PDFPage, mcid: number): Steps<ObjectTag | undefined> {
  const root = structureRoot(doc);
  let owner: PDFDict | undefined;
  for (const { element, page: elementPage } of root ? walkTags(root) : []) {
    for (const kid of oneOrManyAt(element, 'K')) {
      const dict = asDict(kid);
      const isOfPage = (entryAt(dict, 'Pg') ?? elementPage) === page.ref && !entryAt(dict, 'Stm');
      if (isOfPage && (asNumber(kid) ?? numberAt(dict, 'MCID')) === mcid) owner = element;
    }
    yield;
  }
  if (!owner) return undefined;
  const role = nameAt(owner, 'S') ?? '?';
  return compact({
    role,
    standard: standardRole(role, dictAt(root, 'RoleMap')),
    alt: textAt(owner, 'Alt') || undefined,
    actualText: textAt(owner, 'ActualText') || undefined,
  });
}
