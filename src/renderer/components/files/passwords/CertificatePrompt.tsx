/*
 * Opens a file encrypted for recipients by decrypting its envelopes with the platform's
 * certificates, then hands the result to onOpened. CertificateFileDialog collects the certificate
 * and its password, and a failure in unlock rejects the promise which that dialog holds.
 */
import { useRef } from 'react';
import { unlockForPeople } from '../../../../core/protection/people/unlockForPeople';
import { t } from '../../../i18n';
import type { DocumentFile } from '../../../pdf/opening/source';
import type { AppWindow } from '../../../window/appWindow';
import { CertificateFileDialog } from '../../kit/certificates/CertificateFileDialog';

interface CertificatePromptProps {
  file: Pick<DocumentFile, 'name' | 'bytes'>;
  platform: AppWindow['platform'];
  /** With what takes the place of a password. */
  onOpened(password: string): void;
  onCancel(): void;
}

export default function CertificatePrompt({ file, platform, onOpened, onCancel }: CertificatePromptProps) {
  // A ref and not state, so that an unlock already under way sees the cancellation.
  const isOver = useRef(false);
  async function unlock(p12: Uint8Array, password: string) {
    const { decrypt } = platform.certificates;
    const unlocked = await unlockForPeople(file.bytes, envelopes => decrypt(envelopes, p12, password));
    // Decryption is not stopped by cancelling; its late result is dropped here, so onOpened does
    // not follow onCancel.
    if (!isOver.current) onOpened(unlocked);
  }
  function cancel() {
    isOver.current = true;
    onCancel();
  }
  return (
    <CertificateFileDialog
      title={t('Document chiffré par certificat')}
      message={t('« {name} » ne s’ouvre qu’avec le certificat d’un de ses destinataires.', { name: file.name })}
      label={t('Ouvrir')}
      busyLabel={t('Ouverture…')}
      onSubmit={unlock}
      onCancel={cancel}
    />
  );
}
