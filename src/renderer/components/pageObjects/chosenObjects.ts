/*
 * Lets window commands delete or copy the selected objects without the surface being involved. The
 * selection holds keys alone, so the objects are first read again from the page's file and then
 * handed to the edit functions.
 */
import { pageObjects } from '../../pdf/editing/pageObjects';
import { documentState, sourceLookup } from '../../state/document/document';
import { selection } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';
import { copyObjects } from './copyObjects';
import { type ChosenObjects, deleteObjects } from './editPageObjects';

/**
 * With no selection, page or source the list is empty, and both commands then change nothing.
 */
async function chosenObjects(app: AppWindow): Promise<ChosenObjects> {
  const { pageId = '', ids = [] } = app.get(selection).pageObjects ?? {};
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const objects = source ? await pageObjects(source, page.pageIndex) : [];
  return { pageId, objects: objects.filter(({ key }) => ids.includes(key)) };
}

// For the commands of the window.
export const deleteChosen = async (app: AppWindow) => deleteObjects(app, await chosenObjects(app));
export const copyChosen = async (app: AppWindow, cuts: boolean) => copyObjects(app, await chosenObjects(app), cuts);
