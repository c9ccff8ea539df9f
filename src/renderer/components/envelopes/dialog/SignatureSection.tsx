/*
 * Lets the user choose a saved signature plan for the joined PDFs and, when the plan needs one, a
 * certificate file with its password. The plan goes into the form through onChange. The file and
 * its password stay in the `file` object that the caller passes in, which also carries the trouble
 * to show. Signing itself happens elsewhere, once the envelope is made.
 */
import type { SignaturePlan } from '../../../../core/signing/plans';
import { t } from '../../../i18n';
import type { CertificateFileChoice } from '../../kit/certificates/useCertificateFile';
import { Button } from '../../kit/controls/Button';
import { Row, Select, Trouble } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { type EnvelopeForm, signsBySystem } from './envelopeForm';

/**
 * `file` is separate from the form: changing the plan here does not touch a certificate that was
 * already picked.
 */
interface SignatureSectionProps {
  title: string;
  form: EnvelopeForm;
  plans: readonly SignaturePlan[];
  file: CertificateFileChoice;
  onChange(change: Partial<EnvelopeForm>): void;
}

/**
 * The list works with ids while the form holds the whole plan, so the chosen id is looked up
 * again. The first option has the value undefined, finds no plan and thereby clears the choice. A
 * plan for which signsBySystem is true needs no file, so the certificate row is left out; its
 * password field stays disabled until a file is chosen.
 */
export function SignatureSection({ title, form, plans, file, onChange }: SignatureSectionProps) {
  const { signaturePlan: plan } = form;
  const { chosen, trouble } = file;
  const none = plans.length ? t('Ne pas signer') : t('Aucun plan de signature enregistré');
  return (
    <Section icon="badge" title={title}>
      <Select
        label={t('Signer les PDF joints avec le plan')}
        value={plan?.id}
        options={[
          { value: undefined, label: none },
          ...plans.map(({ id, name, certify }) => ({
            value: id,
            label: certify ? `${name}${t(' (certification)')}` : name,
          })),
        ]}
        onChange={chosen => onChange({ signaturePlan: plans.find(({ id }) => id === chosen) })}
      />
      {!plans.length && (
        <p className="hint">
          {t('Aucun plan : créez-en un dans la boîte Signature numérique (Enregistrer comme plan…)')}
        </p>
      )}
      {plan && !signsBySystem(plan) && (
        <>
          <Row>
            <Button onClick={file.pickFile}>{chosen?.name ?? t('Certificat (.pfx, .p12)…')}</Button>
            <input
              type="password"
              autoComplete="off"
              aria-label={t('Mot de passe du certificat')}
              placeholder={t('Mot de passe du certificat')}
              disabled={!chosen}
              value={chosen?.password ?? ''}
              onChange={({ target }) => file.setPassword(target.value)}
            />
          </Row>
          <Trouble>{trouble}</Trouble>
        </>
      )}
      {plan && (
        <p className="hint">
          {t(
            'Signature invisible de chaque PDF joint, avant la mise sous enveloppe : elle reste valable une fois la pièce ouverte.',
          )}
        </p>
      )}
    </Section>
  );
}
