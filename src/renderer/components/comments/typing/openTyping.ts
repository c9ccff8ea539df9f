import { type Annotation, isWritten } from '../../../../core/comments/annotation';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import { fitFrame } from '../../../../core/comments/text/textFrame';
import { createHistory } from '../../../../core/document/history';
import { totalRotation } from '../../../../core/geometry/pageSize';
import { rectFromVisualBox } from '../../../../core/geometry/viewGeometry';
import { compact } from '../../../../shared/compact';
import { sizeIn } from '../../../pdf/opening/source';
import {
  commentsUi,
  endHiding,
  findComment,
  mayComment,
  openTextEditor,
  type TextEditor,
} from '../../../state/comments/comments';
import { sourceLookup } from '../../../state/document/document';
import { toolSettings } from '../../../state/tools';
import { type TypedState, typing } from '../../../state/typing/commentTyping';
import { dropTyping, finishTyping } from '../../../state/typing/typing';
import { displayPages } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { newComment } from '../creation/newComment';
import { placeFile } from './noteFile';
import { typingRibbon } from './ribbonFormat';

/** Opens the text of a comment: what stands on the page, or else its note. */
export function editComment(app: AppWindow, pageId: string, comment: Annotation) {
  const [x, , , y] = annotationBounds(comment);
  openTextEditor(app, {
    pageId,
    target: isWritten(comment) ? 'freetext' : 'comment',
    at: comment.kind === 'note' ? comment.at : [x, y],
    text: comment.contents,
    existing: comment.id,
  });
}

/** For a page in view. A request waits until its comment is there. */
export function openAsked(app: AppWindow, pageId: string) {
  const { editRequest, editor } = app.get(commentsUi);
  const asked = editRequest?.pageId === pageId && findComment(app, editRequest);
  if (asked) {
    app.set(commentsUi, { editRequest: null });
    editComment(app, pageId, asked);
  } else if (editor?.pageId === pageId && app.get(typing).typed?.editor !== editor) beginTyping(app, editor);
}

function beginTyping(app: AppWindow, editor: TextEditor) {
  if (app.get(typing).typed) {
    finishTyping(app);
    return openTextEditor(app, editor);
  }
  const { pageId, existing } = editor;
  const before = existing ? findComment(app, { pageId, annotationId: existing }) : undefined;
  const comment = existing ? before : newWritten(app, editor);
  if (before?.locked) app.set(commentsUi, { properties: { pageId, annotationId: before.id } });
  if (!comment || before?.locked || !mayComment(app)) return dropTyping(app);
  if (!before && comment.kind === 'note' && placeFile(app, pageId, comment)) return dropTyping(app);

  const end = comment.contents.length;
  const { textScript } = app.get(toolSettings);
  const style = !before && comment.kind === 'freetext' && textScript ? { script: textScript } : undefined;
  endHiding(app);
  app.set(typing, {
    ribbon: typingRibbon,
    typed: {
      editor,
      ...(before && { before }),
      history: createHistory<TypedState>({ comment, selected: [end, end] }),
      style,
    },
  });
}

/** The comment that the editor is to write, still without its text. */
function newWritten(app: AppWindow, { pageId, target, at, tip, box }: TextEditor): Annotation | undefined {
  const page = app.get(displayPages).find(({ id }) => id === pageId);
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!size) return undefined;
  const {
    noteIcon: icon,
    fontSize,
    commentFont: font,
    textStyle: text,
    textBorder: border,
    ...settings
  } = app.get(toolSettings);
  if (target === 'comment') return compact({ ...newComment(app, 'note'), kind: 'note', at, icon });

  const rotation = totalRotation(size, page.rotation);
  const written = { rect: rectFromVisualBox(at, ...(box ?? [0, 0]), rotation), rotation, fontSize, font, text };
  if (!tip) {
    const fixedWidth = box && (true as const);
    return fitFrame(compact({ ...newComment(app, 'freetext'), ...written, kind: 'freetext', border, fixedWidth }));
  }
  const { width, dash, calloutTip: tipStyle, calloutFrame, calloutKnee } = settings;
  const frameStyle = calloutFrame === 'solid' ? undefined : calloutFrame;
  const knee = calloutKnee ? (true as const) : undefined;
  return fitFrame(
    compact({
      ...newComment(app, 'callout'),
      ...written,
      kind: 'callout',
      tip,
      width,
      dash: dash === 'solid' ? undefined : dash,
      tipStyle,
      frameStyle,
      knee,
    }),
  );
}
