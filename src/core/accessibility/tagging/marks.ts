import { type ContentOp, isDict, isName, type Operand } from '../../content/operands';
import { dictAt, entryAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';

/** Tells an artifact that the program has marked from one of the author: it is marked anew at each save. */
const OWN = 'OPdf';

export const OPEN_ARTIFACT = `/Artifact<</${OWN} true>>BDC`;
export const openMark = (tag: 'P' | 'Figure', mcid: number) => `/${tag}<</MCID ${mcid}>>BDC`;

/** What a mark can say of the text in it, besides its number. */
const SAID = ['ActualText', 'E', 'Lang'];

/** Whether a mark that is found in the content stays there. All others are those of an earlier tagging. */
export function markThatStays({ args: [tag, properties] }: ContentOp, resources: PDFDict | undefined) {
  const name = isName(tag) ? tag.v : '';
  const says = (key: string) => hasProperty(properties, resources, key);
  if (name === 'Artifact') return says(OWN) ? undefined : 'artifact';
  return name === 'OC' ? 'layer' : SAID.some(says) ? 'words' : undefined;
}

function hasProperty(properties: Operand | undefined, resources: PDFDict | undefined, key: string) {
  if (isDict(properties)) return properties.v.has(key);
  return isName(properties) && !!entryAt(dictAt(dictAt(resources, 'Properties'), properties.v), key);
}
