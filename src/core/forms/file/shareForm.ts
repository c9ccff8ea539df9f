import { annotations } from '../../pdf/annotations';
import { ancestry, deleteEntries, inheritedAt, itemsAt } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import type { Share } from '../../pdf/share';
import { fieldNodes, formOf, isGroup, isSignature } from './fieldTree';

/** Which fields have something on some pages of a file. */
export function shareForm(doc: PDFDocument) {
  const nodes = fieldNodes(doc.context, itemsAt(formOf(doc), 'Fields'));
  // A form tells of what was signed anywhere in it.
  const unsigned = nodes.filter(({ dict }) => !(isSignature(dict) && inheritedAt(dict, 'V')));
  const fields = new Map(unsigned.map(({ ref, dict }) => [ref, dict]));
  const groups = new Map(nodes.flatMap(({ ref, dict }) => (isGroup(dict) ? [[dict, ref]] : [])));

  return (share: Share) => {
    const form = share.ownAt(share.catalog, 'AcroForm');
    if (!form) return;
    // XFA data hold the answers and the looks of all pages.
    deleteEntries(form, 'XFA');
    deleteEntries(share.ownAt(form, 'DR'), 'XObject');
    const shown = new Set([...share.pages].flatMap(annotations).flatMap(({ dict }) => ancestry(dict)));
    share.rules.push(ref => {
      const field = fields.get(ref);
      return !!field && !shown.has(field);
    });
    share.shorten(form, 'Fields');
    for (const dict of shown) {
      const ref = groups.get(dict);
      const group = ref && share.own(ref);
      if (group) share.shorten(group, 'Kids');
    }
  };
}
