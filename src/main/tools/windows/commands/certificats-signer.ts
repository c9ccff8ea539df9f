import { french } from '../../../../core/i18n';
import { reasonOf } from '../../../../shared/reasonOf';
import { findOwn, freeCertificate, type StoredCertificate } from '../calls/certificates';
import { openKey, type PrivateKey } from '../calls/privateKey';
import { WindowsError } from '../calls/windowsError';
import type { Command } from '../command';

/** In ms. Documents of a batch follow each other, and some cards ask for their code whenever a key is opened. */
const KEPT = 60_000;

interface Signer {
  /** The thumbprint, and the window above which Windows asks its questions. */
  asked: string;
  certificate: StoredCertificate;
  key?: PrivateKey;
}
let last: Signer | undefined;

const run: Command = async ({ requests, write }) => {
  let timer: NodeJS.Timeout | undefined;
  for await (const line of requests()) {
    clearTimeout(timer);
    await write(answer(line));
    timer = setTimeout(forget, KEPT);
  }
};
export default run;

function answer(line: string) {
  const [thumbprint = '', digest = '', owner = '0'] = line.trim().split(' ');
  try {
    return sign(thumbprint, owner, Buffer.from(digest, 'base64'));
  } catch (error) {
    forget();
    return `ERR ${explain(error).replace(/\s+/g, ' ')}`;
  }
}

function sign(thumbprint: string, owner: string, digest: Buffer) {
  const asked = `${thumbprint} ${owner}`;
  if (last?.key && last.asked === asked) {
    try {
      return signBy(last.key, digest);
    } catch (error) {
      // The key of a card that was pulled out and put in again has to be opened anew.
      if (explain(error) === CANCELLED) throw error;
    }
  }
  forget();
  last = { asked, certificate: findOwn(thumbprint) };
  if (!last.certificate) throw new Error(OUT_OF_REACH);
  last.key = openKey(last.certificate, BigInt(owner));
  return signBy(last.key, digest);
}

const signBy = ({ kind, sign }: PrivateKey, digest: Buffer) =>
  `${kind === 'ec' ? 'EC' : 'OK'} ${sign(digest).toString('base64')}`;

function forget() {
  last?.key?.close();
  if (last) freeCertificate(last.certificate);
  last = undefined;
}

const CANCELLED = 'annulé';
const OUT_OF_REACH = 'introuvable';

/**
 * The errors of cards and keys by their codes. Windows says them in its own language, and of a blocked code as if the card
 * were not there.
 */
const MEANINGS: [meaning: string, ...codes: number[]][] = [
  [CANCELLED, 1223, 0x800704c7, 0x80090036, 0x80100002, 0x8010006e],
  [french('le code PIN est bloqué après trop d’erreurs'), 0x8010006c],
  [french('le code PIN est incorrect'), 0x8010002a, 0x8010006b],
  [OUT_OF_REACH, 0x8009000d, 0x80090011, 0x80090016, 0x80090019, 0x8009001a, 0x80090030, 0x80090035, 0x8009200b],
];
/** All other errors of smart cards and their readers begin so. */
const OF_CARDS = 0x8010;

function explain(error: unknown): string {
  if (!(error instanceof WindowsError)) return reasonOf(error);
  const { code, message } = error;
  const known = MEANINGS.find(([, ...codes]) => codes.includes(code));
  return known?.[0] ?? (code >>> 16 === OF_CARDS ? OUT_OF_REACH : message);
}
