import { statSync } from 'node:fs';
import { sameBytes } from '../../../core/pdf/strings';
import { jsonFile } from '../../jsonFile';
import { type Certificate, tryCertificate } from '../certificates/certificate';
import { children, contentOf, readTlv, type Tlv } from '../der/readDer';
import { readCache } from './eutlStore';
import type { EutlAuthority } from './listContents';

/** An authority of the European lists, with its certificate. */
export interface QualifiedAuthority extends Pick<EutlAuthority, 'service' | 'provider' | 'country'> {
  certificate: Certificate;
}

/** Gives those that may have issued one of these certificates, or are among them. */
export type QualifiedSource = (chain: readonly Certificate[]) => QualifiedAuthority[];

/** Some of a thousand certificates: to read them all would take longer than the rest of a check. */
export const qualifiedAmong =
  (authorities: () => readonly EutlAuthority[]): QualifiedSource =>
  chain => {
    const names = chain.map(({ issuerName }) => longestValue(issuerName));
    return authorities().flatMap(({ der, service, provider, country }) => {
      const bytes = Buffer.from(der, 'base64');
      const isNear = names.some(name => bytes.includes(name)) || chain.some(link => sameBytes(link.der, bytes));
      const certificate = isNear ? tryCertificate(bytes) : undefined;
      return certificate ? { certificate, service, provider, country } : [];
    });
  };

/** The part of a name that few others have. */
function longestValue(name: Uint8Array) {
  const attributes = children(name, readTlv(name)).flatMap(set => children(name, set));
  const values = attributes.map(attribute => contentOf(name, children(name, attribute)[1] as Tlv));
  return Buffer.from(
    values.reduce((longest, value) => (value.length > longest.length ? value : longest), new Uint8Array()),
  );
}

let last: { path: string; changed: number; authorities: readonly EutlAuthority[] } | undefined;

/** Those of the lists stored there, which are read again only when they have changed. */
export function storedAuthorities(path: string): readonly EutlAuthority[] {
  const changed = statSync(path, { throwIfNoEntry: false })?.mtimeMs;
  if (changed === undefined) return [];
  if (last?.path === path && last.changed === changed) return last.authorities;
  const stored = jsonFile(path).read();
  // Somebody else may hold it for a moment.
  if (stored) last = { path, changed, authorities: readCache(stored).authorities };
  return last?.authorities ?? [];
}
