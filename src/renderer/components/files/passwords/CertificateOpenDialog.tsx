import { t } from '../../../i18n';
import { CertificateFileDialog } from '../../kit/certificates/CertificateFileDialog';

interface CertificateOpenDialogProps {
  fileName: string;
  /** Fails with a sentence. It may still end after `onCancel`. */
  onSubmit(p12: Uint8Array, password: string): Promise<void>;
  onCancel(): void;
}

export const CertificateOpenDialog = ({ fileName: name, ...answers }: CertificateOpenDialogProps) => (
  <CertificateFileDialog
    title={t('Document chiffré par certificat')}
    message={t('« {name} » ne s’ouvre qu’avec le certificat d’un de ses destinataires.', { name })}
    label={t('Ouvrir')}
    busyLabel={t('Ouverture…')}
    {...answers}
  />
);
