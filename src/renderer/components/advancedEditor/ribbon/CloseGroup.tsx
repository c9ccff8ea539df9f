import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { RibbonButton } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { abandon } from '../closeEditor';
import { ToolButton } from './ToolButton';

export function CloseGroup() {
  const app = useAppWindow();
  return (
    <RibbonGroup label={t('Fermer')} icon="save" keep>
      <ToolButton tool="save" />
      <ToolButton tool="print" />
      <ToolButton tool="close" />
      <RibbonButton
        icon="dismiss"
        label={t('Abandonner')}
        title={t("Revenir au document sans garder les modifications de l'éditeur avancé")}
        onClick={() => void abandon(app)}
      />
    </RibbonGroup>
  );
}
