import { asDict, deleteEntries, dictAt, dictOf, entriesOf, inheritedAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { LAYER_KEYS } from './ownLayer';

/** What the editor has added is redacted like all else, so it is no longer a layer of its own that could be edited. */
export function adoptLayer({ node }: PDFPage) {
  for (const [, form] of entriesOf(dictAt(asDict(inheritedAt(node, 'Resources')), 'XObject'))) {
    deleteEntries(dictOf(form), ...LAYER_KEYS);
  }
}
