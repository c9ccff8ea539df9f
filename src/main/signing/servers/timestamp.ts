import { randomBytes } from 'node:crypto';
import { french } from '../../../core/i18n';
import { sameBytes } from '../../../core/pdf/strings';
import { t } from '../../i18n';
import { askServer } from '../../net/askServer';
import { digestOf } from '../cms/isSignedBy';
import { HASHES, type Hash, OID } from '../der/oids';
import { children, contentOf, rawOf, readTlv } from '../der/readDer';
import { der, integer, nothing, octetString, oid, sequence } from '../der/writeDer';
import { readTimestampToken, type TimestampFault } from './timestampToken';

export interface TimestampServer {
  url: string;
  username?: string | undefined;
  password?: string | undefined;
}

export interface Timestamp {
  /** The whole token, a ContentInfo. */
  token: Uint8Array;
  /** In milliseconds since 1970. */
  time: number;
}

const SHA256 = HASHES.get(OID.sha256) as Hash;
const LIMIT_MS = 20_000;
/** A token with its certificates has some 5 kB. */
const MOST_BYTES = 1 << 20;

const UNREADABLE = french('Réponse illisible de l’autorité d’horodatage.');
const FAULTS: Record<TimestampFault, string> = {
  unreadable: UNREADABLE,
  otherContent: french('Jeton d’horodatage inattendu.'),
  otherData: french('Le jeton d’horodatage ne porte pas sur cette signature.'),
  noDate: french('Date du jeton d’horodatage illisible.'),
  forged: french('Le jeton d’horodatage n’est pas signé par son autorité.'),
  noAuthority: french('Le certificat de l’autorité d’horodatage n’est pas fait pour horodater, ou n’est plus valable.'),
};

/** Has a server certify when a signature was there (RFC 3161). Fails with a sentence for the user. */
export async function askTimestamp(signature: Uint8Array, server: TimestampServer): Promise<Timestamp> {
  const digest = (hash: Hash) => digestOf(hash, [signature]);
  const nonce = randomBytes(8);
  nonce[0] = (nonce[0] as number) & 0x7f;
  const token = tokenIn(await post(server, timestampRequest(digest(SHA256), nonce)));
  const read = readTimestampToken(token, digest);
  if (typeof read === 'string') throw new Error(t(FAULTS[read]));
  if (read.nonce && !sameBytes(integer(read.nonce), integer(nonce)))
    throw new Error(t('Réponse d’horodatage rejouée ou erronée (nombre aléatoire différent).'));
  return { token, time: read.time };
}

/** Asks for the certificate of the authority too. */
function timestampRequest(imprint: Uint8Array, nonce: Uint8Array) {
  const algorithm = sequence(oid(OID.sha256), nothing());
  const yes = der(0x01, Uint8Array.of(0xff));
  return sequence(integer(Uint8Array.of(1)), sequence(algorithm, octetString(imprint)), integer(nonce), yes);
}

async function post({ url, username, password = '' }: TimestampServer, body: Uint8Array): Promise<Uint8Array> {
  const headers = {
    'Content-Type': 'application/timestamp-query',
    ...(username && { Authorization: `Basic ${Buffer.from(`${username}:${password}`).toString('base64')}` }),
  };
  const question = { method: 'POST', headers, body, limitMs: LIMIT_MS, maxBody: MOST_BYTES } as const;
  const { status, body: answer = new Uint8Array() } = await askServer(url, question).catch(cause => {
    throw new Error(
      t('Autorité d’horodatage injoignable ({url}) : vérifiez la connexion Internet.', {
        url,
      }),
      { cause },
    );
  });
  if (status === 401 || status === 403) {
    if (username)
      throw new Error(t('L’autorité d’horodatage a refusé l’identifiant ou le mot de passe ({status}).', { status }));
    throw new Error(t('L’autorité d’horodatage demande un identifiant et un mot de passe ({status}).', { status }));
  }
  if (status < 200 || status > 299)
    throw new Error(t('L’autorité d’horodatage a répondu par une erreur ({status}).', { status }));
  return answer;
}

function tokenIn(response: Uint8Array): Uint8Array {
  const { status, token } = readResponse(response);
  // Granted, perhaps not quite as it was asked.
  if (!token || (status !== 0 && status !== 1)) throw new Error(t('L’autorité d’horodatage a refusé la demande.'));
  return token;
}

function readResponse(response: Uint8Array) {
  try {
    const [info, token] = children(response, readTlv(response));
    const [code] = info ? children(response, info) : [];
    const status = code && contentOf(response, code);
    return { status: status?.length === 1 ? status[0] : undefined, token: token && rawOf(response, token) };
  } catch {
    throw new Error(t(UNREADABLE));
  }
}
