/** Keeps a key that the page has no use for from the browser, which would print, reload or leave the page. */
export function withholdFromBrowser(press: KeyboardEvent) {
  if (isBrowserKey(press)) press.preventDefault();
}

function isBrowserKey({ key, ctrlKey, altKey, shiftKey }: KeyboardEvent) {
  // With Ctrl, Alt is AltGr and types a character. With a letter it opens the browser's menu.
  if (altKey) return !ctrlKey && /^([a-z]|ArrowLeft|ArrowRight|Home)$/i.test(key);
  // The browser's task manager, and the list of what it could forget.
  if (shiftKey && (key === 'Escape' || (key === 'Delete' && ctrlKey))) return true;
  // The menu of a field.
  if (key === 'F10' && shiftKey) return false;
  const editKeys = shiftKey ? 'vz' : 'acvxyz';
  return /^(F\d+|Browser.+)$/.test(key) || (ctrlKey && key.length === 1 && !editKeys.includes(key.toLowerCase()));
}
