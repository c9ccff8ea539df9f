import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import type { SystemCertificates } from './useSystemCertificates';

/** Beside a list of those that the system offers. */
export const RefreshCertificates = ({ listing, refresh }: SystemCertificates) => (
  <Button
    title={t('Relire les certificats après avoir branché la clé ou inséré la carte')}
    disabled={listing}
    onClick={refresh}
  >
    {t('Actualiser')}
  </Button>
);
