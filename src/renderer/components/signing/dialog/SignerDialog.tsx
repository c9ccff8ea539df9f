/*
 * Collects what a signature needs (certificate, plan, wording, proof) and hands it to `onApply`,
 * without any PDF at hand. `useSigner` holds the form, and the sections report back through
 * `change`, `choose` and `choosePlan`. The answer button runs `apply`, which waits for `confirm`
 * before it passes the choices on and closes.
 */
import './DigitalSignatureDialog.css';
import { useState } from 'react';
import type { SignatureRequest } from '../../../../core/signing/request';
import { t } from '../../../i18n';
import { usePlans } from '../../../state/signing/signaturePlans';
import { Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { CertificateSection } from './CertificateSection';
import { DetailsSection } from './DetailsSection';
import { type PlanDraft, PlanSection } from './PlanSection';
import { ProofSection } from './ProofSection';
import { planSettings, signatureChoices, startingForm } from './signatureForm';
import { useSigner } from './useSigner';

type Signature = Omit<SignatureRequest, 'pdf'>;

interface SignerDialogProps {
  /** What he said the last time; he always gives his certificate anew. */
  value: Signature | null;
  onApply(signature: Signature): void;
  onClose(): void;
}

/** Who signs, for documents that are yet to be made: nothing is seen of it on their pages. */
export function SignerDialog({ value, onApply, onClose }: SignerDialogProps) {
  // The starting form is the base, and only four entries of `value` override it. A default applies
  // only to `undefined`: a `reason` of '' stays empty, while a missing `location` comes from the
  // form.
  const signer = useSigner(() => {
    const form = startingForm();
    const {
      reason = form.reason,
      location = form.location,
      contact = form.contact,
      certify = form.certify,
    } = value ?? {};
    return { ...form, reason, location, contact, certify };
  }, false);
  const { form, change, source, certificate, system, missing } = signer;
  const { certify } = form;
  // Undefined when no plan bears the form's id, so `PlanSection` must accept having none chosen.
  const plan = usePlans().find(({ id }) => id === form.planId);
  // Held above `PlanSection`, so that the draft outlasts a remount of that section.
  const [draft, setDraft] = useState<PlanDraft | null>(null);
  const { trouble, attempt } = useAttempt();

  async function apply() {
    // Nothing is applied without a source, and the dialog stays open. This `source` hides the
    // outer one: what was confirmed counts, not what was last rendered.
    const source = await signer.confirm();
    if (!source) return;
    // `at` is null because there is no page on which to place a zone.
    onApply(signatureChoices({ form, source, certify, at: null }));
    onClose();
  }

  // While `system.listing` holds, the button may be disabled without a reason being shown. Trouble
  // from `attempt` comes before the signer's own.
  return (
    <Dialog
      title={t('Signature numérique')}
      size="wide"
      stays
      onClose={onClose}
      answer={{
        label: t('Utiliser ce certificat'),
        give: apply,
        refusal: !system.listing && missing,
        disabled: !!missing,
        byButton: true,
      }}
      aside={<Trouble>{trouble || signer.trouble}</Trouble>}
    >
      <div className="signature-columns">
        <div>
          <PlanSection
            start={{}}
            chosen={plan}
            settings={planSettings(form, { source, thumbprint: signer.planned, certify }, form.zoneSize)}
            draft={draft}
            hasZone={false}
            onChoose={signer.choosePlan}
            onDraft={setDraft}
            onSaved={planId => change({ planId })}
            attempt={attempt}
          />
          <CertificateSection
            {...{ system, source, certificate }}
            file={signer.file}
            plainFile
            onChoose={signer.choose}
          />
        </div>
        <div>
          <DetailsSection form={form} certify={certify} isSigned={false} email={certificate?.email} onChange={change} />
          <ProofSection form={form} onChange={change} />
        </div>
      </div>
    </Dialog>
  );
}
