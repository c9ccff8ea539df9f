import { t } from '../../../i18n';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { RibbonButton, RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { FormatRows, ListField } from '../../ribbonTabs/formatControls';
import { MarksButton } from '../ribbon/MarksButton';
import { ToolButton } from '../ribbon/ToolButton';
import { type Align, setAlign } from './alignParagraph';
import { ColumnsMenu } from './ColumnsMenu';
import { lineHeights } from './choices';
import { ListMenu } from './ListMenu';
import { alignOf, isListed, presentParagraph } from './presentParagraph';
import { StyleList } from './StyleList';
import { setParagraph } from './setParagraph';

/** How whole paragraphs are set. */
export function ParagraphGroup() {
  const app = useAppWindow();
  const align = useSlice(presentParagraph, present => present && alignOf(present));
  const isBulleted = useSlice(presentParagraph, present => isListed(present, 'bullet'));
  const isNumbered = useSlice(presentParagraph, present => isListed(present, 'number'));
  const lineHeight = useSlice(presentParagraph, present => present?.edit.style?.lineHeight);
  const spread = (value: Align, label: string, title: string) => (
    <RibbonButton
      icon="alignJustify"
      label={label}
      title={title}
      pressed={align === value}
      onClick={() => setAlign(app, value)}
    />
  );
  return (
    <RibbonGroup label={t('Paragraphe')} icon="paragraph">
      <FormatRows label={t('Paragraphe')} isThere hasDoc>
        <div>
          <span>
            <ToolButton iconOnly tool="alignLeft" label={t('Gauche')} pressed={align === 'left'} />
            <ToolButton iconOnly tool="alignCenter" pressed={align === 'center'} />
            <ToolButton iconOnly tool="alignRight" label={t('Droite')} pressed={align === 'right'} />
            <ToolButton iconOnly tool="justify" pressed={align === 'justify'} />
          </span>
          <span>
            <ToolButton iconOnly tool="bullets" pressed={isBulleted} />
            <ToolButton iconOnly tool="numbering" pressed={isNumbered} />
            <ListMenu />
          </span>
          <span>
            <ToolButton iconOnly tool="indentMore" label={t('Retrait +')} />
            <ToolButton iconOnly tool="indentLess" label={t('Retrait −')} />
          </span>
        </div>
        <StyleList />
        <ListField
          caption={t('Interligne')}
          title={t('Interligne du paragraphe')}
          value={lineHeight}
          options={lineHeights(lineHeight)}
          onChange={lineHeight => setParagraph(app, { lineHeight })}
        />
      </FormatRows>
      <RibbonStack>
        {spread(
          'distribute',
          t('Distribué'),
          t('Toutes les lignes, la dernière comprise, sur toute la largeur (écart entre les mots)'),
        )}
        {spread(
          'distributeChars',
          t('Distribution des caractères'),
          t('Toutes les lignes sur toute la largeur, l’écart réparti entre chaque caractère'),
        )}
        <ColumnsMenu />
      </RibbonStack>
      <RibbonStack>
        <ToolButton tool="paragraph" />
        <ToolButton tool="border" />
      </RibbonStack>
      <MarksButton />
    </RibbonGroup>
  );
}

/** The same for the tab of page settings. */
export const ParagraphDialogsGroup = () => (
  <RibbonGroup label={t('Paragraphe')} icon="paragraph">
    <ToolButton tool="paragraph" />
    <ToolButton tool="border" />
  </RibbonGroup>
);
