// Loaded when a comment is selected: it measures texts with the object library.

import type { Annotation } from '../../../../core/comments/annotation';
import { applyFormat } from '../../../../core/comments/applyFormat';
import type { CommentFormat } from '../../../../core/comments/commentFormat';
import { arrangeAnnotations } from '../../../../core/comments/shape/arrange';
import { ARRANGE_LABELS, type ArrangeOperation } from '../../../../core/placed/arrangeLabels';
import { t } from '../../../i18n';
import { replaceComments } from '../../../state/comments/comments';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { formatTargets } from './formatTargets';

/**
 * Compares by identity and by position: `after` must keep the order and length of `before`, and a
 * comment that stays as it was must come back as the same object, or it counts as changed.
 */
function replaceChanged(app: AppWindow, pageId: string, before: readonly Annotation[], after: readonly Annotation[]) {
  const changed = after.filter((comment, at) => comment !== before[at]);
  // An empty list ends here, so a format that changes nothing replaces nothing.
  if (changed.length) replaceComments(app, pageId, changed);
}

/** Of all selected comments, as one step. Each takes what its kind has. */
export function changeFormat(app: AppWindow, change: Partial<CommentFormat>) {
  const { pageId, comments, formatted, protects } = app.get(formatTargets);
  // Refuses only when no free comment is left: with a protected one selected first and two free
  // ones beside it, the two are still changed.
  if (protects && !comments.length)
    return setStatus(app, t('Commentaire protégé : décochez « Protégé » dans ses propriétés pour le modifier.'));
  replaceChanged(
    app,
    pageId,
    formatted,
    formatted.map(comment => applyFormat(comment, change)),
  );
}

/** After the first one. */
export function arrangeComments(app: AppWindow, operation: ArrangeOperation) {
  const { pageId, comments } = app.get(formatTargets);
  const count = comments.length;
  // Protected ones are already left out of the count: two selected comments, one of them locked,
  // give 1 and this hint.
  if (count < 2)
    return setStatus(app, t('Ctrl + clic sur d’autres commentaires de la page pour les disposer ensemble.'));
  replaceChanged(app, pageId, comments, arrangeAnnotations(comments, operation));
  const op = t(ARRANGE_LABELS[operation]);
  setStatus(app, t('{count} commentaire(s) disposé(s) : {op}.', { count, op }));
}
