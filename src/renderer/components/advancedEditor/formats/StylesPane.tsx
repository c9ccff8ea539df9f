/*
 * Lists the built-in styles and the user's own as buttons that preview their look, with a count of
 * the paragraphs in each. A click applies the style to the present paragraph. Own styles can also
 * be edited or deleted, and a new one can be started from the present paragraph. The list, the
 * counts and the present style come from shared state, and the pane keeps none of its own.
 */
import './StylesPane.css';
import type { CSSProperties } from 'react';
import { cssFamily } from '../../../../core/addedObjects/cssFamily';
import type { CustomStyle } from '../../../../core/advancedEditor/textRules/customStyles';
import { PARAGRAPH_STYLES } from '../../../../core/advancedEditor/textRules/paragraphStyles';
import { hexOf } from '../../../../core/geometry/color';
import { t } from '../../../i18n';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button, IconButton } from '../../kit/controls/Button';
import { numberText } from '../../kit/controls/listOptions';
import { askConfirm } from '../../kit/dialogs/prompts';
import { applyCustom, applyStyle, markOf } from './applyStyle';
import { STYLE_LABELS, STYLE_LOOKS } from './choices';
import { deleteStyle, editStyle, newStyle } from './customStyles';
import { usePresentStyle, useStyleCounts } from './styleCounts';

export function StylesPane() {
  const app = useAppWindow();
  const styles = useSlice(advancedPrefs, prefs => prefs.styles);
  // Keyed like the present style: by plain name for built-in styles and by mark for the user's
  // own. A style without an entry shows 0.
  const counts = useStyleCounts();
  const present = usePresentStyle();

  // Waits for the answer and deletes only on a yes. Paragraphs in that style keep their
  // formatting, since deleting touches just the list of styles.
  async function askToDelete(style: CustomStyle) {
    const { name } = style;
    const title = t('Supprimer le style');
    const message = t('Supprimer le style « {name} » ?', { name });
    if (await askConfirm({ title, message, confirm: t('Supprimer'), loses: true })) deleteStyle(app, style);
  }

  // Preventing the default of the mouse press keeps the browser from moving the focus to the
  // button, while the click still arrives. The handler sits on the container, so it covers the
  // buttons for styles, editing, deleting and creating alike.
  return (
    <div className="styles-pane">
      <p className="hint">
        {t('Cliquez dans un paragraphe, puis sur un style pour l’appliquer à tout le paragraphe.')}
      </p>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the text that is typed keeps the focus */}
      <div onMouseDown={press => press.preventDefault()}>
        {PARAGRAPH_STYLES.map(style => (
          <StyleButton
            key={style}
            label={STYLE_LABELS[style]}
            look={STYLE_LOOKS[style]}
            isPresent={present === style}
            count={counts.get(style) ?? 0}
            onClick={() => applyStyle(app, style)}
          />
        ))}
        <h2>{t('Mes styles')}</h2>
        {styles.length === 0 && (
          <p className="hint">
            {t('Aucun style personnel. « Nouveau style » reprend la mise en forme du paragraphe actif.')}
          </p>
        )}
        {styles.map(style => (
          <div key={style.id} className="own-style">
            <StyleButton
              label={style.name}
              title={t('Appliquer le style « {name} » au paragraphe actif', { name: style.name })}
              look={lookOf(style)}
              isPresent={present === markOf(style)}
              count={counts.get(markOf(style)) ?? 0}
              onClick={() => applyCustom(app, style.id)}
            />
            <IconButton icon="edit" label={t('Modifier…')} onClick={() => editStyle(app, style)} />
            <IconButton icon="delete" label={t('Supprimer')} onClick={() => void askToDelete(style)} />
          </div>
        ))}
        <Button
          title={t('Nouveau style d’après la mise en forme du paragraphe actif, gardé pour les prochaines sessions')}
          onClick={() => newStyle(app)}
        >
          {t('Nouveau style…')}
        </Button>
      </div>
    </div>
  );
}

/**
 * Turns a style into CSS for its label. Settings that are absent add no property, so the label
 * inherits them from the pane. Size, alignment and spacing are left out on purpose of legibility:
 * a style of 60 points would otherwise make its row that tall.
 */
const lookOf = ({ family, bold, italic, underline, color }: CustomStyle): CSSProperties => ({
  ...(family && { fontFamily: cssFamily(family) }),
  ...(bold && { fontWeight: 700 }),
  ...(italic && { fontStyle: 'italic' }),
  ...(underline && { textDecoration: 'underline' }),
  ...(color && { color: hexOf(color) }),
});

interface StyleButtonProps {
  label: string;
  /**
   * Given for the user's own styles only, where it spells out what a click does.
   */
  title?: string;
  /**
   * Applied to the label alone, so the count beside it keeps the look of a hint.
   */
  look: CSSProperties;
  /**
   * Reaches assistive technology as the pressed state of the button.
   */
  isPresent: boolean;
  /**
   * Covers the pages read so far, as the tooltip says, so it can be lower than the number in the
   * whole document.
   */
  count: number;
  onClick(): void;
}

const StyleButton = ({ label, title, look, isPresent, count, onClick }: StyleButtonProps) => (
  <Button kind="plain" className="style-button" title={title} aria-pressed={isPresent} onClick={onClick}>
    <span style={look}>{label}</span>
    <span className="hint" title={t('Paragraphes de ce style dans les pages lues')}>
      {numberText(count)}
    </span>
  </Button>
);
