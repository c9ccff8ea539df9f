import { t } from '../../../i18n';
import { say } from '../../../state/advancedEditor/editorUi';
import { textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { returnToText } from '../../kit/typedBox/takeFocus';
import { typeLetters } from '../../textEditing/typeParagraph';

/** The character that ends a column as a line feed ends a line. */
const COLUMN_END = '\u000e';

/** In place of what is selected in the paragraph that is being typed. */
export function insertColumnBreak(app: AppWindow) {
  const { typed } = app.get(textEditing);
  if (!typed || typed.history.present.edit.scan)
    return say(app, t('Saut de colonne : cliquez d’abord dans un paragraphe, à l’endroit voulu.'));
  const { edit, selected } = typed.history.present;
  const [start, end] = selected;
  // A column doesn't begin with the space between two words.
  typeLetters(app, [start, end + (/^[ \u00a0]/.test(edit.text.slice(end)) ? 1 : 0)], COLUMN_END);
  returnToText();
  say(
    app,
    (edit.style?.columns ?? 1) > 1
      ? t('Saut de colonne : la suite du paragraphe part en haut de la colonne suivante.')
      : t(
          'Saut de colonne posé : il prend effet quand le paragraphe est en colonnes (Mise en page › Colonnes) ; sinon, il passe à la ligne.',
        ),
  );
}
