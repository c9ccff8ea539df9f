import { documentState, hasDoc } from '../../state/document';
import { useSlice } from '../../window/hooks';
import { StartPage } from '../backstage/StartPage';
import { ViewerHost } from '../viewer/ViewerHost';
import { showsStartPage } from './openDocuments';

export function DocumentArea() {
  // Another document starts with a view of its own, without the history of the last.
  const edition = useSlice(documentState, state => state.edition);
  const isEmpty = useSlice(showsStartPage);
  if (useSlice(hasDoc)) return <ViewerHost key={edition} />;
  return isEmpty && <StartPage />;
}
