import { dictsIn, reachableRefs } from '../../pdf/cleanup';
import type { PDFDict } from '../../pdf/pdflib';
import type { Inspection } from './inspection';

/** All dictionaries that the file has: `seen.once(dictsOf)`. */
export const dictsOf = ({ doc }: Inspection): PDFDict[] =>
  dictsIn([...reachableRefs(doc)].flatMap(ref => doc.context.lookup(ref) ?? []));
