import { useRef, useState } from 'react';
import { CERTIFY_TEXT } from '../../../../core/signing/describePlan';
import type { CertificationLevel } from '../../../../core/signing/request';
import { t } from '../../../i18n';
import { loadReasons } from '../../../state/signing/signatureOptions';
import { Field, RadioGroup, Row, Select } from '../../kit/controls/fields';
import { Proposals } from '../../kit/controls/Proposals';
import { Section } from '../../kit/dialogs/Section';
import { PROPOSING } from '../../kit/keys/focus';
import { APPROVAL, CERTIFICATION, type SignatureForm } from './signatureForm';

const LEVELS = ([2, 3, 1] as const).map(value => ({ value, label: t(CERTIFY_TEXT[value]) }));

interface DetailsSectionProps {
  form: SignatureForm;
  certify: 0 | CertificationLevel;
  /** The document has a signature already. */
  isSigned: boolean;
  email: string | undefined;
  onChange(change: Partial<SignatureForm>): void;
}

export function DetailsSection({ form, certify, isSigned, email, onChange }: DetailsSectionProps) {
  const { reason, location, contact } = form;
  const reasonField = useRef<HTMLInputElement>(null);
  const [reasons] = useState(loadReasons);
  const text = (key: 'reason' | 'location' | 'contact', label: string, placeholder?: string) => (
    <Field label={label}>
      <input
        type="text"
        {...(key === 'reason' && { ...PROPOSING, ref: reasonField })}
        spellCheck={key === 'reason'}
        placeholder={placeholder}
        value={{ reason, location, contact }[key]}
        onChange={({ target }) => onChange({ [key]: target.value })}
      />
    </Field>
  );
  return (
    <Section icon="pen" title={t('Détails de la signature')}>
      <RadioGroup
        label={t('Type de signature')}
        value={certify > 0}
        options={[
          {
            value: false,
            label: t('Signature d’approbation'),
            title: t("Le signataire approuve le document ; d'autres personnes peuvent signer après lui."),
          },
          {
            value: true,
            label: t('Certifier le document'),
            disabled: isSigned,
            title: isSigned
              ? t('Ce document porte déjà une signature : la certification doit être la première.')
              : t(
                  "Première signature du document : elle certifie son contenu et fixe ce qui pourra encore être fait sans l'invalider.",
                ),
          },
        ]}
        onChange={certifies =>
          onChange(certifies ? { certify: 2, ...(reason === APPROVAL && { reason: CERTIFICATION }) } : { certify: 0 })
        }
      />
      {certify > 0 && (
        <Field label={t('Ensuite permis :')}>
          <Select value={certify} options={LEVELS} onChange={certify => onChange({ certify })} />
        </Field>
      )}
      {text('reason', t('Motif'))}
      <Proposals field={reasonField} text={reason} write={reason => onChange({ reason })} entries={reasons} byClick />
      <Row className="signature-place">
        {text('location', t('Lieu'))}
        {text('contact', t('Contact (facultatif)'), email || t('Téléphone ou adresse e-mail'))}
      </Row>
    </Section>
  );
}
