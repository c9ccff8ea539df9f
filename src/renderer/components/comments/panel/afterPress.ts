/**
 * Acts at once, unless the pointer is pressed: then just before its click. What moves between the two would be missed
 * by the click, which only comes where the pointer is still over what it has pressed.
 */
export function afterPress(act: () => void) {
  if (!document.querySelector(':active')) return act();
  const waiting = new AbortController();
  const end = () => {
    if (waiting.signal.aborted) return;
    waiting.abort();
    act();
  };
  const { signal } = waiting;
  // The list of a `select` keeps the release of the pointer for itself.
  for (const type of ['click', 'change', 'keydown']) addEventListener(type, end, { capture: true, signal });
  for (const type of ['pointerup', 'pointercancel']) addEventListener(type, () => setTimeout(end), { signal });
}
