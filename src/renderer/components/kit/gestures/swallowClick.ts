/** The end of a drag is no click, though the browser reports one. */
export function swallowClick() {
  const waiting = new AbortController();
  addEventListener('click', click => click.stopPropagation(), { capture: true, signal: waiting.signal });
  // The click comes with the release, or not at all.
  setTimeout(() => waiting.abort());
}
