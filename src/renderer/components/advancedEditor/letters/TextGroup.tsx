import { t } from '../../../i18n';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ribbon/ToolButton';

/** How letters look. */
export const TextGroup = () => (
  <RibbonGroup label={t('Texte')} icon="addText">
    <ToolButton tool="bold" />
    <ToolButton tool="italic" />
    <ToolButton tool="underline" />
    <ToolButton tool="strike" />
  </RibbonGroup>
);
