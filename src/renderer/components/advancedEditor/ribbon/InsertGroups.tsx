/*
 * Lays out the groups for putting things on a page. Most buttons are named tools run by
 * ToolButton; the two defined here act on shared state themselves. PushButton reads and writes the
 * stored preference and may change the selected box with it, while RemoveButton follows the
 * selection alone.
 */
import { t, ts } from '../../../i18n';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { selectedBox } from '../../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { RibbonButton } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { togglePush } from '../objects/boxTools';
import { removeSelectedBox } from '../objects/changeBoxes';
import { ShapesButton } from '../objects/ShapesButton';
import { ToolButton } from '../ToolButton';
import { PrintedTableButton } from '../tables/PrintedTableButton';

/** What is put on a page, in the groups of the tab « Insertion ». */
export const InsertGroups = () => (
  <>
    <RibbonGroup label={t('Illustrations')} icon="insertImage">
      <ToolButton tool="image" />
      <ToolButton tool="table" />
      <PrintedTableButton />
      <ShapesButton />
      <PushButton />
    </RibbonGroup>
    <RibbonGroup label={t('Texte')} icon="textBox">
      <ToolButton tool="textBox" />
      <ToolButton tool="symbol" />
      <ToolButton tool="headerFooter" />
    </RibbonGroup>
    <RibbonGroup label={t('Liens')} icon="link">
      <ToolButton tool="link" />
    </RibbonGroup>
    <RibbonGroup label={ts('Objet', 'Objet (posé sur la page)')} icon="delete">
      <RemoveButton />
    </RibbonGroup>
  </>
);

/** A setting for all that is inserted. It also counts for what is selected, which has mostly just been inserted. */
function PushButton() {
  const app = useAppWindow();
  const { pushText } = useSlice(advancedPrefs);
  return (
    <RibbonButton
      icon="indentMore"
      label={t('Repousser le texte')}
      title={t(
        'Les images, tableaux et formes insérés repoussent le texte situé dessous (ce qui sort de la page passe sur une page de suite) ; réglage gardé',
      )}
      pressed={pushText}
      onClick={() => {
        // pushText is still the value from this render, so the lines below compare with the old
        // setting although the new one is already stored.
        app.set(advancedPrefs, { pushText: !pushText });
        const box = app.get(selectedBox);
        // Toggles a box that agreed with the old setting, so that it ends up agreeing with the new
        // one. With the setting going from off to on, a box without push is toggled, but one that
        // already pushes is left alone; toggling it would turn it off. Text boxes are left out.
        if (box && box.kind !== 'text' && !box.push === !pushText) togglePush(app);
      }}
    />
  );
}

/**
 * Disabled without a selected box, so the click handler runs with something to remove.
 */
function RemoveButton() {
  const app = useAppWindow();
  const isThere = useSlice(selectedBox, box => !!box);
  return (
    <RibbonButton
      icon="delete"
      label={t('Supprimer l’objet')}
      title={t('Supprimer l’objet ajouté sélectionné')}
      loses
      disabled={!isThere}
      onClick={() => removeSelectedBox(app)}
    />
  );
}
