/**
 * A dialog keeps input from the window that owns it, and Windows leaves it so when the dialog's program has crashed or was
 * ended. The window is named by its handle, as a decimal number.
 */
export async function releaseOwner(window = '') {
  if (process.platform !== 'win32' || !Number(window)) return;
  const { enableWindow } = await import('../system/windows/enableWindow');
  enableWindow(Number(window));
}
