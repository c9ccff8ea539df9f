import { useState } from 'react';
import { t } from '../../i18n';
import { loadPrinterPrefs, savePrinterProposal } from '../../state/printing';
import { optionsOf, RadioGroup } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';

const PROPOSALS = optionsOf({
  default: t('Proposer l’imprimante par défaut de Windows'),
  last: t('Proposer la dernière imprimante utilisée'),
});

export function PrintOption() {
  const [proposal, setProposal] = useState(() => loadPrinterPrefs().proposal);
  return (
    <Section icon="print" title={t('Impression')}>
      <RadioGroup
        label={t('Impression')}
        value={proposal}
        options={PROPOSALS}
        onChange={chosen => {
          savePrinterProposal(chosen);
          setProposal(chosen);
        }}
      />
      <p className="hint">
        {t('Dans la boîte Imprimer (impression directe) et dans la boîte d’impression de Windows.')}
      </p>
    </Section>
  );
}
