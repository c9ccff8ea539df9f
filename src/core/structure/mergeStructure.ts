// The structure trees of tagged files (ISO 32000-1, 14.7), in a document whose pages were copied.
import { asDict, asRef, dictAt, ensureDict, entryAt, itemsAt, nameAt, setEntry, setList, textAt } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';

type Holder = { catalog: PDFDict };

export const structureRoot = ({ catalog }: Holder) => dictAt(catalog, 'StructTreeRoot');
export const isTagged = (doc: Holder) => structureRoot(doc) !== undefined;
/** Some programs tag nothing but a picture that they have put on a page. */
export const tagsContent = (doc: PDFDocument) =>
  isTagged(doc) && doc.getPages().some(({ node }) => entryAt(node, 'StructParents'));

/** The first file that names a language gives it. */
export function copyLanguage(out: Holder, copy: Holder) {
  if (!entryAt(out.catalog, 'Lang')) setEntry(out.catalog, 'Lang', entryAt(copy.catalog, 'Lang'));
}

/** Joins the copied trees under the first one's root. `finishStructure` must follow. */
export function mergeStructure(out: PDFDocument, copies: readonly Holder[]) {
  const { context, catalog } = out;
  const tagged = copies.filter(isTagged);
  const roots = tagged.map(structureRoot) as PDFDict[];
  const [root, ...others] = roots;
  if (!root) return;
  setEntry(catalog, 'StructTreeRoot', asRef(entryAt(tagged[0]?.catalog, 'StructTreeRoot')) ?? context.register(root));
  if (!entryAt(catalog, 'MarkInfo') || others.length) setEntry(ensureDict(catalog, 'MarkInfo'), 'Marked', true);

  for (const other of others) {
    for (const key of ['RoleMap', 'ClassMap']) {
      for (const [name, value] of dictAt(other, key)?.entries() ?? []) {
        if (!ensureDict(root, key).has(name)) ensureDict(root, key).set(name, value);
      }
    }
    setList(root, 'Namespaces', [...itemsAt(root, 'Namespaces'), ...itemsAt(other, 'Namespaces')]);
  }

  // Files that each are one Document become one Document.
  const documents = roots.map(each => onlyDocument(each, dictAt(root, 'RoleMap')));
  const asOne = others.length > 0 && documents.every(Boolean);
  const kids = tagged.flatMap((copy, index) => {
    const holder = asOne ? documents[index] : roots[index];
    const spoken = textAt(holder, 'Lang') ? holder : copy.catalog;
    const language = textAt(spoken, 'Lang') === textAt(catalog, 'Lang') ? undefined : entryAt(spoken, 'Lang');
    return itemsAt(holder, 'K').map(kid => {
      // What they inherited stays theirs.
      const element = asDict(context.lookup(kid));
      if (!context.lookup(kid)) return kid;
      if (!element) return { Type: 'MCR', Pg: entryAt(holder, 'Pg'), MCID: kid };
      if (!entryAt(element, 'Pg')) setEntry(element, 'Pg', entryAt(holder, 'Pg'));
      if (!entryAt(element, 'Lang') && entryAt(element, 'S')) setEntry(element, 'Lang', language);
      return kid;
    });
  });
  setEntry(root, 'K', asOne ? [context.obj({ Type: 'StructElem', S: 'Document', K: kids })] : kids);
}

function onlyDocument(root: PDFDict, roles: PDFDict | undefined): PDFDict | undefined {
  const [top, ...more] = itemsAt(root, 'K');
  const element = asDict(root.context.lookup(top));
  const type = nameAt(element, 'S') ?? '';
  return more.length === 0 && (nameAt(roles, type) ?? type) === 'Document' ? element : undefined;
}
