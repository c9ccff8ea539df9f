// The form of a document whose pages were copied: its fields are those of the pages that it has.
import { t } from '../../i18n';
import { annotations, removeAnnotations } from '../../pdf/annotations';
import {
  asDict,
  asRef,
  deleteEntries,
  dictAt,
  dictsAt,
  entryAt,
  flagAt,
  inheritedAt,
  itemsAt,
  nameAt,
  numberAt,
  objectAt,
  setEntry,
  setList,
} from '../../pdf/objects';
import type { PDFContext, PDFDict, PDFDocument, PDFObject, PDFPage, PDFRef } from '../../pdf/pdflib';
import { isOneFile, type SourceCopy } from '../../pdf/sourceCopy';
import { fieldFrame } from '../answers/fieldFrame';
import { writeLook } from '../answers/writeLook';
import { countBoxes } from './boxes';
import {
  type FieldNode,
  fieldNodes,
  formOf,
  fullName,
  isGroup,
  isSignature,
  nameParents,
  parentField,
  terminals,
} from './fieldTree';
import { FIELD_FLAGS, isBox } from './fieldType';
import { joinDefaults } from './joinDefaults';
import { joinFields, repeatButtons } from './joinFields';

const nodesOf = (source: PDFDocument) => fieldNodes(source.context, itemsAt(formOf(source), 'Fields'));

/** Refuses a file whose pages only stand in for an XFA form. */
export function refuseXfa(source: PDFDocument, nodes: readonly FieldNode[] = nodesOf(source)) {
  if (!objectAt(formOf(source), 'XFA') || (nodes.length > 0 && !flagAt(source.catalog, 'NeedsRendering'))) return;
  throw new Error(
    t(
      'Ce document est un formulaire XFA, dont les pages ne peuvent pas être enregistrées. Formulaires › Formulaire XFA permet de le remplir et d’enregistrer ses réponses.',
    ),
  );
}

/** Before a file's pages are copied. */
export function prepareForm(source: PDFDocument, isPrint: boolean) {
  const nodes = nodesOf(source);
  if (!isPrint) refuseXfa(source, nodes);
  nameParents(nodes);
}

interface FormChoices {
  clearSignatureFields?: boolean | undefined;
  /**
   * The signed file becomes another one. Where it stays, what shows who has signed stays on the pages too; but not beside
   * redacted words, which may be names.
   */
  changed?: SourceCopy | undefined;
}

/** Once all pages are placed. The form's own entries are those of the first of the files that has one. */
export function rebuildAcroForm(
  out: PDFDocument,
  copies: readonly SourceCopy[],
  { clearSignatureFields = false, changed }: FormChoices = {},
) {
  const { context } = out;
  const first = copies.find(formOf);
  const form = (first && formOf(first)) ?? context.obj({});
  const calculated = copies.flatMap(copy => dictsAt(formOf(copy), 'CO').map(fullName));
  let tops: PDFRef[] = [];
  let signaturesRemoved = 0;
  let wasSigned = false;

  for (const copy of copies) {
    const nodes = fieldNodes(context, adoptWidgets(context, copy));
    const signatures = emptySignatures(nodes, copy !== changed && !copy.isRedacted);
    if (clearSignatureFields) removeSignatureFields(context, nodes, copy.pages());
    const kept = prune(context, nodes, copy.pages(), copy.isCut);
    // Signatures of pages that were left out don't end here.
    const ended = clearSignatureFields || !copy.lacksPages ? nodes : kept;
    signaturesRemoved += new Set(ended.flatMap(node => signatures.get(node) ?? [])).size;
    wasSigned ||= signatures.size > 0;
    if (copy !== first && kept.length) joinDefaults(form, formOf(copy), kept);
    tops = tops.concat(kept.filter(node => !node.parent).map(node => node.ref));
  }

  const isRearranged = !isOneFile(copies) || copies.some(copy => copy.twins.size > 0);
  if (isRearranged) tops = joinFields(context, tops);
  // Readers would draw the fields of all files anew, without the formats that their scripts have given the answers.
  if (copies.length > 1) deleteEntries(form, 'NeedAppearances');
  // XFA describes the pages as they were, and holds the answers of all of them. The fields are enough without it.
  if (isRearranged || clearSignatureFields || copies.some(copy => copy.isRedacted)) deleteEntries(form, 'XFA');
  // Among the forms there are the appearances of other pages' widgets.
  if (first?.isCut) dropDrawings(form);
  if (wasSigned || clearSignatureFields) deleteEntries(form, 'SigFlags');
  setEntry(form, 'Fields', tops);
  setList(form, 'CO', fieldsNamed(calculated, fieldNodes(context, tops)));

  // Free texts take their fonts from a form too, even from one without fields.
  const stays = tops.length > 0 || (first && !first.isCut);
  const ref = asRef(entryAt(first?.catalog, 'AcroForm'));
  setEntry(out.catalog, 'AcroForm', stays ? (ref ?? context.register(form)) : undefined);
  return { signaturesRemoved };
}

/** Once the answers are written: fields of several files may have stood apart only because the old ones differed. */
export function joinAnswered(out: PDFDocument) {
  const form = formOf(out);
  if (!form) return;
  const calculated = dictsAt(form, 'CO').map(fullName);
  const tops = joinFields(out.context, itemsAt(form, 'Fields') as PDFRef[]);
  setEntry(form, 'Fields', tops);
  setList(form, 'CO', fieldsNamed(calculated, fieldNodes(out.context, tops)));
}

/** Once widgets have left their pages: takes out the fields that no page shows any more, and with the last one the form. */
export function dropUnshownFields(out: PDFDocument) {
  const form = formOf(out);
  if (!form) return;
  const nodes = prune(out.context, fieldNodes(out.context, itemsAt(form, 'Fields')), out.getPages(), true);
  const tops = nodes.filter(node => !node.parent).map(node => node.ref);
  // XFA data hold the answers of all pages, and pictures of them.
  deleteEntries(form, 'XFA');
  dropDrawings(form);
  setEntry(form, 'Fields', tops);
  setList(
    form,
    'CO',
    itemsAt(form, 'CO').filter(entry => out.context.lookup(entry)),
  );
  if (tops.length) return;
  // Free texts take their fonts from it.
  const hasTexts = out
    .getPages()
    .some(page => annotations(page).some(({ dict }) => nameAt(dict, 'Subtype') === 'FreeText'));
  if (hasTexts) deleteEntries(form, 'SigFlags', 'NeedAppearances');
  else deleteEntries(out.catalog, 'AcroForm');
}

/** What a form could draw. Some writers give it the resources of a page, which must keep them. */
export function dropDrawings(form: PDFDict | undefined) {
  const resources = dictAt(form, 'DR')?.clone();
  deleteEntries(resources, 'XObject');
  if (form) setEntry(form, 'DR', resources);
}

const widgetsOn = (pages: readonly PDFPage[]) =>
  pages.flatMap(annotations).filter(({ dict }) => nameAt(dict, 'Subtype') === 'Widget');

/** Gives the top fields, after the widgets and fields that the tree doesn't hold in their place have been put there. */
function adoptWidgets(context: PDFContext, copy: SourceCopy): PDFObject[] {
  const parentOf = (entry: PDFObject) => parentField(asDict(context.lookup(entry)));
  const listed = itemsAt(formOf(copy), 'Fields');
  const tops = listed.filter(entry => !parentOf(entry));
  const known = new Set<PDFObject>(fieldNodes(context, tops).map(node => node.ref));

  for (const start of [...listed.filter(parentOf), ...widgetsOn(copy.pages()).map(widget => widget.ref)]) {
    const line = new Set<PDFObject>();
    for (let entry = start; entry && !known.has(entry); ) {
      known.add(entry);
      line.add(entry);
      const [parent, above] = [parentOf(entry), asRef(entryAt(asDict(context.lookup(entry)), 'Parent'))];
      if (!parent || !above || line.has(above)) {
        tops.push(entry);
        break;
      }
      const kids = itemsAt(parent, 'Kids');
      if (!kids.includes(entry)) setEntry(parent, 'Kids', [...kids, entry]);
      const rank = kids.indexOf(copy.twins.get(entry) as PDFObject);
      if (rank >= 0 && !isGroup(parent)) repeatButtons(parent, itemsAt(parent, 'Opt').slice(rank, rank + 1));
      entry = above;
    }
  }
  return tops;
}

/** No signature is valid in a rewritten file. Its field stays; unless it goes on showing who had signed, it can be signed again. */
function emptySignatures(nodes: readonly FieldNode[], keepLooks: boolean): ReadonlyMap<FieldNode, PDFObject> {
  const signed = nodes.filter(({ dict }) => isSignature(dict));
  const signatures = new Map(
    signed.flatMap(node => {
      const signature = inheritedAt(node.dict, 'V');
      return signature ? [[node, signature] as const] : [];
    }),
  );
  for (const { dict } of signatures.keys()) {
    deleteEntries(dict, 'V');
    if (!keepLooks) setEntry(dict, 'AP', unsignedLook(dict));
    else if (objectAt(dict, 'AP')) setEntry(dict, 'Ff', (numberAt(dict, 'Ff') ?? 0) | FIELD_FLAGS.readOnly);
  }
  return signatures;
}

/** No signature is valid in a file that is written again: takes out what is left of them. */
export function endSignatures(doc: PDFDocument) {
  emptySignatures(nodesOf(doc), false);
  deleteEntries(formOf(doc), 'SigFlags');
  deleteEntries(doc.catalog, 'Perms', 'DSS');
}

/** Its own border and background, where the signature had hidden them. */
function unsignedLook(widget: PDFDict) {
  const frame = fieldFrame(widget);
  return frame.drawn.length ? { N: writeLook(widget, frame, []) } : undefined;
}

function removeSignatureFields(context: PDFContext, nodes: readonly FieldNode[], pages: readonly PDFPage[]) {
  const leaves = nodes.filter(({ dict }) => isSignature(dict) && dictsAt(dict, 'Kids').length === 0);
  const going = new Set(leaves.map(node => node.dict));
  for (const page of pages) removeAnnotations(page, ({ dict }) => going.has(dict));
  for (const { ref } of leaves) context.delete(ref);
}

/**
 * Deletes the fields whose widgets are gone, or an extracted page would carry the answers of all others. One that never
 * had a widget stays as long as its file is whole.
 */
function prune(
  context: PDFContext,
  nodes: readonly FieldNode[],
  pages: readonly PDFPage[],
  isCut: boolean,
): FieldNode[] {
  const shown = new Set(widgetsOn(pages).map(widget => widget.dict));
  const keptKids = new Map<FieldNode | undefined, PDFRef[]>();
  const kept: FieldNode[] = [];
  for (const node of nodes.toReversed()) {
    const { ref, dict, parent } = node;
    const [hadKids, kids] = [itemsAt(dict, 'Kids').length > 0, keptKids.get(node)?.reverse() ?? []];
    if (hadKids) keepKids(dict, kids);
    if (context.lookup(ref) && (kids.length > 0 || shown.has(dict) || (!hadKids && !isCut))) {
      kept.push(node);
      const siblings = keptKids.get(parent) ?? [];
      keptKids.set(parent, siblings);
      siblings.push(ref);
    } else context.delete(ref);
  }
  return kept.reverse();
}

/** A field may list what each of its boxes stands for. */
function keepKids(field: PDFDict, kids: readonly PDFRef[]) {
  const [before, words, stays] = [itemsAt(field, 'Kids'), itemsAt(field, 'Opt'), new Set<PDFObject>(kids)];
  setList(field, 'Kids', kids);
  if (!words.length || !isBox(field) || kids.length === before.length) return;
  setList(
    field,
    'Opt',
    words.filter((_, rank) => !before[rank] || stays.has(before[rank])),
  );
  countBoxes(
    field,
    dictsAt(field, 'Kids'),
    kids.map(kid => before.indexOf(kid)),
  );
}

function fieldsNamed(names: readonly string[], nodes: readonly FieldNode[]): PDFRef[] {
  const fields = new Map(names.map((name): [string, PDFRef[]] => [name, []]));
  for (const { ref, dict } of names.length ? terminals(nodes) : []) fields.get(fullName(dict))?.push(ref);
  return [...fields.values()].flat();
}
