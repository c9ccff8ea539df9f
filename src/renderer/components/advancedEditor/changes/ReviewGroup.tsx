/*
 * Builds the ribbon group for followed changes: the switch, accepting or rejecting all, the pane
 * that lists them, and automatic capitals. The buttons keep no state of their own. What they show
 * is read from slices and their clicks act on the window's state, so they also follow changes made
 * elsewhere in the editor.
 */
import { t } from '../../../i18n';
import { editorUi, togglePane } from '../../../state/advancedEditor/editorUi';
import { acceptChanges, followedChanges, isFollowing, rejectChanges } from '../../../state/advancedEditor/following';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { RibbonButton, RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { PrefButton } from '../PrefButton';
import { ToolButton } from '../ToolButton';

/** What follows the changes, and helps with them. */
export function ReviewGroup() {
  const app = useAppWindow();
  // Only the look of the switch; the click itself goes through `runTool` in `ToolButton`.
  const isOn = useSlice(isFollowing);
  // Accepting and rejecting hang on whether there are changes, not on whether following is on.
  // Taken as a boolean, the value stays the same while further changes join the list.
  const isEmpty = useSlice(followedChanges, changes => !changes.length);
  // `pane` holds a single name, so opening another pane also releases this button.
  const isShown = useSlice(editorUi, ({ pane }) => pane === 'track');
  return (
    <RibbonGroup label={t('Suivi des modifications')} icon="revisions">
      <ToolButton tool="tracking" pressed={isOn} />
      <RibbonStack>
        <RibbonButton
          icon="checkbox"
          label={t('Accepter tout')}
          title={t('Garder toutes les modifications suivies')}
          disabled={isEmpty}
          onClick={() => acceptChanges(app)}
        />
        <RibbonButton
          icon="dismiss"
          label={t('Rejeter tout')}
          title={t('Revenir au texte noté au début du suivi et retirer les objets ajoutés')}
          disabled={isEmpty}
          onClick={() => rejectChanges(app)}
        />
      </RibbonStack>
      <RibbonButton
        icon="comments"
        label={t('Volet Suivi')}
        title={t('Afficher la liste des modifications suivies')}
        pressed={isShown}
        onClick={() => togglePane(app, 'track')}
      />
      <PrefButton
        pref="autoCap"
        icon="spellCheck"
        label={t('Majuscule automatique')}
        title={t('Mettre en majuscule la première lettre de chaque phrase pendant la frappe')}
      />
    </RibbonGroup>
  );
}
