import type { Losses } from '../document/losses';
import { dropActionsWithLinks } from '../links/dropActions';
import { annotations, type PageAnnotation } from '../pdf/annotations';
import { allDicts } from '../pdf/cleanup';
import { deleteEntries, dictAt, dictsAt, nameAt, nameText } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import { loseAnnotations } from './loseAnnotations';

const OUTSIDE_ACTIONS = ['URI', 'GoToR', 'GoToE', 'SubmitForm', 'Launch'];
const leadsOutside = (dict: PDFDict | undefined) => OUTSIDE_ACTIONS.includes(nameAt(dict, 'S') ?? '');

const isLink = ({ dict }: PageAnnotation) => nameAt(dict, 'Subtype') === 'Link';
const isOutside = ({ dict }: PageAnnotation) => leadsOutside(dictAt(dict, 'A'));

/** `links` are all jumps out of the document, whatever makes them; `internalLinks` are the other links. */
export function countLinks(doc: PDFDocument) {
  const links = doc.getPages().flatMap(annotations).filter(isLink);
  const outside = links.filter(isOutside).length;
  return { links: outside + otherJumps(allDicts(doc)), internalLinks: links.length - outside };
}

/** Of buttons, bookmarks and pages, and those that follow other actions. */
function otherJumps(dicts: readonly PDFDict[]): number {
  if (!dicts.some(leadsOutside)) return 0;
  const holders = dicts.filter(dict => nameAt(dict, 'Subtype') !== 'Link' && !leadsOutside(dict));
  return holders.flatMap(dict => dict.keys().flatMap(key => jumpsAt(dict, nameText(key)))).length;
}

const jumpsAt = (dict: PDFDict, key: string) =>
  (key === 'Next' ? dictsAt(dict, key) : [dictAt(dict, key)]).filter(leadsOutside);

/** Takes out what leads out of the document, or with `all` every link. Inner steps that come after one take its place. */
export function removeLinks(doc: PDFDocument, losses: Losses, all = false): number {
  const { links, internalLinks } = countLinks(doc);
  for (const page of doc.getPages()) loseAnnotations(page, link => isLink(link) && (all || isOutside(link)), losses);
  const dicts = allDicts(doc);
  const dead = new Set(dicts.filter(leadsOutside));
  dropActionsWithLinks(doc, dicts, dead);
  losses.annotations ||= dead.size > 0;
  // The beginning of all addresses, and those from which pages were fetched.
  deleteEntries(doc.catalog, 'URI');
  deleteEntries(dictAt(doc.catalog, 'Names'), 'URLS');
  return links + (all ? internalLinks : 0);
}
