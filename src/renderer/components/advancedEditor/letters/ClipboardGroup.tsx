import { t } from '../../../i18n';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ribbon/ToolButton';

/** Of the text that is being typed. */
export const ClipboardGroup = () => (
  <RibbonGroup label={t('Presse-papiers')} icon="paste">
    <ToolButton tool="cut" />
    <ToolButton tool="copy" />
    <ToolButton tool="paste" />
    <ToolButton tool="painter" />
  </RibbonGroup>
);
