import { t } from '../../../i18n';
import { RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ColumnsMenu } from '../formats/ColumnsMenu';
import { ToolButton } from '../ToolButton';

/** How pages are set. */
export const PaperGroup = () => (
  <RibbonGroup label={t('Mise en page')} icon="pageRange">
    <ToolButton tool="paper" />
    <ToolButton tool="headerFooter" />
    <RibbonStack>
      <ColumnsMenu />
    </RibbonStack>
  </RibbonGroup>
);
