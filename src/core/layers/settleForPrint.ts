import { groupsAt, layerProperties, shownBy, usageState } from '../document/readLayers';
import { deleteEntries, dictAt, dictsAt, ensureDict, itemsAt, nameAt, setEntry, setList } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFRef } from '../pdf/pdflib';

/**
 * Every layer is from now on as a print of the document shows it. Readers disagree about what a layer's /Usage means
 * where no application lists it, so it goes.
 */
export function settleForPrint(doc: PDFDocument) {
  const properties = layerProperties(doc);
  const groups = groupsAt(properties, 'OCGs');
  if (!properties || groups.length === 0) return;
  const configuration = ensureDict(properties, 'D');
  const isPrinted = printedBy(configuration);
  const hidden = groups.filter(group => !isPrinted(group));
  for (const group of groups) deleteEntries(doc.context.lookup(group) as PDFDict, 'Usage');
  deleteEntries(configuration, 'BaseState', 'ON', 'AS', 'RBGroups');
  setList(configuration, 'OFF', hidden);
}

function printedBy(configuration: PDFDict) {
  const isShown = shownBy(configuration);
  const applications = dictsAt(configuration, 'AS').filter(application => nameAt(application, 'Event') === 'Print');
  const applied = new Set(applications.flatMap(application => itemsAt(application, 'OCGs')));
  return (group: PDFRef) => {
    const state = applied.has(group) && usageState(configuration.context.lookup(group) as PDFDict, 'print');
    return state ? state === 'ON' : isShown(group);
  };
}

/** The layers that the drawings of a new document have from this one, as they are in it. */
export function carryLayers(doc: PDFDocument, out: PDFDocument, copyOf: (layer: PDFRef) => PDFRef | undefined) {
  const properties = layerProperties(doc);
  const isShown = shownBy(dictAt(properties, 'D'));
  const used = groupsAt(properties, 'OCGs').flatMap(layer => {
    const copy = copyOf(layer);
    return copy ? [{ copy, isHidden: !isShown(layer) }] : [];
  });
  if (used.length === 0) return;
  const OCGs = used.map(({ copy }) => copy);
  const D = out.context.obj({ Order: OCGs }) as PDFDict;
  setList(
    D,
    'OFF',
    used.flatMap(({ copy, isHidden }) => (isHidden ? copy : [])),
  );
  setEntry(out.catalog, 'OCProperties', { OCGs, D });
}
