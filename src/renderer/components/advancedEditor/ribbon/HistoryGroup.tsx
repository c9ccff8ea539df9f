import { canRedo, canUndo } from '../../../../core/document/history';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { textEditing } from '../../../state/typing/textEditing';
import { useSlice } from '../../../window/hooks';
import { derive } from '../../../window/slices';
import { RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ToolButton';

/** Of what is being typed, and of all that was done since the editor was opened. */
const steps = derive(
  ({ get }) => [get(documentState).canUndo, get(documentState).canRedo, get(textEditing).typed?.history],
  (undoable, redoable, typed) => ({
    undo: undoable || (!!typed && canUndo(typed)),
    redo: redoable || (!!typed && canRedo(typed)),
  }),
);

export function HistoryGroup() {
  const { undo, redo } = useSlice(steps);
  return (
    <RibbonGroup label={t('Édition')} icon="undo">
      <RibbonStack>
        <ToolButton tool="undo" disabled={!undo} />
        <ToolButton tool="redo" disabled={!redo} />
      </RibbonStack>
    </RibbonGroup>
  );
}
