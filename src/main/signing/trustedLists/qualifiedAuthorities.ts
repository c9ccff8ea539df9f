import { statSync } from 'node:fs';
import { sameBytes } from '../../../core/pdf/strings';
import { jsonFile } from '../../jsonFile';
import { type Certificate, tryCertificate } from '../certificates/certificate';
import { children, contentOf, readTlv, type Tlv } from '../der/readDer';
import { readCache } from './eutlCache';
import type { EutlAuthority } from './listContents';

type Names = Pick<EutlAuthority, 'service' | 'provider' | 'country'>;

/** An authority of the European lists, with its certificate. */
export interface QualifiedAuthority extends Names {
  certificate: Certificate;
}

/** An authority whose certificate nobody has read yet. */
export interface ListedAuthority extends Names {
  der: Uint8Array;
}

/** Gives those that may have issued one of these certificates, or are among them. */
export type QualifiedSource = (chain: readonly Certificate[]) => QualifiedAuthority[];

/** Picks some of a thousand certificates: to read them all would take longer than the rest of a check. */
export const qualifiedAmong =
  (listed: () => readonly ListedAuthority[]): QualifiedSource =>
  chain => {
    const names = chain.map(({ issuerName }) => longestValue(issuerName));
    const isNear = (der: Uint8Array) =>
      names.some(name => Buffer.from(der.buffer, der.byteOffset, der.length).includes(name)) ||
      chain.some(link => sameBytes(link.der, der));
    return listed().flatMap(({ der, ...authority }) => {
      const certificate = isNear(der) ? tryCertificate(der) : undefined;
      return certificate ? { ...authority, certificate } : [];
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

let last: { path: string; changed: number; authorities: readonly ListedAuthority[] } | undefined;

/** The authorities of the lists stored there, which are read again only when they have changed. */
export function storedAuthorities(path: string): readonly ListedAuthority[] {
  const changed = statSync(path, { throwIfNoEntry: false })?.mtimeMs;
  if (changed === undefined) return [];
  if (last?.path === path && last.changed === changed) return last.authorities;
  const stored = jsonFile(path).read();
  // Somebody else may hold it for a moment.
  if (stored) last = { path, changed, authorities: readCache(stored).authorities.map(listed) };
  return last?.authorities ?? [];
}

const listed = ({ der, service, provider, country }: EutlAuthority): ListedAuthority => ({
  der: Buffer.from(der, 'base64'),
  service,
  provider,
  country,
});
