/*
 * Joins the document open in this window with those the platform lists, dropping listed ones at
 * the same location but keeping any without one.
 */
import type { AppWindow } from '../../window/appWindow';
import { documentState } from '../document/document';

/** The documents of this tab and of all others. */
export async function openInTabs(app: AppWindow) {
  const { file, dirty } = app.get(documentState);
  const others = await app.platform.tabs.openDocuments();
  const here = file ? [{ title: file.name, location: file.location, dirty }] : [];
  return [...here, ...others.filter(({ location }) => !location || location !== file?.location)];
}
