import { t } from '../../../i18n';
import { saveFormSettings, useFormSettings } from '../../../state/forms/formSettings';
import { openOptions } from '../../../state/frame/frame';
import { chooseTool } from '../../../state/tools';
import { useAppWindow, useCommand } from '../../../window/hooks';
import { MenuButton } from '../../kit/menus/MenuButton';
import { calculateNow } from '../calculation/calculateNow';
import { startTabPicking } from './changeTabOrder';
import { removeAllFields } from './removeAllFields';

export function OptionsMenu({ hasFields }: { hasFields: boolean }) {
  const app = useAppWindow();
  const detection = useCommand('detectFields');
  const { panelAfterDetect } = useFormSettings();
  return (
    <MenuButton
      label={t('Options')}
      title={t('Options : outils du formulaire et préférences du volet')}
      items={[
        {
          label: t('Reconnaître les champs'),
          title: detection.title,
          disabled: !detection.enabled,
          onClick: detection.run,
        },
        { label: t('Modifier les champs'), onClick: () => chooseTool(app, 'fieldEdit') },
        {
          label: t('Définir l’ordre de tabulation (cliquer les champs)'),
          disabled: !hasFields,
          onClick: () => startTabPicking(app),
        },
        { label: t('Calculer les champs maintenant'), onClick: () => calculateNow(app) },
        { label: t('Supprimer tous les champs'), disabled: !hasFields, onClick: () => removeAllFields(app) },
        null,
        {
          label: t('Ne pas afficher ce volet automatiquement'),
          checked: !panelAfterDetect,
          onClick: () => saveFormSettings({ panelAfterDetect: !panelAfterDetect }),
        },
        { label: t('Préférences des formulaires…'), onClick: () => openOptions(app, 'forms') },
      ]}
    />
  );
}
