import type { UpdateCheck } from '../../bridge/updates';
import { isRecord, parseJson, textOrNone } from '../../shared/json';
import { VERSION } from '../../shared/version';
import { t } from '../i18n';
import { PRODUCT } from '../journal/errorReports';
import { askServer } from '../net/askServer';
import { isNewer } from './versions';

const REQUEST_TIMEOUT_MS = 8000;
const LONGEST_ANSWER = 1 << 20;

export const unreachableText = () =>
  t('Serveur de mises à jour injoignable. Vérifiez la connexion Internet, puis réessayez.');

/** What the server says of the latest version. An older one is no update, whatever the server makes of it. */
export async function askForUpdate(server: string): Promise<UpdateCheck> {
  const query = new URLSearchParams({ product: PRODUCT, version: VERSION });
  const { status, body } = await askServer(`${server}/api/v1/updates?${query}`, {
    method: 'GET',
    headers: { 'X-Product': PRODUCT, 'X-App-Version': VERSION },
    limitMs: REQUEST_TIMEOUT_MS,
    maxBody: LONGEST_ANSWER,
  }).catch(cause => {
    throw new Error(unreachableText(), { cause });
  });
  if (status < 200 || status > 299) {
    throw new Error(t('Le serveur de mises à jour a répondu « {status} ».', { status }));
  }
  const answer = parseJson(new TextDecoder().decode(body));
  if (!isRecord(answer) || answer.ok !== true) {
    throw new Error(t('Réponse inattendue du serveur de mises à jour.'));
  }
  const latest = textOrNone(answer.latest) ?? null;
  return {
    current: VERSION,
    latest,
    upToDate: latest ? answer.upToDate === true || !isNewer(latest, VERSION) : null,
    url: textOrNone(answer.url) ?? null,
    notes: textOrNone(answer.notes) ?? '',
    date: textOrNone(answer.date) ?? null,
  };
}

/** The newer version that there is to install, and its installer. */
export const offerOf = ({ upToDate, latest, url }: UpdateCheck) =>
  upToDate === false && latest && url ? { version: latest, url } : undefined;
