import { t } from '../../i18n';
import { type EmailConversionOptions, loadEmailOptions, saveEmailOptions } from '../../state/files/emailOptions';
import { optionsOf, Select } from '../kit/controls/fields';
import { useStoredFields } from '../kit/controls/optionControls';
import { Section } from '../kit/dialogs/Section';

const ATTACHMENTS = optionsOf<EmailConversionOptions['attachments']>({
  attach: t('Jointes au PDF telles quelles'),
  pages: t('Converties en pages à la suite du message (celles qui ne se convertissent pas restent jointes)'),
  ignore: t('Ignorées'),
});

const FORMATS = optionsOf<EmailConversionOptions['format']>({
  profile: t('PDF, avec le profil de création'),
  pdfa: t('PDF/A pour l’archivage (PDF/A-3b si les pièces jointes sont gardées, sinon PDF/A-2b)'),
});

export function EmailOptions() {
  const [{ attachments, format }, change] = useStoredFields(loadEmailOptions, saveEmailOptions);
  return (
    <Section icon="convert" title={t('Conversion des e-mails en PDF (.eml, .msg)')}>
      <Select label={t('Format du PDF')} value={format} options={FORMATS} onChange={format => change({ format })} />
      <Select
        label={t('Pièces jointes')}
        value={attachments}
        options={ATTACHMENTS}
        onChange={attachments => change({ attachments })}
      />
    </Section>
  );
}
