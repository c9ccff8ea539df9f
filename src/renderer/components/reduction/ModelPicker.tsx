/*
 * Lets the user save the current reduction settings under a name, pick them again or delete them.
 * The models live in the shared optimizeModels store, while the settings being edited belong to
 * the caller, which gets a picked model's choice through onChoose.
 */
import { modelName, type OptimizeChoice, saveModel } from '../../../core/reduction/optimizeChoice';
import { t } from '../../i18n';
import { optimizeModels } from '../../state/reduction';
import { ShelfPicker } from '../kit/controls/ShelfPicker';

const TEXTS = {
  name: t('Nom du modèle'),
  save: t('Enregistrer le modèle'),
  saveTitle: t('Enregistre tous les réglages de cette boîte sous ce nom (un modèle du même nom est remplacé)'),
  remove: t('Supprimer'),
  unpicked: t('— choisir un modèle —'),
  empty: t('— aucun modèle —'),
};

interface ModelPickerProps {
  choice: OptimizeChoice;
  onChoose(choice: OptimizeChoice): void;
}

/** What the user reduces his documents by again and again. */
export function ModelPicker({ choice, onChoose }: ModelPickerProps) {
  // Returns the name as modelName makes it, not as typed, so that the picker can go on with the
  // stored spelling: " envoi   mail " becomes "envoi mail".
  function save(typed: string) {
    optimizeModels.change(models => saveModel(models, typed, choice));
    return modelName(typed);
  }
  return (
    <ShelfPicker
      label={t('Mes modèles')}
      entries={optimizeModels.useEntries()}
      texts={TEXTS}
      keepsName
      onPick={model => onChoose(model.choice)}
      onSave={save}
      onDelete={({ name }) => optimizeModels.change(models => models.filter(model => model.name !== name))}
    />
  );
}
