/*
 * Draws the undo and redo buttons from the historySteps slice: a button is disabled while the
 * slice has nothing truthy for its direction, as with an empty history.
 */
import { t } from '../../../i18n';
import { useSlice } from '../../../window/hooks';
import { RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ToolButton';
import { historySteps } from '../undo';

export function HistoryGroup() {
  const { undo, redo } = useSlice(historySteps);
  return (
    <RibbonGroup label={t('Édition')} icon="undo">
      <RibbonStack>
        <ToolButton tool="undo" disabled={!undo} />
        <ToolButton tool="redo" disabled={!redo} />
      </RibbonStack>
    </RibbonGroup>
  );
}
