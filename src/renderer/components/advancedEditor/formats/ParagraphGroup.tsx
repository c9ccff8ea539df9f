import { t } from '../../../i18n';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { RibbonButton, RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ListField } from '../../ribbonTabs/formatControls';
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
      <RibbonStack>
        <ToolButton tool="alignLeft" label={t('Gauche')} pressed={align === 'left'} />
        <ToolButton tool="alignCenter" pressed={align === 'center'} />
        {spread(
          'distribute',
          t('Distribué'),
          t('Toutes les lignes, la dernière comprise, sur toute la largeur (écart entre les mots)'),
        )}
      </RibbonStack>
      <RibbonStack>
        <ToolButton tool="alignRight" label={t('Droite')} pressed={align === 'right'} />
        <ToolButton tool="justify" pressed={align === 'justify'} />
        {spread(
          'distributeChars',
          t('Distribution des caractères'),
          t('Toutes les lignes sur toute la largeur, l’écart réparti entre chaque caractère'),
        )}
      </RibbonStack>
      <RibbonStack>
        <ToolButton tool="bullets" pressed={isBulleted} />
        <ToolButton tool="numbering" pressed={isNumbered} />
        <ListMenu />
      </RibbonStack>
      <RibbonStack>
        <ToolButton tool="indentMore" label={t('Retrait +')} />
        <ToolButton tool="indentLess" label={t('Retrait −')} />
        <ColumnsMenu />
      </RibbonStack>
      <RibbonStack>
        <ToolButton tool="paragraph" />
        <ToolButton tool="border" />
      </RibbonStack>
      <RibbonStack>
        <ListField
          caption={t('Interligne')}
          title={t('Interligne du paragraphe')}
          value={lineHeight}
          options={lineHeights(lineHeight)}
          onChange={lineHeight => setParagraph(app, { lineHeight })}
        />
        <StyleList />
      </RibbonStack>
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
