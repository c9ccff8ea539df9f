import { useRef } from 'react';
import { unlockForPeople } from '../../../../core/protection/people/unlockForPeople';
import type { DocumentFile } from '../../../pdf/opening/source';
import type { AppWindow } from '../../../window/appWindow';
import { CertificateOpenDialog } from './CertificateOpenDialog';

interface CertificatePromptProps {
  file: Pick<DocumentFile, 'name' | 'bytes'>;
  platform: AppWindow['platform'];
  /** With what takes the place of a password. */
  onOpened(password: string): void;
  onCancel(): void;
}

export default function CertificatePrompt({ file, platform, onOpened, onCancel }: CertificatePromptProps) {
  const isOver = useRef(false);
  async function unlock(p12: Uint8Array, password: string) {
    const { decrypt } = platform.certificates;
    const unlocked = await unlockForPeople(file.bytes, envelopes => decrypt(envelopes, p12, password));
    if (!isOver.current) onOpened(unlocked);
  }
  function cancel() {
    isOver.current = true;
    onCancel();
  }
  return <CertificateOpenDialog fileName={file.name} onSubmit={unlock} onCancel={cancel} />;
}
