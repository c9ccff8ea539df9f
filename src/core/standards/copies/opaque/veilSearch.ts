import { asDict, dictAt, dictOf, entriesOf, nameAt } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { isVeil, NO_VEIL, veilAfter } from './veil';

type Drawing = 'XObject' | 'Pattern' | 'Font';

/** Whether something drawn with these resources may let the ground shine through. Looks into drawings of these kinds. */
export function createVeilSearch(isSoftImage: (image: PDFDict) => boolean, kinds: readonly Drawing[]) {
  const known = new Map<PDFDict, boolean>();
  return function hasVeil(resources: PDFDict | undefined): boolean {
    if (!resources) return false;
    const found = known.get(resources);
    if (found !== undefined) return found;
    known.set(resources, false);
    const drawings = kinds.flatMap(kind =>
      entriesOf(dictAt(resources, kind)).flatMap(([, item]) => dictOf(item) ?? []),
    );
    const veiled =
      entriesOf(dictAt(resources, 'ExtGState')).some(([, state]) => isVeil(veilAfter(asDict(state), NO_VEIL))) ||
      drawings.some(dict =>
        nameAt(dict, 'Subtype') === 'Image' ? isSoftImage(dict) : hasVeil(dictAt(dict, 'Resources')),
      );
    known.set(resources, veiled);
    return veiled;
  };
}
