import type { Rect } from '../geometry/geometry';
import { DestResolver } from '../links/destinations';
import { annotations } from '../pdf/annotations';
import { dictAt, entryAt, nameAt, numberAt, objectAt } from '../pdf/objects';
import { rectOf } from '../pdf/pageBoxes';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import { linkGroups, linkTarget } from './linkTargets';
import { type StructureSummary, says } from './structureSummary';

const HIDDEN = 2;
/** 44 pixels. */
const SMALLEST_TARGET = 33;
/** Annotations for printers, which nobody reads. */
const OF_PRINTERS = ['PrinterMark', 'TrapNet'];

/** What the links, fields and comments of a document lack. */
export function countAnnotations(doc: PDFDocument, structure: StructureSummary | undefined) {
  const found = {
    fields: 0,
    fieldsWithoutTip: 0,
    links: 0,
    linksWithoutText: 0,
    /** Comments and links. */
    described: 0,
    withoutDescription: 0,
    targets: 0,
    smallTargets: 0,
    repeatedTargets: 0,
    /** Without a tag. */
    outside: 0,
    pagesWithWrongTabs: 0,
  };
  const resolver = new DestResolver(doc);

  for (const page of doc.getPages()) {
    const all = annotations(page);
    if (all.length && nameAt(page.node, 'Tabs') !== 'S') found.pagesWithWrongTabs++;
    const aims = new Map<string, Rect[]>();
    for (const { ref, dict } of all) {
      const subtype = nameAt(dict, 'Subtype') ?? '';
      if (subtype === 'Popup') continue;
      if (entryAt(dict, 'StructParent') === undefined && !OF_PRINTERS.includes(subtype)) found.outside++;
      const rect = rectOf(objectAt(dict, 'Rect'));
      const isHidden = ((numberAt(dict, 'F') ?? 0) & HIDDEN) !== 0;
      if (rect && !isHidden && ['Link', 'Widget'].includes(subtype)) {
        found.targets++;
        if (Math.min(rect[2] - rect[0], rect[3] - rect[1]) < SMALLEST_TARGET) found.smallTargets++;
      }
      if (subtype === 'Widget') {
        found.fields++;
        if (!hasTip(dict)) found.fieldsWithoutTip++;
        continue;
      }
      if (subtype === 'Link') {
        found.links++;
        if (!says(dict, 'Contents')) found.linksWithoutText++;
        const aim = rect && linkTarget(resolver, dict);
        if (aim) aims.set(aim, [...(aims.get(aim) ?? []), rect]);
      }
      if (OF_PRINTERS.includes(subtype)) continue;
      found.described++;
      const owner = ref && structure?.annotOwner.get(ref);
      if (!says(dict, 'Contents') && !says(owner, 'Alt')) found.withoutDescription++;
    }
    found.repeatedTargets += [...aims.values()].filter(rects => linkGroups(rects) > 1).length;
  }
  return found;
}

/** What a screen reader says of a field. */
const hasTip = (widget: PDFDict) =>
  says(widget, 'TU') || (entryAt(widget, 'T') === undefined && says(dictAt(widget, 'Parent'), 'TU'));
