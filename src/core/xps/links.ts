/*
 * Writes links and bookmarks into a PDF whose pages already exist. Both find their page through
 * the same lookup, in which the position of an entry in `pages` is the page's index in the PDF, so
 * the two must be in the same order. Targets that lead nowhere are left out without an error.
 */
import { asciiUrl, isSafeUrl } from '../document/addresses';
import type { Rect } from '../geometry/geometry';
import { type PageEntry, pageOutline } from '../links/addPageOutline';
import { writeOutlineTree } from '../links/outlineTree';
import { appendAnnotations } from '../pdf/annotations';
import type { PDFDocument, PDFRef } from '../pdf/pdflib';
import { textString } from '../pdf/textString';
import { type Package, resolvePart } from './package';
import type { XpsPageRef } from './pagesOf';
import { numberIn } from './values';
import { attribute, childrenNamed, rootOf, type XmlNode } from './xpsElement';

export interface XpsLink {
  /** From 0. */
  page: number;
  /** On the PDF page. */
  rect: Rect;
  /** An address, or a place of the document: "#name". */
  target: string;
}

const PRINT_FLAG = 4;

/** Which page a reference leads to, by a name on it or by its number. */
function pageFinder(pages: readonly XpsPageRef[]) {
  // When two pages have the same name, the later one wins.
  const named = new Map(pages.flatMap(({ names }, page) => names.map(name => [name, page] as const)));
  return (target: string) => {
    const [, name = ''] = /#(.+)$/.exec(target) ?? [];
    // Names go before numbers: "#3" is the page with the name "3", or else the third one, index 2.
    return named.get(name) ?? (/^\d+$/.test(name) ? Number(name) - 1 : undefined);
  };
}

/** `pages` are those of the PDF. */
export function writeLinks(doc: PDFDocument, pages: readonly XpsPageRef[], links: readonly XpsLink[]) {
  const pageOf = pageFinder(pages);
  // Gathered by page first, so that the annotations of a page are appended in one go.
  const annotations = doc.getPages().map((): PDFRef[] => []);
  for (const { page, rect, target } of links) {
    const isAddress = isSafeUrl(target);
    // An unknown name gives index -1 and a number past the end finds no page either: such a link
    // is skipped.
    const place = isAddress ? undefined : doc.getPages()[pageOf(target) ?? -1];
    if (!isAddress && !place) continue;
    const link = doc.context.obj({
      Type: 'Annot',
      Subtype: 'Link',
      Rect: rect,
      Border: [0, 0, 0],
      F: PRINT_FLAG,
      ...(place ? { Dest: [place.ref, 'Fit'] } : { A: { S: 'URI', URI: textString(asciiUrl(target)) } }),
    });
    // For a page that doesn't exist, the link isn't even registered.
    annotations[page]?.push(doc.context.register(link));
  }
  for (const [page, refs] of annotations.entries()) if (refs.length) appendAnnotations(doc.getPage(page), refs);
}

/** The outlines of all documents in the file, as bookmarks. */
export function writeOutline(doc: PDFDocument, parts: Package, pages: readonly XpsPageRef[]) {
  const pageOf = pageFinder(pages);
  // Pages of the same document share its outline, which is thus read once, in the order of first
  // appearance.
  const documents = new Set(pages.map(page => page.document));
  const entries = [...documents]
    .flatMap(document => outlineOf(parts, document))
    .flatMap((entry): PageEntry[] => {
      const page = pageOf(attribute(entry, 'OutlineTarget') ?? '');
      const title = attribute(entry, 'Description') ?? '';
      return page === undefined ? [] : [{ title, page, level: numberIn(entry, 'OutlineLevel') }];
    });
  const nodes = pageOutline(doc, entries);
  if (nodes.length) writeOutlineTree(doc, nodes);
}

function outlineOf(parts: Package, document: string): XmlNode[] {
  // "/a/b.fdoc" has its relationships in "/a/_rels/b.fdoc.rels".
  const relationships = document.replace(/([^/]*)$/, '_rels/$1.rels');
  const list = rootOf(parts, relationships)?.children ?? [];
  // Compares just the end of the type, in lower case, so the address before it may vary.
  const structure = list.find(entry => attribute(entry, 'Type')?.toLowerCase().endsWith('documentstructure'));
  const target = structure && attribute(structure, 'Target');
  const outlines = target ? rootOf(parts, resolvePart(target, document))?.properties : undefined;
  // The entries lie two levels below the "Outline" property. If any step on the way to it found
  // nothing, the list is empty.
  return (outlines ?? [])
    .filter(({ name }) => name === 'Outline')
    .flatMap(({ children }) => children)
    .flatMap(outline => childrenNamed(outline, 'OutlineEntry'));
}
