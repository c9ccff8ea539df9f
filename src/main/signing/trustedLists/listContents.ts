// What a trusted list says (ETSI TS 119 612), once its signature was checked.
import { type Certificate, tryCertificate } from '../certificates/certificate';
import type { Edition } from './edition';
import { elementsAt, nameAt, textAt, type XmlNode } from './xml';

/** A qualified authority that its state vouches for. */
export interface EutlAuthority {
  /** The certificate, as base64. */
  der: string;
  service: string;
  provider: string;
  /** The state whose list names it. */
  country: string;
  kind: 'CA/QC' | 'TSA/QTST';
}

/** Where the list of a state is, and who signs it. */
export interface TslPointer {
  country: string;
  url: string;
  signers: Certificate[];
}

export type ListType = 'EUlistofthelists' | 'EUgeneric';

/** The same signers may sign lists of other kinds, which name others than qualified authorities. */
export const isOfType = (list: XmlNode, type: ListType) =>
  textAt(list, 'SchemeInformation/TSLType').endsWith(`/TSLType/${type}`);

export const editionOf = (list: XmlNode, country: string): Edition => ({
  country,
  number: Number(textAt(list, 'SchemeInformation/TSLSequenceNumber')) || 0,
  // The last list that a state makes names no next one.
  nextUpdate: Date.parse(textAt(list, 'SchemeInformation/NextUpdate/dateTime')) || 0,
});

const POINTER = 'SchemeInformation/PointersToOtherTSL/OtherTSLPointer';

/** All lists that a list of lists names, itself among them. Those made for reading are left out. */
export function lotlPointers(list: XmlNode): TslPointer[] {
  const taken = new Set<string>();
  return elementsAt(list, POINTER).flatMap(pointer => {
    const url = textAt(pointer, 'TSLLocation');
    const facts = (name: string) =>
      elementsAt(pointer, `AdditionalInformation/OtherInformation/${name}`).map(({ textContent }) =>
        textContent.trim(),
      );
    if (!url || taken.has(url) || !/xml/i.test(facts('MimeType').join(' '))) return [];
    taken.add(url);
    const signers = certificatesAt(pointer, 'ServiceDigitalIdentities/ServiceDigitalIdentity').flatMap(
      der => tryCertificate(Buffer.from(der, 'base64')) ?? [],
    );
    return { country: facts('SchemeTerritory')[0] ?? '', url, signers };
  });
}

/** The authorities of a state's list that issue qualified certificates or time stamps at present. */
export function tslAuthorities(list: XmlNode, country: string): EutlAuthority[] {
  const taken = new Set<string>();
  return elementsAt(list, 'TrustServiceProviderList/TrustServiceProvider').flatMap(provider =>
    elementsAt(provider, 'TSPServices/TSPService/ServiceInformation').flatMap(service => {
      const type = textAt(service, 'ServiceTypeIdentifier');
      const kind = (['CA/QC', 'TSA/QTST'] as const).find(kind => type.endsWith(`/Svctype/${kind}`));
      if (!kind || !textAt(service, 'ServiceStatus').endsWith('/granted')) return [];
      return certificatesAt(service, 'ServiceDigitalIdentity').flatMap(der => {
        if (taken.has(der) || !tryCertificate(Buffer.from(der, 'base64'))) return [];
        taken.add(der);
        const names = { service: nameAt(service, 'ServiceName'), provider: nameAt(provider, 'TSPInformation/TSPName') };
        return { der, ...names, country, kind };
      });
    }),
  );
}

const certificatesAt = (from: XmlNode, identity: string) =>
  elementsAt(from, `${identity}/DigitalId/X509Certificate`).map(({ textContent }) => textContent.replace(/\s/g, ''));
