// The colours of form fields, for the style sheets of their controls. The root of the page has them as
//
//   --field-highlight   what lies over a highlighted field
//   --field-border      its edge
//   --field-blend       how both mix with the picture of the page below, so that its text stays readable
//   --field-required    the mark at the left of a required field
//
// and the attribute data-field-focus="plain" while the user wants no rectangle around the field he is in.
import { colorOfHex } from '../../../../core/document/color';
import { loadAccessibility, pageColorsOf } from '../../../state/accessibility';
import { type FormSettings, loadFormSettings } from '../../../state/formSettings';

const HIGHLIGHT_COLORS = {
  bleu: { background: 'rgb(204 215 255 / 55%)', border: 'rgb(0 90 200 / 30%)' },
  jaune: { background: 'rgb(255 244 170 / 65%)', border: 'rgb(200 160 0 / 40%)' },
  vert: { background: 'rgb(200 240 200 / 60%)', border: 'rgb(30 140 60 / 35%)' },
  gris: { background: 'rgb(220 220 220 / 60%)', border: 'rgb(110 110 110 / 35%)' },
};

function highlightColors({ highlightColor, customColor }: FormSettings) {
  if (highlightColor !== 'perso') return HIGHLIGHT_COLORS[highlightColor];
  const rgb = colorOfHex(customColor)?.map(part => Math.round(part * 255));
  return { background: `rgb(${rgb?.join(' ')} / 45%)`, border: `rgb(${rgb?.join(' ')} / 70%)` };
}

export function applyFormLook() {
  const settings = loadFormSettings();
  const { style, dataset } = document.documentElement;
  const { background, border } = highlightColors(settings);
  // On pages in reading colours only a shade of their text is sure to leave that text readable.
  const ink = pageColorsOf(loadAccessibility())?.foreground;
  const shade = (percent: number) => ink && `color-mix(in srgb, ${ink} ${percent}%, transparent)`;
  const look = {
    highlight: shade(22) ?? background,
    border: shade(60) ?? border,
    blend: ink ? 'normal' : 'multiply',
    required: ink ?? settings.requiredColor,
  };
  for (const [name, value] of Object.entries(look)) style.setProperty(`--field-${name}`, value);
  if (settings.focusRect) delete dataset.fieldFocus;
  else dataset.fieldFocus = 'plain';
}
