import { parsePdfDate } from '../../../core/pdf/dates';
import type { FoundSignature } from '../../../core/signing/findSignatures';
import { t } from '../../i18n';
import type { Certificate } from '../certificates/certificate';
import { digestOf } from '../cms/isSignedBy';
import { readTimestampToken, type TimestampFault } from '../servers/timestampToken';
import type { SignatureCheck } from './checkSignature';
import { type Judgement, judgeCertificate, type TrustSources } from './judgeCertificate';

export interface SigningTime {
  /** In milliseconds since 1970. */
  at: number | null;
  /** An authority that this workstation trusts vouches for it. */
  isProved: boolean;
  authority?: Judgement;
  /** The authority's own certificate first. */
  certificates?: Certificate[];
  notes: string[];
}

/** When a document was signed: by an authority's word, or else by the signer's own. */
export function signingTime(
  { cms, stamp }: SignatureCheck,
  { date }: FoundSignature,
  sources: TrustSources,
): SigningTime {
  const declared = { at: cms?.signer.signingTime ?? parsePdfDate(date)?.getTime() ?? null, isProved: false };
  const token =
    stamp ??
    (cms?.signer.timeStampToken
      ? readTimestampToken(cms.signer.timeStampToken, hash => digestOf(hash, [cms.signer.signature]))
      : 'otherContent');
  if (typeof token === 'string') return { ...declared, notes: noteOn(token) };

  const authority = judgeCertificate(token.signer, token.others, token.time, sources);
  const found = { authority, certificates: [token.signer, ...token.others] };
  if (authority.report.trust === 'trusted') return { at: token.time, isProved: true, ...found, notes: [] };
  // Anybody can make himself an authority, and so sign in the past. The time stamp of a document has no other date.
  if (stamp) return { at: token.time, isProved: false, ...found, notes: [] };
  const name = authority.report.name || authority.report.organization || '?';
  return {
    ...declared,
    ...found,
    notes: [
      authority.fault
        ? t('Horodatage d’une autorité qui n’est pas reconnue ({name}) : il ne prouve pas la date.', { name })
        : t('Horodatage d’une autorité inconnue de ce poste ({name}) : il ne prouve pas la date.', { name }),
    ],
  };
}

function noteOn(fault: TimestampFault): string[] {
  if (fault === 'otherContent') return [];
  if (fault === 'unreadable') return [t('Jeton d’horodatage illisible.')];
  if (fault === 'noAuthority')
    return [t('Horodatage refusé : son certificat n’est pas fait pour horodater, ou n’était pas valide à cette date.')];
  return [t('Le jeton d’horodatage ne correspond pas à cette signature.')];
}
