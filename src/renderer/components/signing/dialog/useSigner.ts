import { useState } from 'react';
import type { SignaturePlan } from '../../../../core/signing/plans';
import type { SigningSource } from '../../../../core/signing/request';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { loadLooks } from '../../../state/signing/signatureLooks';
import { keepTimestampChoice } from '../../../state/signing/signatureOptions';
import { type SignChoice, saveSignChoice } from '../../../state/signing/signChoice';
import { useAppWindow } from '../../../window/hooks';
import { useCertificateFile } from '../../kit/certificates/useCertificateFile';
import { useSystemCertificates } from '../certificates/useSystemCertificates';
import { type SignatureForm, withPlan } from './signatureForm';

/** With which certificate the user signs, and what he says with it. `takesLast` proposes the file that he used last. */
export function useSigner(start: () => SignatureForm, takesLast = true) {
  const [form, setForm] = useState(start);
  const system = useSystemCertificates();
  const file = useCertificateFile(useAppWindow().platform, takesLast);

  const source = system.list === null ? 'file' : form.source;
  const now = new Date().toISOString();
  const good = system.list?.find(({ validFrom, validTo }) => validFrom <= now && now <= validTo);
  const planned = form.thumbprint ?? (good ?? system.list?.[0])?.thumbprint;
  const ofSystem = system.list?.find(({ thumbprint }) => thumbprint === planned);
  const hasCertificate = source === 'windows' ? !!ofSystem : !!file.chosen;

  const change = (change: Partial<SignatureForm>) => setForm(form => ({ ...form, ...change }));
  function choose(change: Partial<SignatureForm>) {
    const next = { ...form, ...change };
    setForm(next);
    keepChoice(next);
  }

  return {
    form,
    change,
    /** The next dialog proposes it too. */
    choose,
    choosePlan(plan: SignaturePlan | undefined) {
      if (plan) choose(withPlan(form, plan, loadLooks()));
      else change({ planId: undefined });
    },
    system,
    file,
    source,
    planned,
    certificate: source === 'windows' ? ofSystem : file.chosen?.certificate,
    missing: hasCertificate ? '' : t('Choisissez un certificat de signature.'),
    trouble: (source === 'windows' ? system : file).trouble,
    /** Nothing when the certificate's file can't sign. */
    async confirm(): Promise<SigningSource | undefined> {
      if (source === 'file' && !(await file.check())) return undefined;
      keepTimestampChoice(form.timestamped, form.serverId);
      if (source === 'file') return compact({ p12: file.chosen?.bytes, password: file.chosen?.password });
      const { thumbprint } = ofSystem ?? {};
      // The next time no other card takes its place.
      keepChoice({ ...form, thumbprint });
      return compact({ windowsCertificate: thumbprint });
    },
  };
}

const keepChoice = ({ source, thumbprint, visible, imageId }: SignChoice) =>
  saveSignChoice(compact({ source, thumbprint, visible, imageId }));
