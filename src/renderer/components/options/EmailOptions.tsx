import { t } from '../../i18n';
import { type EmailConversionOptions, loadEmailOptions, saveEmailOptions } from '../../state/files/emailOptions';
import { optionsOf, Select } from '../kit/fields';
import { useStoredFields } from '../kit/optionControls';
import { Section } from '../kit/Section';

const ATTACHMENTS = optionsOf<EmailConversionOptions['attachments']>({
  attach: t('Jointes au PDF telles quelles'),
  pages: t('Converties en pages à la suite du message (celles qui ne se convertissent pas restent jointes)'),
  ignore: t('Ignorées'),
});

/** The format will be offered once there are profiles and PDF/A to choose between. */
export function EmailOptions() {
  const [{ attachments }, change] = useStoredFields(loadEmailOptions, saveEmailOptions);
  return (
    <Section icon="convert" title={t('Conversion des e-mails en PDF (.eml, .msg)')}>
      <Select
        label={t('Pièces jointes')}
        value={attachments}
        options={ATTACHMENTS}
        onChange={attachments => change({ attachments })}
      />
    </Section>
  );
}
