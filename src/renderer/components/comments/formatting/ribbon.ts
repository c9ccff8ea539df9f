/*
 * Derives what the ribbon needs to show and change comments: the format of the selected one, the
 * count of those that can be arranged, and the actions. A change goes from the ribbon to the tool
 * settings, to the selected comments, or to both. The code that changes comments is imported at
 * the first use, so those actions end later than the call that starts them.
 */
import { formatOf } from '../../../../core/comments/formatOf';
import { t } from '../../../i18n';
import { commentsUi, selectComment, selectedComment } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import type { BroughtInputs } from '../../../state/frame/ribbonInputs';
import { setStatus } from '../../../state/frame/status';
import { changeToolSettings, type ToolSettings, toolSettings } from '../../../state/tools';
import { viewPosition } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';
import { formatTargets } from './formatTargets';
import { KEEPS_LOOK } from './keepsLook';

const formatting = () => import('./changeFormat');

/** Goes to the selected comments; without any, to those that the tool will make. */
function changeSettings(app: AppWindow, change: Partial<ToolSettings>) {
  // A change that names a tool goes to the settings even while a comment is selected.
  const isSelected = !change.tool && !!app.get(selectedComment);
  // A tool that is still in hand goes on in the same way.
  if (!isSelected || app.get(toolSettings).tool !== 'select') changeToolSettings(app, change);
  if (isSelected) void formatting().then(({ changeFormat }) => changeFormat(app, change));
}

function selectPageComments(app: AppWindow) {
  const { current } = app.get(viewPosition);
  const page = app.get(documentState).pages[current];
  // Locked comments are left out: of five with two locked, three are selected and the message says
  // 3.
  const ids = page?.annotations.flatMap(({ id, locked }) => (locked ? [] : id)) ?? [];
  const [first, ...others] = ids;
  if (!page || !first) return setStatus(app, t('Aucun commentaire sur cette page.'));
  selectComment(app, { pageId: page.id, annotationId: first });
  // The first id is the selected comment and `multi` holds the rest: for a, b and c, a is selected
  // and the set has b and c.
  app.set(commentsUi, { multi: new Set(others) });
  setStatus(app, t('{count} commentaire(s) sélectionné(s) sur la page {x}.', { count: ids.length, x: current + 1 }));
}

export const commentRibbon = derive(
  app => [app, app.get(selectedComment), app.get(formatTargets), app.get(commentsUi).popups],
  (app, selected, targets, notePopups): Partial<BroughtInputs> => ({
    changeSettings: change => changeSettings(app, change),
    selectedComment: selected ? formatOf(selected.annotation) : null,
    formatRefusal: selected && !targets.protects && targets.formatted.length === 0 ? KEEPS_LOOK : undefined,
    commentCount: targets.comments.length,
    arrangeComments: operation => void formatting().then(({ arrangeComments }) => arrangeComments(app, operation)),
    selectPageComments: () => selectPageComments(app),
    notePopups,
  }),
);
