import type { PrintLayoutSettings } from '../../../core/printing/settings/layoutSettings';
import { t } from '../../i18n';
import { Checkbox, Select } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';
import { allowedDpi } from './choiceOf';
import type { PrintOffer } from './printOffer';

const QUALITIES = [
  { value: 150, label: t('Standard (150 ppp)') },
  { value: 300, label: t('Haute qualité (300 ppp, plus lent)') },
];

interface OptionsSectionProps {
  offer: PrintOffer;
  settings: PrintLayoutSettings;
  change(change: Partial<PrintLayoutSettings>): void;
}

export function OptionsSection({ offer, settings, change }: OptionsSectionProps) {
  const { lowResolution } = offer;
  return (
    <Section icon="gear" title={t('Options')}>
      <Select
        label={t('Qualité')}
        value={allowedDpi(settings.dpi, offer)}
        disabled={lowResolution}
        options={QUALITIES}
        onChange={dpi => change({ dpi })}
      />
      {lowResolution && (
        <p className="hint">{t('L’auteur de ce document ne permet l’impression qu’en basse résolution (150 ppp).')}</p>
      )}
      <Checkbox
        label={t('Imprimer les commentaires (surlignages, notes, tampons…)')}
        checked={settings.comments}
        onChange={comments => change({ comments })}
      />
      <Checkbox
        label={t('Champs de formulaire seulement (réponses sur un formulaire papier)')}
        title={t(
          'Seules les réponses saisies sont imprimées, sans le fond de page ni les cadres des champs : pour remplir un formulaire papier déjà imprimé.',
        )}
        checked={settings.fieldsOnly}
        onChange={fieldsOnly => change({ fieldsOnly })}
      />
    </Section>
  );
}
