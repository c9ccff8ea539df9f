// What the tabs of selected boxes have in common.
import { t } from '../../../i18n';
import { say, selectedBox } from '../../../state/advancedEditor/editorUi';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { RibbonButton } from '../../ribbon/RibbonButton';
import { ToolButton } from '../ToolButton';
import { changeBox, removeSelectedBox } from './changeBoxes';

/**
 * Switches whether the selected box pushes down the text below it, and says what this means for
 * the page.
 */
export function togglePush(app: AppWindow) {
  const box = app.get(selectedBox);
  if (!box) return;
  // Switching off removes push instead of storing false, so a box that doesn't push has no such
  // property.
  changeBox(app, box.id, ({ push, ...rest }) => (push ? rest : { ...rest, push: true }));
  // box was read before the change, so the test is on the old state: a box that was pushing now
  // lies over the text.
  say(
    app,
    box.push
      ? t('L’objet est posé par-dessus le texte.')
      : t(
          'Le texte situé sous l’objet est repoussé plus bas ; ce qui sort de la page passera sur une page de suite à la fermeture de l’éditeur.',
        ),
  );
}

/** Link, place in the text, and removal. */
export function BoxTools({ pushTitle, removeLabel }: { pushTitle: string; removeLabel: string }) {
  const app = useAppWindow();
  // The double negation turns both no selection and an absent push into false.
  const pushes = useSlice(selectedBox, box => !!box?.push);
  return (
    <>
      <ToolButton tool="link" title={t('Lien')} />
      <RibbonButton
        icon="indentMore"
        label={t('Repousser le texte')}
        title={pushTitle}
        pressed={pushes}
        onClick={() => togglePush(app)}
      />
      <RibbonButton icon="delete" loses label={removeLabel} onClick={() => removeSelectedBox(app)} />
    </>
  );
}
