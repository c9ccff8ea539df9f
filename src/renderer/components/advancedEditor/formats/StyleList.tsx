/*
 * Shows the style of the present paragraph in a drop-down and applies another when one is picked.
 * Built-in styles and the user's own share one list of string values, and the value picked decides
 * which of two functions applies it.
 */
import { PARAGRAPH_STYLES, type ParagraphStyle } from '../../../../core/advancedEditor/textRules/paragraphStyles';
import { t } from '../../../i18n';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { ListField } from '../../ribbonTabs/formatControls';
import { applyCustom, applyStyle, markOf } from './applyStyle';
import { STYLE_LABELS } from './choices';
import { usePresentStyle } from './styleCounts';

export function StyleList() {
  const app = useAppWindow();
  const styles = useSlice(advancedPrefs, prefs => prefs.styles);
  const present = usePresentStyle();
  // The value is the mark made from the id, not the name, so two styles with the same name stay
  // apart. Its prefix keeps it distinct from the built-in values.
  const own = styles.map(style => ({ value: markOf(style), label: style.name, group: t('Mes styles') }));
  const apply = (value: string) => {
    // Own styles are looked up first. What matches none of them is taken to be built-in, which the
    // cast relies on: the options hold nothing else.
    const custom = styles.find(style => markOf(style) === value);
    if (custom) applyCustom(app, custom.id);
    else applyStyle(app, value as ParagraphStyle);
  };
  return (
    <ListField
      name={t('Style de paragraphe')}
      title={t('Style du paragraphe : appliqué à tout le paragraphe')}
      value={present ?? ''}
      options={[...PARAGRAPH_STYLES.map(value => ({ value: value as string, label: STYLE_LABELS[value] })), ...own]}
      onChange={apply}
    />
  );
}
