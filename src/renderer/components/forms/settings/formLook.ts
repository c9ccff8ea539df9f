// The colours of form fields, for the style sheets of their controls. The root of the page has them as
//
//   --field-highlight   what lies over a highlighted field; its text stays readable through it
//   --field-border      the edge of such a field
//   --field-required    the mark at the left of a required one
//
// and the attribute data-field-focus="plain" while the user wants no rectangle around the field he is in.
import { colorOfHex } from '../../../../core/geometry/color';
import { loadAccessibility, pageColorsOf } from '../../../state/accessibility';
import { type FormSettings, loadFormSettings } from '../../../state/forms/formSettings';

const HIGHLIGHT_COLORS = {
  bleu: { background: veil('#ccd7ff', 0.55), border: 'rgb(0 90 200 / 30%)' },
  jaune: { background: veil('#fff4aa', 0.65), border: 'rgb(200 160 0 / 40%)' },
  vert: { background: veil('#c8f0c8', 0.6), border: 'rgb(30 140 60 / 35%)' },
  gris: { background: veil('#dcdcdc', 0.6), border: 'rgb(110 110 110 / 35%)' },
};

/** What looks the same on white paper, but lets as much as possible through of the text below. */
function veil(hex: string, opacity: number) {
  const onPaper = (colorOfHex(hex) ?? []).map(part => 1 - opacity * (1 - part));
  const least = 1 - Math.min(...onPaper);
  const bytes = onPaper.map(part => Math.round(255 * (least && 1 - (1 - part) / least)));
  return `rgb(${bytes.join(' ')} / ${Math.round(least * 100)}%)`;
}

const sheer = (color: string, percent: number) => `color-mix(in srgb, ${color} ${percent}%, transparent)`;

const highlightColors = ({ highlightColor, customColor }: FormSettings) =>
  highlightColor === 'perso'
    ? { background: veil(customColor, 0.45), border: sheer(customColor, 70) }
    : HIGHLIGHT_COLORS[highlightColor];

export function applyFormLook() {
  const settings = loadFormSettings();
  const { style, dataset } = document.documentElement;
  const { background, border } = highlightColors(settings);
  // On pages in reading colours only a shade of their text is sure to leave that text readable.
  const ink = pageColorsOf(loadAccessibility())?.foreground;
  style.setProperty('--field-highlight', ink ? sheer(ink, 22) : background);
  style.setProperty('--field-border', ink ? sheer(ink, 60) : border);
  style.setProperty('--field-required', ink ?? settings.requiredColor);
  if (settings.focusRect) delete dataset.fieldFocus;
  else dataset.fieldFocus = 'plain';
}
