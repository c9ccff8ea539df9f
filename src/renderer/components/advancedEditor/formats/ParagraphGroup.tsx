import { t } from '../../../i18n';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ribbon/ToolButton';

/** How whole paragraphs are set. */
export const ParagraphGroup = () => (
  <RibbonGroup label={t('Paragraphe')} icon="paragraph">
    <ToolButton tool="alignLeft" />
    <ToolButton tool="alignCenter" />
    <ToolButton tool="alignRight" />
    <ToolButton tool="justify" />
  </RibbonGroup>
);
