/*
 * Switches the display of paragraph marks on and off through the shared editor state, from which
 * the button also takes its pressed look, so both agree.
 */
import { t } from '../../../i18n';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { RibbonButton } from '../../ribbon/RibbonButton';

export function MarksButton() {
  const app = useAppWindow();
  const marks = useSlice(editorUi, ui => ui.marks);
  return (
    <RibbonButton
      icon="paragraph"
      label={t('Marques ¶')}
      title={t('Afficher les fins de paragraphe et les zones de texte')}
      pressed={marks}
      onClick={() => app.set(editorUi, { marks: !marks })}
    />
  );
}
