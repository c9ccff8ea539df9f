import { lazy, Suspense } from 'react';
import { documentState, hasDoc } from '../../state/document';
import { useSlice } from '../../window/hooks';
import { ViewerHost } from '../viewer/ViewerHost';
import { awaitsDocument } from './openDocuments';

const StartPage = lazy(() => import('../backstage/StartPage'));

export function DocumentArea() {
  // Another document starts with a view of its own, without the history of the last.
  const edition = useSlice(documentState, state => state.edition);
  const isAwaited = useSlice(awaitsDocument);
  if (useSlice(hasDoc)) return <ViewerHost key={edition} />;
  return <Suspense>{!isAwaited && <StartPage />}</Suspense>;
}
