import { latin1 } from '../../../core/pdf/strings';
import type { Certificate } from '../certificates/certificate';
import { OID } from '../der/oids';
import { children, contentOf, oidOf, readTlv } from '../der/readDer';

/** Where a certificate says that its authority serves something: answers about it, or its own certificate. */
export function accessAddresses({ extension }: Certificate, wanted: string): string[] {
  const access = extension(OID.authorityInfoAccess);
  if (!access) return [];
  return children(access, readTlv(access)).flatMap(item => {
    const [method, location] = children(access, item);
    const isWanted = method && location?.tag === 0x86 && oidOf(access, method) === wanted;
    return isWanted ? [latin1(contentOf(access, location))] : [];
  });
}
