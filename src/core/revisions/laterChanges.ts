import { formOf } from '../forms/file/fieldTree';
import { asText, entryAt, listAt, objectAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import type { PDFDocument, PDFObject } from '../pdf/pdflib';
import { type Circumstances, changesAfter, type LaterChanges } from '../signing/revisions/changesAfter';
import { createSameness } from '../signing/revisions/sameness';
import { comparedPages, samePages } from './pairPages';

/**
 * What was done to a file since so many of its bytes were signed. Whether its pages have changed is asked of what they show:
 * programs hang them into another tree, and readers mend damage each in their own way.
 */
export async function laterChanges(
  file: Uint8Array,
  length: number,
  circumstances: Circumstances = {},
): Promise<LaterChanges> {
  const later = await changesAfter(file, length, circumstances);
  const isSaid = later.changes.includes('pages');
  if (isSaid ? !later.hasOtherTree : !later.changes.includes('damaged')) return later;
  const isSeen = await showOthers(file, length, circumstances.password).catch(() => isSaid);
  const others = later.changes.filter(kind => kind !== 'pages');
  if (isSeen) return { ...later, changes: ['pages', ...others] };
  return { ...later, changes: others.length ? others : ['other'] };
}

async function showOthers(file: Uint8Array, length: number, password?: string): Promise<boolean> {
  const [was, is] = [await openPdf(file.subarray(0, length), password), await openPdf(file, password)];
  const isSame = createSameness(was.context, is.context);
  const [before, after] = [comparedPages(was), comparedPages(is)];
  const partners = samePages(before, after, isSame);
  return (
    before.length !== after.length ||
    after.some(page => partners.get(page)?.index !== page.index) ||
    !isSame(entryAt(was.catalog, 'OCProperties'), entryAt(is.catalog, 'OCProperties')) ||
    // Who fills in a form without knowing XFA takes that out of it: what is left are the pages.
    (hasXfa(is) && !(hasXfa(was) && isSame(xfaTemplate(was), xfaTemplate(is))))
  );
}

const hasXfa = (doc: PDFDocument) => !!objectAt(formOf(doc), 'XFA');

/** What readers that know such forms show in the place of the pages. One that is a single stream has its answers in it, too. */
function xfaTemplate(doc: PDFDocument): PDFObject | undefined {
  const packets = listAt(formOf(doc), 'XFA') ?? [];
  const at = packets.findIndex(packet => asText(packet) === 'template');
  return at < 0 ? undefined : packets[at + 1];
}
