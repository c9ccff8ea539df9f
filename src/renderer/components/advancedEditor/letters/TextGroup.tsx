/*
 * Shows the look of the targeted letters in the ribbon and changes it. Each control reads its own
 * slice of `targetLetters` and writes through `changeLetters` or a tool, so a change comes back to
 * the controls by way of that state. The font choices are fetched once in `TextControls` and
 * shared by the family list and the font dialog.
 */
import './letters.css';
import { hexOf, type Rgb, sameColor } from '../../../../core/geometry/color';
import { t } from '../../../i18n';
import type { LetterFormat } from '../../../state/typing/letterLooks';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { RibbonButton } from '../../ribbon/RibbonButton';
import { MenuChoice, RibbonMenuButton } from '../../ribbon/RibbonMenu';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { FontList, SizeField } from '../../ribbonTabs/fontFields';
import { Swatches } from '../../ribbonTabs/formatControls';
import { fontOf } from '../../textEditing/shownLook';
import { ToolButton } from '../ToolButton';
import { runTool } from '../tools';
import { HIGHLIGHTS } from './highlights';
import { openFontDialog } from './openFontDialog';
import { changeLetters, targetLetters } from './targetLetters';
import { type FontChoices, useFontChoices } from './useFontChoices';

const SIZES = [6, 7, 7.5, 8, 9, 9.5, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36, 48];
/**
 * These names serve both as tools and as letter formats, so each must exist in both.
 */
const TOGGLES = ['bold', 'italic', 'underline', 'strike'] as const;
/**
 * Shown as the text colour while no letters are targeted.
 */
const BLACK: Rgb = [0, 0, 0];

/** How letters look. */
export const TextGroup = () => (
  <RibbonGroup label={t('Texte')} icon="addText" late>
    <TextControls />
  </RibbonGroup>
);

function TextControls() {
  const app = useAppWindow();
  const fonts = useFontChoices();
  // Called by `map` below; the format is also the key, so the entries of `TOGGLES` must differ.
  const ofLetters = (format: LetterFormat) => <FormatButton key={format} format={format} />;
  return (
    <div className="format-rows">
      <div>
        <FontField fonts={fonts} />
        <FontSize />
        <span>
          <ToolButton tool="growFont" iconOnly icon={<Sign>A+</Sign>} />
          <ToolButton tool="shrinkFont" iconOnly icon={<Sign>A−</Sign>} />
        </span>
      </div>
      <div>
        <span>
          {TOGGLES.map(ofLetters)}
          <ScriptButton script="super" />
          <ScriptButton script="sub" />
        </span>
        <HighlightMenu />
        <RibbonButton
          iconOnly
          icon="addText"
          label={t('Police…')}
          title={t(
            'Police… : effets, soulignement double ou pointillé, exposant, contour, espacement des caractères, échelle',
          )}
          onClick={() => openFontDialog(app, fonts)}
        />
      </div>
      <TextColor />
    </div>
  );
}

// Each control is drawn anew only when what it shows is another: not at each letter that is typed.

function FontField({ fonts }: { fonts: FontChoices }) {
  // The family is worked out with `fontOf` from the look and the installed fonts. Without a common
  // one the list gets an empty string, not undefined.
  const app = useAppWindow();
  const { installed, ofPage, change } = fonts;
  return (
    <FontList
      family={useSlice(targetLetters, letters => letters?.common(look => fontOf(look, installed)) ?? '')}
      title={t('Police du texte sélectionné')}
      installed={installed}
      ofDocument={ofPage}
      onChange={family => changeLetters(app, () => change(family))}
    />
  );
}

function FontSize() {
  const app = useAppWindow();
  // Rounded to a tenth, so that 11.96 is shown as 12 and tiny differences in the file's sizes
  // don't show. Undefined when no letters are targeted.
  const size = useSlice(targetLetters, letters => letters?.common(({ size }) => Math.round(size * 10) / 10));
  return <SizeField size={size} sizes={SIZES} onChange={size => changeLetters(app, () => ({ size }))} />;
}

/**
 * `pressed` is a plain boolean even without targeted letters, so the button then shows as not
 * pressed.
 */
const FormatButton = ({ format }: { format: LetterFormat }) => (
  <ToolButton tool={format} iconOnly pressed={useSlice(targetLetters, letters => !!letters?.have(format))} />
);

const SCRIPTS = {
  super: { sign: 'x²', label: t('Exposant'), title: t('Exposant (texte plus petit, monté)'), tool: 'superscript' },
  sub: { sign: 'x₂', label: t('Indice'), title: t('Indice (texte plus petit, descendu)'), tool: 'subscript' },
};

function ScriptButton({ script }: { script: 'super' | 'sub' }) {
  const app = useAppWindow();
  // `tool` and `sign` are taken out here because the rest is spread onto the button as its label
  // and title.
  const { sign, tool, ...words } = SCRIPTS[script];
  // Without targeted letters the left side is undefined, which equals neither script, so neither
  // button is pressed.
  const pressed = useSlice(targetLetters, letters => letters?.common(look => look.script) === script);
  return (
    <RibbonButton {...words} iconOnly icon={<Sign>{sign}</Sign>} pressed={pressed} onClick={() => runTool(app, tool)} />
  );
}

/**
 * The colour comes from the one `look` of the letters, not from `common` as family and size do, so
 * a swatch can be marked for a mixed selection too.
 */
function TextColor() {
  const app = useAppWindow();
  return (
    <Swatches
      label={t('Couleur du texte')}
      otherLabel={t('Autre couleur du texte…')}
      value={useSlice(targetLetters, letters => letters?.look.color) ?? BLACK}
      onChange={color => changeLetters(app, () => ({ color }))}
    />
  );
}

/** It stands where a button has its icon. */
const Sign = ({ children }: { children: string }) => (
  <span className="letter-sign" aria-hidden="true">
    {children}
  </span>
);

function HighlightMenu() {
  const app = useAppWindow();
  const present = useSlice(targetLetters, letters => letters?.look.highlight);
  // Without a colour this is the entry that removes the highlight. It is checked when `present` is
  // undefined as well, since both sides are then equal. Two colours are compared by `sameColor`,
  // because they are arrays and `===` would tell apart equal ones. If only one side has a colour,
  // the entry isn't checked.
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
