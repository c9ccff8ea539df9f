import { t } from '../../../i18n';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ribbon/ToolButton';

/** What follows the changes. */
export const ReviewGroup = () => (
  <RibbonGroup label={t('Suivi des modifications')} icon="revisions">
    <ToolButton tool="tracking" />
  </RibbonGroup>
);
