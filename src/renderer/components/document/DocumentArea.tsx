import { documentState, hasDoc } from '../../state/document/document';
import { useSlice } from '../../window/hooks';
import { StartPage } from '../backstage/StartPage';
import { showsStartPage } from '../files/opening/openDocuments';
import { ViewerHost } from '../viewer/ViewerHost';

export function DocumentArea() {
  // Another document starts with a view of its own, without the history of the last.
  const edition = useSlice(documentState, state => state.edition);
  const isEmpty = useSlice(showsStartPage);
  const isThere = useSlice(hasDoc);
  // The view for the next document is made before that comes.
  return (
    <>
      <ViewerHost key={isThere ? edition : edition + 1} />
      {!isThere && isEmpty && <StartPage />}
    </>
  );
}
