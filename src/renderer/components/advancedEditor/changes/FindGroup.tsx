import { t } from '../../../i18n';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ToolButton';

/** What looks through the whole document. */
export const FindGroup = () => (
  <RibbonGroup label={t('Recherche')} icon="find">
    <ToolButton tool="replace" />
  </RibbonGroup>
);
