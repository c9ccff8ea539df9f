import { lazy } from 'react';
import { shownEditor } from '../../state/frame/frame';
import { textsOver } from '../../state/typing/textsOver';
import { useSlice } from '../../window/hooks';

const TextsOverNotice = lazy(() => import('./TextsOverNotice'));

/** What was saved, signed, sent or printed has texts that can't be read: it stays until they can, or the user closes it. */
export function TextsOverHost() {
  const isEditor = useSlice(shownEditor, Boolean);
  const hasSome = useSlice(textsOver).length > 0;
  return <div role="status">{hasSome && !isEditor && <TextsOverNotice />}</div>;
}
