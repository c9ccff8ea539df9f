/*
 * Draws the two choices about the scanned pages: where they go and what they become. Both sections
 * are stateless; they read the shared choices and write back through change. They meet in one
 * place: the MRC outcome together with the "append" target brings up a hint, since added pages
 * aren't compressed.
 */
import { t } from '../../i18n';
import type { ScanOutcome } from '../../state/ocr/scanning';
import { RadioGroup } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';
import type { ScanChoices } from './useScanChoices';

/**
 * The order here is the order on screen. Choosing an entry writes two settings, result and ocr,
 * and ocr is off for "image" alone: "mrc" gives ocr true, "image" gives ocr false. What is shown
 * as chosen is outcome, which is read and not written here.
 */
const OUTCOMES: readonly (readonly [ScanOutcome, label: string, description: string])[] = [
  ['editable', t('Texte modifiable'), t('texte reconnu, puis modifiable dans l’éditeur')],
  ['searchable', t('PDF avec recherches'), t('image gardée, texte reconnu cherchable et copiable')],
  ['mrc', t('PDF MRC avec recherches'), t('texte reconnu, fichier très compact')],
  ['image', t('Image seule'), t('aucune reconnaissance du texte')],
];

/**
 * target, outcome and change have to come from the same ScanChoices object, or a click would
 * change something other than what is shown.
 */
interface SectionProps {
  choices: ScanChoices;
}

/** Where the scanned pages go. */
export const TargetSection = ({ choices: { target, change }, hasDoc }: SectionProps & { hasDoc: boolean }) => (
  <Section icon="folder" title={t('Destination')}>
    <RadioGroup
      label={t('Destination')}
      value={target}
      options={[
        { value: 'new' as const, label: t('Nouveau PDF') },
        {
          value: 'append' as const,
          label: t('Ajouter au document ouvert (après les pages sélectionnées)'),
          disabled: !hasDoc,
        },
      ]}
      onChange={target => change({ target })}
    />
  </Section>
);

/** What becomes of the scanned pages. */
export const OutcomeSection = ({ choices: { outcome, target, change } }: SectionProps) => (
  <Section icon="convert" title={t('Résultat')}>
    <RadioGroup
      label={t('Résultat')}
      value={outcome}
      options={OUTCOMES.map(([value, label, description]) => ({
        value,
        label: (
          <>
            {label} <span className="hint">— {description}</span>
          </>
        ),
      }))}
      onChange={result => change({ result, ocr: result !== 'image' })}
    />
    {outcome === 'mrc' && target === 'append' && (
      <p className="hint">
        {t('Les pages ajoutées au document ne sont pas compressées : enregistrez-le ensuite en PDF MRC.')}
      </p>
    )}
  </Section>
);
