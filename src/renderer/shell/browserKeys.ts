/** Keeps a key that the page has no use for from the browser, which would print, reload or leave the page. */
export function withholdFromBrowser(press: KeyboardEvent) {
  if (isBrowserKey(press)) press.preventDefault();
}

function isBrowserKey({ key, ctrlKey, altKey, shiftKey }: KeyboardEvent) {
  // With Ctrl, Alt is AltGr and types a character.
  if (altKey) return !ctrlKey && ['ArrowLeft', 'ArrowRight', 'Home'].includes(key);
  // The menu of a field.
  if (key === 'F10' && shiftKey) return false;
  return /^F\d+$/.test(key) || (ctrlKey && key.length === 1 && !'acvxyz'.includes(key.toLowerCase()));
}
