import './letters.css';
import { hexOf, type Rgb, sameColor } from '../../../../core/document/color';
import { t } from '../../../i18n';
import { say } from '../../../state/advancedEditor/editorUi';
import { fontDialog } from '../../../state/typing/fontDialog';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { STANDARD_FAMILIES } from '../../kit/standardFamilies';
import { RibbonButton } from '../../ribbon/RibbonButton';
import { MenuChoice, RibbonMenuButton } from '../../ribbon/RibbonMenu';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { FontList, SizeField } from '../../ribbonTabs/fontFields';
import { Swatches } from '../../ribbonTabs/formatControls';
import { fontOf, shownLook } from '../../textEditing/shownLook';
import { ToolButton } from '../ribbon/ToolButton';
import { runTool } from '../tools';
import { HIGHLIGHTS } from './highlights';
import { changeLetters, restyleLetters, targetLetters } from './targetLetters';
import { useFontChoices } from './useFontChoices';

const SIZES = [6, 7, 7.5, 8, 9, 9.5, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36, 48];
const TOGGLES = ['bold', 'italic', 'underline', 'strike'] as const;
const BLACK: Rgb = [0, 0, 0];

/** How letters look. */
export const TextGroup = () => (
  <RibbonGroup label={t('Texte')} icon="addText">
    <TextControls />
  </RibbonGroup>
);

function TextControls() {
  const app = useAppWindow();
  const letters = useSlice(targetLetters);
  const fonts = useFontChoices();
  const look = letters?.look;
  return (
    <div className="format-rows">
      <div>
        <FontList
          family={look ? fontOf(look, fonts.installed) : ''}
          title={t('Police du texte sélectionné')}
          installed={fonts.installed}
          ofDocument={fonts.ofPage}
          onChange={family => changeLetters(app, () => fonts.change(family))}
        />
        <SizeField
          size={look && Math.round(look.size * 10) / 10}
          sizes={SIZES}
          onChange={size => changeLetters(app, () => ({ size }))}
        />
        <span>
          <ToolButton tool="growFont" iconOnly icon={<Sign>A+</Sign>} />
          <ToolButton tool="shrinkFont" iconOnly icon={<Sign>A−</Sign>} />
        </span>
      </div>
      <div>
        <span>
          {TOGGLES.map(tool => (
            <ToolButton key={tool} tool={tool} iconOnly pressed={!!letters?.have(tool)} />
          ))}
          <RibbonButton
            iconOnly
            icon={<Sign>x²</Sign>}
            label={t('Exposant')}
            title={t('Exposant (texte plus petit, monté)')}
            pressed={look?.script === 'super'}
            onClick={() => runTool(app, 'superscript')}
          />
          <RibbonButton
            iconOnly
            icon={<Sign>x₂</Sign>}
            label={t('Indice')}
            title={t('Indice (texte plus petit, descendu)')}
            pressed={look?.script === 'sub'}
            onClick={() => runTool(app, 'subscript')}
          />
        </span>
        <HighlightMenu present={look?.highlight} />
        <RibbonButton
          iconOnly
          icon="addText"
          label={t('Police…')}
          title={t(
            'Police… : effets, soulignement double ou pointillé, exposant, contour, espacement des caractères, échelle',
          )}
          onClick={openDialog}
        />
      </div>
      <Swatches
        label={t('Couleur du texte')}
        otherLabel={t('Autre couleur du texte…')}
        value={look?.color ?? BLACK}
        onChange={color => changeLetters(app, () => ({ color }))}
      />
    </div>
  );

  function openDialog() {
    if (!look) return say(app, t('Cliquez d’abord dans le texte.'));
    const names = [...fonts.ofPage, ...fonts.installed].map(id => ({ id, label: id }));
    app.set(fontDialog, {
      question: {
        style: shownLook(look, fonts.installed),
        families: [...STANDARD_FAMILIES, ...names],
        apply: ({ family, ...patch }) => restyleLetters(app, { ...patch, ...(family && fonts.change(family)) }),
      },
    });
  }
}

/** It stands where a button has its icon. */
const Sign = ({ children }: { children: string }) => (
  <span className="letter-sign" aria-hidden="true">
    {children}
  </span>
);

function HighlightMenu({ present }: { present: Rgb | undefined }) {
  const app = useAppWindow();
  const choice = (label: string, color?: Rgb) => (
    <MenuChoice
      key={label}
      role="menuitemradio"
      aria-checked={color && present ? sameColor(color, present) : color === present}
      onClick={() => changeLetters(app, () => ({ highlight: color }))}
    >
      <span className="highlight-dot" style={{ background: color ? hexOf(color) : 'none' }} />
      <span className="menu-item-label">{label}</span>
    </MenuChoice>
  );
  return (
    <RibbonMenuButton
      iconOnly
      icon="highlight"
      label={t('Surlignage')}
      title={t('Couleur de surlignage du texte sélectionné')}
      pressed={!!present}
    >
      {HIGHLIGHTS.map(({ name, color }) => choice(t(name), color))}
      {choice(t('Sans surlignage'))}
    </RibbonMenuButton>
  );
}
