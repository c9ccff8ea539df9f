import { documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { shownEditor } from '../../state/frame/frame';
import { derive } from '../../window/slices';

/** There is a document, its author lets pages be added, and the advanced editor doesn't hold it. */
export const canAppend = derive(
  ({ get }) => [get(documentState).pages, get(authorRights), get(shownEditor)],
  ({ length }, { assemblyDenied }, editor) => length > 0 && !assemblyDenied && !editor,
);
