/*
 * Shows all the settings of a reduced copy in one dialog and hands them over as a single
 * OptimizeChoice. The stored choice is read when the dialog is first drawn, then lives in local
 * state, which each section edits by way of change, and which a picked model replaces as a whole.
 * Nothing goes back to the stored choice until the user starts a reduction, for this document or
 * for several. Cancelling thus drops the edits, though models saved meanwhile stay.
 */
import './OptimizeDialog.css';
import { useState } from 'react';
import { BILEVEL_METHODS } from '../../../core/reduction/blackWhite/bilevelMethods';
import { OPTIMIZE_LEVELS } from '../../../core/reduction/levels';
import type { OptimizeChoice } from '../../../core/reduction/optimizeChoice';
import { t } from '../../i18n';
import { loadOptimizeChoice, saveOptimizeChoice } from '../../state/reduction';
import { Button } from '../kit/controls/Button';
import { Checkbox, Field, RadioGroup, Select } from '../kit/controls/fields';
import { translated } from '../kit/controls/listOptions';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { CLEAN_LABELS } from './cleanLabels';
import { FontsSection } from './FontsSection';
import { ModelPicker } from './ModelPicker';
import { TypeSettings } from './TypeSettings';

/**
 * Both ways of starting receive the complete choice, and onClose follows each of them, so neither
 * needs to close the dialog itself.
 */
interface OptimizeDialogProps {
  onApply(choice: OptimizeChoice): void;
  /** Absent where there is no batch processing. */
  onMany(choice: OptimizeChoice): void;
  onClose(): void;
}

const explained = (label: string, explanation: string) => (
  <>
    <strong>{label}</strong>
    <span className="hint">{explanation}</span>
  </>
);

/**
 * Built once at load, as the levels don't change; the details of the custom level depend on state
 * and are added at drawing time.
 */
const LEVELS = OPTIMIZE_LEVELS.map(({ id, label, explanation }) => ({
  value: id,
  label: explained(t(label), t(explanation)),
}));

/** How a lighter copy is made. It begins with what the last one was asked for. */
export function OptimizeDialog({ onApply, onMany, onClose }: OptimizeDialogProps) {
  // The function itself is passed, not its result, so React calls it for the first drawing and not
  // again at later ones.
  const [choice, setChoice] = useState(loadOptimizeChoice);
  const { level, custom, clean, web, bilevel, fonts } = choice;
  // Merges at the top level alone. For something nested, such as clean or custom, the caller must
  // spread the old object first, or its other keys are lost. It also starts from the choice of the
  // current drawing, so two calls from the same drawing would keep just the second one's change.
  const change = (changed: Partial<OptimizeChoice>) => setChoice({ ...choice, ...changed });
  const isCustom = level === 'custom';
  // Goes into the radio group as the details of the custom level. Color and gray each replace
  // their own half of custom and carry the other along.
  const customSettings = (
    <>
      <TypeSettings
        title={t('Images en couleurs')}
        value={custom.color}
        onChange={color => change({ custom: { ...custom, color } })}
      />
      <TypeSettings
        title={t('Images en niveaux de gris')}
        value={custom.gray}
        onChange={gray => change({ custom: { ...custom, gray } })}
      />
    </>
  );
  // Drawn in one of two places: under the pictures in the first column normally, or at the end of
  // the second when the custom settings already fill the first. Moving it makes React build it
  // anew, which loses no typed text because the values are kept in choice.
  const fontsSection = <FontsSection fonts={fonts} onChange={fonts => change({ fonts })} />;

  // Makes the click handler for a way of starting. The choice is stored before it is handed on, so
  // whatever take sets off already finds it stored, and the dialog closes last. If take throws,
  // the dialog stays open but the choice has been kept.
  const giveTo = (take: (choice: OptimizeChoice) => void) => () => {
    saveOptimizeChoice(choice);
    take(choice);
    onClose();
  };

  return (
    <Dialog
      title={t('Réduire la taille')}
      size="medium"
      className="dialog-columns optimize-dialog"
      onClose={onClose}
      answer={{ label: t('Réduire et enregistrer…'), give: giveTo(onApply) }}
      aside={
        <Button
          title={t(
            'Traitement par lots avec la réduction : résultats dans le dossier des originaux ou ailleurs, préfixe ou suffixe, remplacement au choix',
          )}
          onClick={giveTo(onMany)}
        >
          {t('Plusieurs fichiers…')}
        </Button>
      }
    >
      <p className="hint">{t('Une copie réduite est enregistrée ; le document ouvert ne change pas.')}</p>
      <div className="optimize-models">
        <ModelPicker choice={choice} onChoose={setChoice} />
      </div>
      <div>
        <Section icon="image" title={t('Images')}>
          <RadioGroup
            label={t('Images')}
            value={level}
            options={LEVELS.map(option =>
              option.value === 'custom' ? { ...option, details: customSettings } : option,
            )}
            onChange={level => change({ level })}
          />
          <Field
            label={t('Images noir et blanc (scans, plans)')}
            hint={t(
              'Inchangées : rien ne change. Sinon, elles sont recompressées sans perte (aucun pixel ne change), seulement si le fichier y gagne.',
            )}
          >
            <Select value={bilevel} options={translated(BILEVEL_METHODS)} onChange={bilevel => change({ bilevel })} />
          </Field>
          <p className="hint">
            {t(
              'Les images en couleurs d’impression (CMJN), à couleurs indexées ou à masques particuliers ne sont pas réduites ; une image n’est remplacée que si elle y gagne.',
            )}
          </p>
        </Section>
        {!isCustom && fontsSection}
      </div>
      <div>
        <Section icon="redact" title={t('Retirer aussi')}>
          {CLEAN_LABELS.map(({ key, label, explanation }) => (
            <Checkbox
              key={key}
              label={explained(label, explanation)}
              title={explanation}
              checked={clean[key]}
              onChange={isChosen => change({ clean: { ...clean, [key]: isChosen } })}
            />
          ))}
        </Section>
        <Section icon="file" title={t('Fichier')}>
          <Checkbox
            label={explained(
              t('Optimiser pour le Web'),
              t(
                'Non coché : fichier ordinaire. Coché : sur un site internet, la première page s’affiche sans attendre la fin du téléchargement. Le contenu ne change pas.',
              ),
            )}
            checked={web}
            onChange={web => change({ web })}
          />
        </Section>
        {isCustom && fontsSection}
      </div>
    </Dialog>
  );
}
