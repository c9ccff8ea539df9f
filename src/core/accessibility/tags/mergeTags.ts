import { t } from '../../i18n';
import { asNumber, itemsAt, setEntry } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { isElement } from '../../structure/walkTags';
import { detach, elementRefs, keepPage, locate, type Tag } from './locateTag';
import { isWithin, type TagPath } from './tagTree';

/** The first of some neighbours takes in the content of the others. Gives the path of that tag, which stays. */
export function mergeTags(doc: PDFDocument, paths: readonly TagPath[]): TagPath {
  const ranks = [...new Set(paths.map(path => path.at(-1) ?? -1))].sort((a, b) => a - b);
  const parentPath = paths[0]?.slice(0, -1) ?? [];
  if (paths.some(path => path.length !== parentPath.length + 1 || !isWithin(path, parentPath)))
    throw new Error(t('seules des balises voisines (de même parent) se fusionnent'));
  if (ranks.length < 2) throw new Error(t('choisissez au moins deux balises à fusionner'));

  const parent = locate(doc, [...parentPath, ranks.at(-1) as number]).at(-2) as Tag;
  const siblings = elementRefs(parent);
  const [kept, ...others] = ranks.map(rank => siblings[rank] as Tag) as [Tag, ...Tag[]];
  const page = kept.page ?? others.find(other => other.page)?.page;
  if (!kept.page) setEntry(kept.dict, 'Pg', page);

  const kids = itemsAt(kept.dict, 'K');
  for (const other of others) {
    for (const entry of itemsAt(other.dict, 'K')) {
      const kid = doc.context.lookup(entry);
      const isElsewhere = other.page && other.page !== page;
      if (isElement(kid)) setEntry(kid, 'P', kept.ref);
      if (isElsewhere && asNumber(kid) !== undefined) {
        kids.push(doc.context.obj({ Type: 'MCR', Pg: other.page, MCID: kid }));
      } else {
        keepPage(kid, other.page, page);
        kids.push(entry);
      }
    }
  }
  setEntry(kept.dict, 'K', kids);
  detach(parent.dict, others);
  for (const { ref } of others) doc.context.delete(ref);
  return [...parentPath, ranks[0] as number];
}
