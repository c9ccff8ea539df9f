import { t } from '../../../i18n';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ribbon/ToolButton';

/** What is put on a page, in the groups of the tab « Insertion ». */
export const InsertGroups = () => (
  <>
    <RibbonGroup label={t('Illustrations')} icon="insertImage">
      <ToolButton tool="image" />
      <ToolButton tool="table" />
    </RibbonGroup>
    <RibbonGroup label={t('Texte')} icon="textBox">
      <ToolButton tool="textBox" />
      <ToolButton tool="symbol" />
    </RibbonGroup>
    <RibbonGroup label={t('Liens')} icon="link">
      <ToolButton tool="link" />
    </RibbonGroup>
  </>
);
