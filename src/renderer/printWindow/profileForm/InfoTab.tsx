import type { PrintProfile } from '../../../core/printProfiles/printProfile';
import { Field } from '../../components/kit/controls/fields';
import { Section } from '../../components/kit/dialogs/Section';
import { t } from '../../i18n';
import type { PartProps } from './formPart';

export function InfoTab({ profile: { info }, change }: PartProps) {
  const text = (field: keyof PrintProfile['info'], label: string, placeholder?: string) => (
    <Field label={label}>
      <input
        type="text"
        placeholder={placeholder}
        value={info[field]}
        onChange={({ target }) => change({ info: { ...info, [field]: target.value } })}
      />
    </Field>
  );
  return (
    <Section icon="file" title={t('Propriétés du document')}>
      {text('title', t('Titre'), t('Nom du document imprimé'))}
      {text('author', t('Auteur'))}
      {text('subject', t('Sujet'))}
      {text('keywords', t('Mots-clés'), t('Séparés par des virgules'))}
    </Section>
  );
}
