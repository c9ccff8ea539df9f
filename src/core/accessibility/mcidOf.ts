import { type ContentOp, isDict, isName } from '../content/operands';
import { dictAt, numberAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';

/** The number that a BDC gives to the content after it. `properties` are those of its stream's resources. */
export function mcidOf({ op, args: [, list] }: ContentOp, properties: PDFDict | undefined): number | undefined {
  if (op !== 'BDC') return undefined;
  const mcid = isDict(list)
    ? list.v.get('MCID')
    : isName(list)
      ? numberAt(dictAt(properties, list.v), 'MCID')
      : undefined;
  return typeof mcid === 'number' ? mcid : undefined;
}
