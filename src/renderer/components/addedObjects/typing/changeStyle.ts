// The ribbon's text formats, for added texts that are selected or being typed.
import type { AddedObject, AddedText } from '../../../../core/addedObjects/addedObject';
import { fitText } from '../../../../core/addedObjects/fitText';
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import { formatLetters } from '../../../../core/addedObjects/typeLetters';
import { SPAN_KEYS, type TextStyle } from '../../../../core/textStyle/textStyle';
import { compact } from '../../../../shared/compact';
import { objectsUi, selectedObjects } from '../../../state/addedObjects';
import { textStyles } from '../../../state/typing/textStyles';
import type { AppWindow } from '../../../window/appWindow';
import { returnToText } from '../../kit/typedBox/takeFocus';
import { replaceObjects } from '../editObjects';
import { formatTyped, restyleTyped } from './typeText';

/** The parts of a text lose what the whole gets. */
function restyle(text: AddedText, patch: Partial<TextStyle>): AddedText {
  const ofParts = Object.fromEntries(Object.keys(patch).map(key => [key, undefined]));
  const plain = formatLetters(text, [0, text.text.length], ofParts);
  return { ...plain, style: compact({ ...text.style, ...patch }) };
}

const isOfParts = (patch: object) => Object.keys(patch).every(key => SPAN_KEYS.some(other => other === key));

export async function changeStyle(app: AppWindow, patch: Partial<TextStyle>) {
  const { typed } = app.get(objectsUi);
  const [start, end] = typed?.history.present.selected ?? [0, 0];
  if (typed && start < end && isOfParts(patch)) {
    formatTyped(app, patch);
    return returnToText();
  }
  // The next text goes on in the same way.
  app.set(textStyles, { next: compact({ ...app.get(textStyles).next, ...patch }) });
  if (typed) {
    restyleTyped(app, text => restyle(text, patch));
    return returnToText();
  }
  const selected = app.get(selectedObjects);
  if (!selected) return;
  const isText = (object: AddedObject) => object.kind === 'text';
  const texts = selected.objects.filter(isText).map(text => restyle(text, patch));
  await Promise.all(texts.map(({ style, spans }) => loadFaces(style, spans)));
  replaceObjects(app, selected.page.id, texts.map(fitText));
}
