import { documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { derive } from '../../window/slices';

/** There is a document, and its author lets pages be added. */
export const canAppend = derive(
  ({ get }) => [get(documentState).pages, get(authorRights)],
  ({ length }, { assemblyDenied }) => length > 0 && !assemblyDenied,
);
