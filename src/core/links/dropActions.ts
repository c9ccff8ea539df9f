import { removeAnnotations } from '../pdf/annotations';
import {
  asDict,
  dictAt,
  dictsAt,
  entryAt,
  itemsAt,
  nameAt,
  nameText,
  setEntry,
  setList,
  storedEntries,
} from '../pdf/objects';
import { PDFArray, type PDFDict, type PDFDocument, type PDFObject } from '../pdf/pdflib';

/** What was chained after an action takes its place. */
export function dropActions(holder: PDFDict, dead: ReadonlySet<PDFObject | undefined>) {
  for (const [name, value] of storedEntries(holder)) {
    const object = holder.context.lookup(value);
    const isList = object instanceof PDFArray;
    if (!isList && !dead.has(object)) continue;
    const key = nameText(name);
    if (isList && key !== 'Next') continue;
    const actions = new Set(dictsAt(holder, key));
    for (const action of actions) if (dead.has(action)) for (const next of dictsAt(action, 'Next')) actions.add(next);
    const alive = [...actions].filter(action => !dead.has(action));
    if (alive.length === actions.size) continue;

    // Copies: an action may be shared, and a chain may be a ring.
    const [first, ...rest] = alive.map(action => holder.context.register(action.clone()));
    const head = asDict(holder.context.lookup(first));
    if (head && rest.length) setList(head, 'Next', [...itemsAt(head, 'Next'), ...rest]);
    setEntry(holder, key, first);
  }
}

/** Drops the actions of a whole document, given with all its dictionaries. The links that did nothing else go. */
export function dropActionsWithLinks(doc: PDFDocument, dicts: readonly PDFDict[], dead: ReadonlySet<PDFDict>) {
  if (dead.size === 0) return;
  const acting = new Set(dicts.filter(dict => dictAt(dict, 'A')));
  for (const dict of dicts) dropActions(dict, dead);
  const hasLost = (dict: PDFDict) => acting.has(dict) && !entryAt(dict, 'A');
  for (const page of doc.getPages())
    removeAnnotations(page, ({ dict }) => nameAt(dict, 'Subtype') === 'Link' && hasLost(dict));
}
