import koffi from 'koffi';
import { derOf, type StoredCertificate } from './certificates';
import { library, type WindowsCall } from './library';

const crypt32 = library('crypt32.dll');
const build: WindowsCall = crypt32.func(
  'int32 __stdcall CertGetCertificateChain(void *engine, void *certificate, void *time, void *store, void *wanted, uint32 how, void *reserved, _Out_ void **chain)',
);
const free: (chain: unknown) => void = crypt32.func('void __stdcall CertFreeCertificateChain(void *chain)');
/** A result begins so, and each chain in it. */
const LIST = koffi.struct({ size: 'uint32', errors: 'uint32', info: 'uint32', count: 'uint32', list: 'void *' });
const ELEMENT = koffi.struct({ size: 'uint32', certificate: 'void *' });

/** `CERT_CHAIN_PARA`: for any purpose, and with 2 s for each server. */
const WANTED = Buffer.alloc(80);
WANTED.writeUInt32LE(WANTED.length, 0);
WANTED.writeUInt32LE(2000, 56);
const FROM_HERE = 0x104;
const IS_PARTIAL = 0x10000;

/** The certificate, then the authorities above it. `mayAsk`: servers are asked for those that this computer doesn't know. */
export function chainOf(certificate: StoredCertificate, mayAsk: boolean): Buffer[] {
  const { ders, isPartial } = readChain(certificate, FROM_HERE);
  return isPartial && mayAsk ? readChain(certificate, 0).ders : ders;
}

function readChain(certificate: StoredCertificate, how: number) {
  const result: [unknown] = [null];
  // Without its authorities it signs all the same.
  if (!build(null, certificate, null, null, WANTED, how, null, result))
    return { ders: [derOf(certificate)], isPartial: false };
  const { errors, list } = koffi.decode(result[0], LIST);
  const first = koffi.decode(koffi.decode(list, 'void *'), LIST);
  const elements: unknown[] = koffi.decode(first.list, 'void *', first.count);
  const ders = elements.map(element => derOf(koffi.decode(element, ELEMENT).certificate));
  free(result[0]);
  return { ders, isPartial: (errors & IS_PARTIAL) !== 0 };
}
