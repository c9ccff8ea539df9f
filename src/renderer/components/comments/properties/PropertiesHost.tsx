/*
 * Shows the properties dialog for the comment whose place stands in `commentsUi.properties`, and
 * writes back what the dialog returns. A derived slice turns that place into the live comment, so
 * the dialog follows changes to the document and goes away when the page or comment does. Applying
 * changes the comment first, then closes, then stores a given subject as the usual one for the
 * tools of that kind.
 */
import { isShownByFile } from '../../../../core/comments/takenComment';
import { t } from '../../../i18n';
import { changeComment, commentRefusal, commentsUi } from '../../../state/comments/comments';
import { loadToolDefaults, patchToolDefaults, toolsForKind } from '../../../state/comments/toolDefaults';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { toolSettings } from '../../../state/tools';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { derive } from '../../../window/slices';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const CommentPropertiesDialog = lateDialog(() => import('./CommentPropertiesDialog'));

/**
 * Gives something falsy when no place is set or when its page or comment is gone; the host then
 * renders nothing.
 */
const shownComment = derive(
  ({ get }) => [get(documentState).pages, get(commentsUi).properties],
  (pages, place) => {
    const page = pages.find(({ id }) => id === place?.pageId);
    const comment = page?.annotations.find(({ id }) => id === place?.annotationId);
    return page && comment && { comment, keepsLook: isShownByFile(comment, page) };
  },
);

export function PropertiesHost() {
  const app = useAppWindow();
  const place = useSlice(commentsUi, ({ properties }) => properties);
  const shown = useSlice(shownComment);
  const refusal = useSlice(commentRefusal);
  if (!place || !shown) return null;

  const { comment, keepsLook } = shown;
  const tools = toolsForKind(comment);
  // The first tool speaks for the kind. Without one the dialog gets `undefined` as its usual
  // subject, while a tool with no stored subject gives an empty string.
  const [tool] = tools;
  const close = () => app.set(commentsUi, { properties: null });
  return (
    <CommentPropertiesDialog
      key={comment.id}
      comment={comment}
      keepsLook={keepsLook}
      usualSubject={tool && (loadToolDefaults(tool)?.subject ?? '')}
      refusal={refusal}
      onApply={(change, subject) => {
        // Kept from before the change, since the lists are compared by identity below to tell
        // whether anything was changed.
        const { pages } = app.get(documentState);
        changeComment(app, place, change);
        close();
        if (subject !== undefined) {
          // A subject left empty is passed on as `undefined`, not as an empty text.
          const usual = { subject: subject || undefined };
          for (const tool of tools) patchToolDefaults(tool, usual);
          // The tool in hand works from `toolSettings`, so the stored defaults alone would not
          // reach it.
          if (tools.includes(app.get(toolSettings).tool)) app.set(toolSettings, usual);
        }
        const isChanged = app.get(documentState).pages !== pages || subject !== undefined;
        if (isChanged) setStatus(app, t('Propriétés du commentaire modifiées.'));
      }}
      onClose={close}
    />
  );
}
