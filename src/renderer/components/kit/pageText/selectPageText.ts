import { t } from '../../../i18n';
import { setStatus } from '../../../state/frame/status';
import { chooseTool, toolSettings } from '../../../state/tools';
import { viewPosition } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { currentPageElement } from '../keys/viewerKeys';

/** A text layer is laid after the pictures in view. */
const MOST_FRAMES = 120;

const selectsText = (app: AppWindow) => ['select', 'selectText'].includes(app.get(toolSettings).tool);

const textLayer = (app: AppWindow) => currentPageElement(app)?.querySelector('.textLayer');

/** Selects the text of the current page; false when it shows none, or the tool in hand selects none. */
export function selectPageText(app: AppWindow) {
  const layer = textLayer(app);
  if (!selectsText(app) || !layer?.textContent.trim()) return false;
  getSelection()?.selectAllChildren(layer);
  const x = app.get(viewPosition).current + 1;
  setStatus(app, t('Tout le texte de la page {x} est sélectionné : Ctrl+C pour le copier.', { x }));
  return true;
}

/** With any tool in hand. */
export async function selectPageTextCommand(app: AppWindow) {
  if (!selectsText(app)) chooseTool(app, 'select');
  for (let frames = 0; frames < MOST_FRAMES && !textLayer(app); frames++) await new Promise(requestAnimationFrame);
  if (!selectPageText(app)) setStatus(app, t('Cette page n’a pas de texte à sélectionner.'));
}
