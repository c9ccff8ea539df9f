import type { RevocationReport } from '../../../core/signing/report';
import { reasonOf } from '../../../shared/reasonOf';
import { t } from '../../i18n';
import type { Certificate } from '../certificates/certificate';
import { fingerprints } from '../certificates/certificateInfo';
import { crlUrls, readCrl } from './crl';
import { download } from './download';
import { ocspRequest, ocspUrl, readOcsp } from './ocsp';
import { isSaidSince, NoStatement, requireCurrent, type Statement } from './statement';

export interface RevocationResult extends RevocationReport {
  /** The whole answer of the authority, as it came. */
  raw?: Uint8Array;
}

const DAY_MS = 86_400_000;

interface Answer {
  result: Promise<RevocationResult>;
  /** Until then nobody is asked again. */
  until: number;
}

const answers = new Map<string, Answer>();

/**
 * Asks the authority that has issued a certificate whether it still stands by it. Never fails. An answer is kept for a
 * day at most; who got none asks again.
 */
export function checkRevocation(certificate: Certificate, issuer: Certificate): Promise<RevocationResult> {
  const pair = `${fingerprints(certificate).sha256}|${fingerprints(issuer).sha256}`;
  const known = answers.get(pair);
  if (known && Date.now() < known.until) return known.result;
  const asked = askAuthority(certificate, issuer).catch(error => ({ result: noAnswer(errorText(error)), until: 0 }));
  // Who asks meanwhile waits for the same answer.
  const answer = { result: asked.then(({ result }) => result), until: Infinity };
  answers.set(pair, answer);
  void asked.then(({ until }) => {
    answer.until = until;
  });
  return answer.result;
}

const noAnswer = (detail: string): RevocationResult => ({ status: 'error', source: null, detail });

/** A structure that lacks something fails where it is read. */
const errorText = (error: unknown) => (error instanceof TypeError ? t('structure ASN.1 tronquée') : reasonOf(error));

async function askAuthority(certificate: Certificate, issuer: Certificate) {
  const tomorrow = Date.now() + DAY_MS;
  const errors: string[] = [];
  async function ask(source: Statement['source'], get: () => Promise<Uint8Array>) {
    try {
      const raw = await get();
      const statement = (source === 'OCSP' ? readOcsp : readCrl)(raw, certificate, issuer);
      requireCurrent(statement, certificate, Date.now());
      return { result: resultOf(statement, raw), until: Math.min(tomorrow, statement.until) };
    } catch (error) {
      errors.push(error instanceof NoStatement ? error.message : `${source} : ${errorText(error)}`);
      return undefined;
    }
  }

  const responder = ocspUrl(certificate);
  const lists = crlUrls(certificate);
  if (!responder && !lists.length) {
    const detail = t('le certificat n’indique ni répondeur OCSP ni liste de révocation');
    return { result: { status: 'unknown', source: null, detail } as const, until: tomorrow };
  }
  const headers = { 'Content-Type': 'application/ocsp-request' };
  const question = { method: 'POST', headers, body: ocspRequest(certificate, issuer) } as const;
  let asked = responder ? await ask('OCSP', () => download(responder, question)) : undefined;
  for (const address of lists) asked ??= await ask('CRL', () => download(address));
  return asked ?? { result: noAnswer([...new Set(errors)].join(' ; ')), until: 0 };
}

const iso = (time: number) => new Date(time).toISOString();

const resultOf = ({ status, source, saidAt, revokedAt }: Statement, raw: Uint8Array): RevocationResult => ({
  status,
  source,
  checkedAt: iso(saidAt),
  ...(revokedAt !== null && { revokedAt: iso(revokedAt) }),
  raw,
});

/** What a document holds to prove its signatures. */
export interface StoredProof {
  certificates: readonly Certificate[];
  ocsps: readonly Uint8Array[];
  crls: readonly Uint8Array[];
}

/**
 * What the stored answers say of a certificate as it was at that time; undefined when none of them counts. The latest
 * counts most: a revocation may have come after that time.
 */
function latestStored(certificate: Certificate, issuer: Certificate, stored: StoredProof, at: number) {
  const found: { statement: Statement; raw: Uint8Array }[] = [];
  function look(read: typeof readOcsp, raw: Uint8Array) {
    try {
      const statement = read(raw, certificate, issuer, stored.certificates);
      requireCurrent(statement, certificate, at);
      found.push({ statement, raw });
    } catch {
      // This proof is about another certificate, or no good.
    }
  }
  for (const raw of stored.ocsps) look(readOcsp, raw);
  for (const raw of stored.crls) look(readCrl, raw);
  return found.sort((a, b) => b.statement.from - a.statement.from)[0];
}

/**
 * What is known of a certificate as it was at that time: the document's own answers first. One that was given before a
 * thief signed knows nothing of him, so the authority is asked too while it remembers the certificate.
 */
export async function revocationAt(
  certificate: Certificate,
  issuer: Certificate,
  stored: StoredProof,
  at: Date,
  mayAsk: boolean,
): Promise<RevocationResult | undefined> {
  const known = latestStored(certificate, issuer, stored, at.getTime());
  const isExpired = Date.now() > Date.parse(certificate.x509.validTo);
  const isLastWord = known && (isExpired || isSaidSince(known.statement, at.getTime()));
  const asked = mayAsk && !isLastWord ? await checkRevocation(certificate, issuer) : undefined;
  const isAnswer = asked?.status === 'good' || asked?.status === 'revoked';
  return known && !isAnswer ? resultOf(known.statement, known.raw) : asked;
}

/**
 * Whether the document itself proves that all these certificates were good at that time: it has a valid answer for each
 * but the root. `chain` goes from the signer up to the one that is trusted.
 */
export function isProvedForYears(chain: readonly Certificate[], stored: StoredProof, at: Date): boolean {
  const time = at.getTime();
  const [, ...issuers] = chain;
  return (
    issuers.length > 0 &&
    issuers.every((issuer, index) => {
      const said = latestStored(chain[index] as Certificate, issuer, stored, time)?.statement;
      return (
        said?.status === 'good' || (said?.status === 'revoked' && said.revokedAt !== null && said.revokedAt > time)
      );
    })
  );
}
