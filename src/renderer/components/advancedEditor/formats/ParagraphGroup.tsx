/*
 * Lays out the ribbon controls for the present paragraph: alignment, lists and indents, then style
 * and line height. What is pressed or selected is derived from the one present paragraph, so the
 * controls follow it as it changes. The tool buttons get just a tool name and a pressed state
 * here, while the line height field writes its choice itself. A second, smaller group repeats the
 * two dialog buttons for another tab.
 */
import { t } from '../../../i18n';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ListField } from '../../ribbonTabs/formatControls';
import { ToolButton } from '../ToolButton';
import { ColumnsMenu } from './ColumnsMenu';
import { lineHeights } from './choices';
import { ListMenu } from './ListMenu';
import { MarksButton } from './MarksButton';
import { alignOf, isListed, presentParagraph } from './presentParagraph';
import { SpreadMenu } from './SpreadMenu';
import { StyleList } from './StyleList';
import { setParagraph } from './setParagraph';

/** How whole paragraphs are set. */
export function ParagraphGroup() {
  const app = useAppWindow();
  // Gives one alignment or nothing, so at most one of the four alignment buttons is pressed. For
  // the two distributed alignments none of them is, and the spread menu next to them shows it
  // instead.
  const align = useSlice(presentParagraph, present => present && alignOf(present));
  // The present paragraph is passed on even when there is none, so the check itself has to cope
  // with that. Bullets and numbers are asked for separately, one for each button.
  const isBulleted = useSlice(presentParagraph, present => isListed(present, 'bullet'));
  const isNumbered = useSlice(presentParagraph, present => isListed(present, 'number'));
  // Undefined both for a paragraph that keeps its original spacing and when no paragraph is
  // present. A value outside the usual list, such as 1.3, is added to the options so that the
  // field can show it.
  const lineHeight = useSlice(presentParagraph, present => present?.edit.style?.lineHeight);
  return (
    <RibbonGroup label={t('Paragraphe')} icon="paragraph" late>
      <div className="format-rows">
        <div>
          {/* biome-ignore lint/a11y/useSemanticElements: it is no part of a form */}
          <span role="group" aria-label={t('Alignement')}>
            <ToolButton tool="alignLeft" iconOnly pressed={align === 'left'} />
            <ToolButton tool="alignCenter" iconOnly pressed={align === 'center'} />
            <ToolButton tool="alignRight" iconOnly pressed={align === 'right'} />
            <ToolButton tool="justify" iconOnly pressed={align === 'justify'} />
            <SpreadMenu />
          </span>
        </div>
        <div>
          <span>
            <ToolButton tool="bullets" iconOnly pressed={isBulleted} />
            <ToolButton tool="numbering" iconOnly pressed={isNumbered} />
            <ListMenu iconOnly />
            <ToolButton tool="indentLess" iconOnly />
            <ToolButton tool="indentMore" iconOnly />
            <ColumnsMenu iconOnly />
          </span>
        </div>
        <div>
          <StyleList />
          <ListField
            name={t('Interligne')}
            title={t('Interligne du paragraphe')}
            value={lineHeight}
            options={lineHeights(lineHeight)}
            onChange={lineHeight => setParagraph(app, { lineHeight })}
          />
        </div>
      </div>
      <RibbonStack>
        <ToolButton tool="paragraph" />
        <ToolButton tool="border" />
        <MarksButton />
      </RibbonStack>
    </RibbonGroup>
  );
}

/** The dialogs of paragraphs, for the tab of page settings. */
export const ParagraphDialogsGroup = () => (
  <RibbonGroup label={t('Paragraphe')} icon="paragraph">
    <ToolButton tool="paragraph" />
    <ToolButton tool="border" />
  </RibbonGroup>
);
