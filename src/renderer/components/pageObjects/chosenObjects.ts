import { pageObjects } from '../../pdf/editing/pageObjects';
import { documentState, sourceLookup } from '../../state/document/document';
import type { PlacedSelection } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';
import { copyObjects } from './copyObjects';
import { type ChosenObjects, deleteObjects } from './editPageObjects';

async function chosenObjects(app: AppWindow, { pageId, ids }: PlacedSelection): Promise<ChosenObjects> {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const objects = source ? await pageObjects(source, page.pageIndex) : [];
  return { pageId, objects: objects.filter(({ key }) => ids.includes(key)) };
}

// For the commands of the window. By the time they are done, something else may be selected.
export const deleteChosen = async (app: AppWindow, chosen: PlacedSelection) =>
  deleteObjects(app, await chosenObjects(app, chosen));
export const copyChosen = async (app: AppWindow, chosen: PlacedSelection, cuts: boolean) =>
  copyObjects(app, await chosenObjects(app, chosen), cuts);
