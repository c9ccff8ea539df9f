/*
 * Shows the stored author name in a field and keeps edits in a local draft, which end hands to
 * saveAuthor.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { authorState, saveAuthor } from '../../state/comments/author';
import { useAppWindow, useSlice } from '../../window/hooks';
import { onEnter } from '../kit/keys/onEnter';

/** Who signs new comments. The name counts once the field is left, or goes. */
export function AuthorInput() {
  const app = useAppWindow();
  const { author } = useSlice(authorState);
  // Null means that nothing is waiting to be saved, so end then saves nothing. An emptied field is
  // '' and does get saved.
  const [typed, setTyped] = useState<string | null>(null);
  function end() {
    if (typed !== null) saveAuthor(app, typed);
    setTyped(null);
  }
  const endWithField = useEffectEvent(end);
  useEffect(() => () => endWithField(), []);
  return (
    <input
      type="text"
      dir="auto"
      value={typed ?? author}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={end}
      onKeyDown={onEnter(end)}
    />
  );
}
