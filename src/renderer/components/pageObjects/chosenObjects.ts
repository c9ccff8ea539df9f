import { pageObjects } from '../../pdf/pageObjects';
import { documentState, sourceLookup } from '../../state/document';
import { selection, selectOnPage } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';
import type { ChosenObjects } from './editPageObjects';

/** The one that was chosen last comes last. */
export const selectObjects = (app: AppWindow, pageId: string, keys: readonly string[]) =>
  selectOnPage(app, 'pageObjects', keys.length ? { pageId, keys } : null);

/** What is selected, for a command of the window. */
export async function chosenObjects(app: AppWindow): Promise<ChosenObjects | null> {
  const { pageId, keys = [] } = app.get(selection).pageObjects ?? {};
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  if (!source) return null;
  const objects = await pageObjects(source, page.pageIndex);
  return { pageId: page.id, objects: objects.filter(({ key }) => keys.includes(key)) };
}
