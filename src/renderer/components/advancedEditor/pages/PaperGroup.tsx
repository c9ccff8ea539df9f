import { t } from '../../../i18n';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ribbon/ToolButton';

/** How pages are set. */
export const PaperGroup = () => (
  <RibbonGroup label={t('Mise en page')} icon="pageRange">
    <ToolButton tool="paper" />
    <ToolButton tool="headerFooter" />
  </RibbonGroup>
);
