import { itemAfter } from '../../../../core/advancedEditor/textRules/lists';
import { textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { replaceLetters } from '../../textEditing/letterLooks';
import { rewriteTyped } from '../../textEditing/typeParagraph';

/** Enter in a list begins its next item. Answers false elsewhere. */
export function goOnInList(app: AppWindow) {
  const { edit, selected } = app.get(textEditing).typed?.history.present ?? {};
  const changes = edit && selected && itemAfter(edit.text, selected);
  const last = changes?.at(-1);
  if (!changes || !last) return false;
  rewriteTyped(
    app,
    (edit, block) =>
      changes.reduce((edit, { start, end, added }) => replaceLetters(edit, block, [start, end], added), edit),
    { placeOf: () => last.start + last.added.length },
  );
  return true;
}
