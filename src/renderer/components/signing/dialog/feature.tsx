import { openDigitalSign, signingUi } from '../../../state/signing/signing';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const DigitalSignatureHost = lateDialog(() => import('./DigitalSignatureHost'));

function DigitalSignature() {
  const start = useSlice(signingUi, ui => ui.dialog);
  return start && <DigitalSignatureHost key={JSON.stringify(start)} start={start} />;
}

export const digitalSignatureFeature: Feature = {
  commands: { digitalSign: app => openDigitalSign(app) },
  dialogs: { digitalSignature: DigitalSignature },
  options: { signatures: async () => (await import('../options/SignatureOptions')).SignatureOptions },
};
