// What can be done with the added text that is being typed. The document knows nothing of it yet.

import type { AddedText } from '../../../../core/addedObjects/addedObject';
import { MOST_LETTERS } from '../../../../core/addedObjects/checkObject';
import { fitText } from '../../../../core/addedObjects/fitText';
import { wrapText } from '../../../../core/addedObjects/textLayout';
import {
  formatLetters,
  pasteLetters,
  replaceLetters,
  type SpanStyle,
  styleOfPart,
} from '../../../../core/addedObjects/typeLetters';
import { push, type redo, type undo } from '../../../../core/document/history';
import { transformRect } from '../../../../core/geometry/geometry';
import { readingMatrix } from '../../../../core/geometry/viewGeometry';
import type { TextSpan } from '../../../../core/textStyle/textStyle';
import { objectsUi, type TypedObject } from '../../../state/addedObjects';
import { viewOfPage } from '../../../state/comments/comments';
import type { Span } from '../../../state/typing/typedHistory';
import { rightMargin } from '../../../state/viewer/viewAids';
import type { AppWindow } from '../../../window/appWindow';
import { typingStep } from '../../kit/typedBox/typingStep';

interface Step extends Pick<TypedObject, 'made' | 'style'> {
  object: AddedText;
  selected?: Span;
  goesOn?: boolean;
}

function change(app: AppWindow, step: (typed: TypedObject, object: AddedText, selected: Span) => Step) {
  const { typed } = app.get(objectsUi);
  if (!typed) return;
  const { history, opened } = typed;
  const { present } = history;
  const { object, selected = present.selected, goesOn, made, style } = step(typed, present.object, present.selected);
  const next = { object: object === present.object ? object : fitText(object), selected };
  const changed = goesOn ? { ...history, present: next, future: [] } : push(history, next);
  app.set(objectsUi, { typed: { opened, made, style, history: changed } });
}

/** What would reach into the margin of a new document, or leave the page on the right, goes on in a next line. */
function wrapOnPage(app: AppWindow, pageId: string, object: AddedText): AddedText {
  const view = viewOfPage(app, pageId);
  if (!view) return object;
  const { text, style, spans, rect, rotation } = object;
  const reading = readingMatrix(rotation);
  const [left, , right] = transformRect(reading, view);
  const start = transformRect(reading, rect)[0];
  const margin = left + (rightMargin(app) ?? Infinity);
  const reach = (margin > start ? Math.min(margin, right) : right) - start;
  return { ...object, text: wrapText(text, style, spans, reach) };
}

/** Puts a text in the place of another, and the caret after it. It may have looks of its own. */
export const typeText = (app: AppWindow, span: Span, text: string, looks?: readonly TextSpan[]) =>
  change(app, ({ opened, made, style }, object) => {
    const added = text.slice(0, Math.max(0, MOST_LETTERS - object.text.length + span[1] - span[0]));
    const caret = span[0] + added.length;
    const typed = looks ? pasteLetters(object, span, added, looks) : replaceLetters(object, span, added, style);
    return {
      object: wrapOnPage(app, opened.pageId, typed),
      selected: [caret, caret],
      ...typingStep(made, object.text, span, added),
    };
  });

/** How the selected letters look, or those that are typed next. */
export const typedLook = ({ history: { present }, style }: TypedObject) => ({
  ...styleOfPart(present.object, present.selected),
  ...style,
});

/** The selected letters alone; at the caret, those that are typed next. */
export const formatTyped = (app: AppWindow, patch: SpanStyle) =>
  change(app, ({ style }, object, selected) =>
    selected[0] === selected[1]
      ? { object, style: { ...style, ...patch } }
      : { object: formatLetters(object, selected, patch) },
  );

/** All of it. */
export const restyleTyped = (app: AppWindow, restyle: (object: AddedText) => AddedText) =>
  change(app, (_typed, object) => ({ object: restyle(object) }));

export function selectTyped(app: AppWindow, selected: Span) {
  const { typed } = app.get(objectsUi);
  if (!typed || String(typed.history.present.selected) === String(selected)) return;
  const history = { ...typed.history, present: { ...typed.history.present, selected } };
  app.set(objectsUi, { typed: { opened: typed.opened, history } });
}

export function stepBack(app: AppWindow, step: typeof undo | typeof redo) {
  const { typed } = app.get(objectsUi);
  if (typed) app.set(objectsUi, { typed: { opened: typed.opened, history: step(typed.history) } });
}

/** Measures the frame again, once the faces of the text are there. That is no step of undo. */
export function fitTyped(app: AppWindow) {
  const { typed } = app.get(objectsUi);
  if (!typed) return;
  const { present } = typed.history;
  const object = fitText(present.object);
  if (String(object.rect) === String(present.object.rect)) return;
  app.set(objectsUi, { typed: { ...typed, history: { ...typed.history, present: { ...present, object } } } });
}
