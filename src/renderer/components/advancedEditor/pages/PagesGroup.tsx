import { t } from '../../../i18n';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ribbon/ToolButton';

/** What adds pages. */
export const PagesGroup = () => (
  <RibbonGroup label={t('Pages')} icon="insertBlank">
    <ToolButton tool="pageBreak" />
    <ToolButton tool="blankPage" />
  </RibbonGroup>
);
