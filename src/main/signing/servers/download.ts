import { t } from '../../i18n';
import { askOnward } from '../../net/askOnward';

const LIMIT_MS = 8000;
/** The longest revocation lists of public administrations have some 50 MB. */
const MOST_BYTES = 100 << 20;

/** Honest certificates name two or three places. A forged one could send us to a thousand. */
const MOST_PLACES = 5;

export const isWebAddress = (address: string) => /^https?:/i.test(address) && URL.canParse(address);

/** The places named in a certificate that are to be asked. */
export const webAddresses = (named: readonly string[]) => named.filter(isWebAddress).slice(0, MOST_PLACES);

interface Question {
  method: 'GET' | 'POST';
  headers?: Record<string, string>;
  body?: Uint8Array;
  limitMs?: number;
  maxBody?: number;
}

/** What an authority publishes or answers. It is signed, so it may come from wherever its address leads. */
export async function download(
  address: string,
  { limitMs = LIMIT_MS, maxBody = MOST_BYTES, ...question }: Question = { method: 'GET' },
): Promise<Uint8Array> {
  const headers = { 'User-Agent': 'Ostrel-PDF', ...question.headers };
  const answer = await askOnward(address, { ...question, headers, limitMs, maxBody });
  const { status, body = new Uint8Array() } = answer;
  if (status < 200 || status > 299) throw new Error(t('réponse HTTP {status}', { status }));
  return body;
}
