import { type AddedText, newObjectId } from '../../../../core/addedObjects/addedObject';
import { fitText } from '../../../../core/addedObjects/fitText';
import { isTextOfPage } from '../../../../core/addedObjects/textOfPage';
import { createHistory } from '../../../../core/document/history';
import type { Point } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { objectsUi, selectObjects, type TypedObject } from '../../../state/addedObjects';
import { mayModify } from '../../../state/document/protection';
import { deselectEverything } from '../../../state/selection';
import { textStyles } from '../../../state/typing/textStyles';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

function open(app: AppWindow, object: AddedText, opened: TypedObject['opened']) {
  finishTyping(app);
  if (!mayModify(app, t('Texte'))) return;
  const end = object.text.length;
  app.set(objectsUi, { typed: { opened, history: createHistory({ object, selected: [end, end] as const }) } });
}

export function openText(app: AppWindow, pageId: string, text: AddedText) {
  open(app, text, { pageId, before: text });
  // Once it is left, no key is to move or remove a cell of a table.
  if (isTextOfPage(text.id)) deselectEverything(app);
  else selectObjects(app, pageId, [text.id]);
}

/** A new one, upright on the screen, from its upper left corner on. */
export function beginText(app: AppWindow, { page, rotation }: PageFrame, [x, y]: Point) {
  const { next: style } = app.get(textStyles);
  const text: AddedText = { id: newObjectId(), kind: 'text', rect: [x, y, x, y], rotation, text: '', style };
  open(app, fitText(text), { pageId: page.id });
}
