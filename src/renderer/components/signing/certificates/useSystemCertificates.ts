import { useEffect, useEffectEvent, useState } from 'react';
import type { CertificateInfo } from '../../../../core/signing/request';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../../window/hooks';

/** The certificates with which the system can sign, on cards too. */
export function useSystemCertificates() {
  const { signing } = useAppWindow().platform;
  /** Undefined until they have been read, null where nothing reaches them. */
  const [list, setList] = useState<CertificateInfo[] | null>();
  const [listing, setListing] = useState(false);
  const [trouble, setTrouble] = useState('');

  async function refresh() {
    setListing(true);
    setTrouble('');
    setList(
      await signing.windowsCertificates().catch(error => {
        setTrouble(describeLoadError(error));
        return [];
      }),
    );
    setListing(false);
  }
  const open = useEffectEvent(refresh);
  useEffect(() => void open(), []);

  return { list, listing, trouble, refresh };
}

export type SystemCertificates = ReturnType<typeof useSystemCertificates>;
