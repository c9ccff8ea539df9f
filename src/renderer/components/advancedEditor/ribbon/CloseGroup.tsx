/*
 * Draws the ribbon group for finishing the work. Save, print and close go through ToolButton by
 * tool name, while giving up the changes calls abandon directly with the current window; void
 * drops its promise, so the click waits for nothing.
 */
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { RibbonButton, RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { abandon } from '../closeEditor';
import { ToolButton } from '../ToolButton';

export function CloseGroup() {
  const app = useAppWindow();
  return (
    <RibbonGroup label={t('Fermer')} icon="save" keep>
      <RibbonStack>
        <ToolButton tool="save" />
        <ToolButton tool="print" />
      </RibbonStack>
      <ToolButton tool="close" />
      <RibbonButton
        icon="dismiss"
        loses
        label={t('Abandonner')}
        title={t("Revenir au document sans garder les modifications de l'éditeur avancé")}
        onClick={() => void abandon(app)}
      />
    </RibbonGroup>
  );
}
