import type { FormAnswer, formMembers } from '../../bridge/forms';
import { plainAddress } from '../../shared/plainAddress';
import { t } from '../i18n';
import type { PageHandlers } from '../shell/serve';
import type { Dialogs } from '../shell/shell';
import { askServer, nextPlace } from './askServer';

const MOST_MOVES = 5;

/** For a slow line: some 50 kB a second, after the minute that a busy server may take. */
const limitFor = (body: Uint8Array) => 60_000 + Math.round(body.length / 50);

/**
 * Posts the data to this address, as the user wants it, or to where its server has moved it. A page that it leads on to
 * is left to the user: without his cookies it may be one for signing in, which says nothing of the data.
 */
async function sendForm(address: string, contentType: string, body: Uint8Array): Promise<FormAnswer> {
  const headers = { 'Content-Type': contentType };
  let from = new URL(address);
  for (let moves = 0; ; moves++) {
    const answer = await askServer(from.href, { method: 'POST', headers, body, limitMs: limitFor(body) });
    const { status, statusText } = answer;
    const to = nextPlace(answer, from);
    if (!to) return { status, statusText };
    if (!isMove(status, from, to)) return { status, statusText, answerPage: to.href };
    if (!isSameServer(from, to) || moves === MOST_MOVES) return { status, statusText, movedTo: to.href };
    from = to;
  }
}

const pathOf = ({ pathname, search }: URL) => pathname + search;

/** Many send who comes on an open line to the same place with 302. A browser would go there without the data. */
const isMove = (status: number, from: URL, to: URL) =>
  [301, 307, 308].includes(status) || (status === 302 && to.origin !== from.origin && pathOf(to) === pathOf(from));

/** An address may go over to an encrypted line, and never back. */
const isSameServer = (from: URL, to: URL) =>
  to.origin === from.origin || (to.hostname === from.hostname && from.protocol === 'http:' && to.protocol === 'https:');

/** No page sends anything that its user has not agreed to, whatever a document has made of it. */
export const createFormHandlers = (dialogs: Pick<Dialogs, 'message'>): PageHandlers<typeof formMembers> => ({
  async sendForm({ view }, given, contentType, body) {
    if (!/^https?:/i.test(given) || !(body instanceof Uint8Array)) throw new Error('no form to send');
    const address = plainAddress(given);
    const pressed = await dialogs.message(view.window, {
      kind: 'question',
      title: t('Envoyer le formulaire'),
      message: t('Envoyer les données de ce formulaire à {host} ?', { host: new URL(address).host }),
      detail: address,
      buttons: [t('Envoyer'), t('Annuler')],
    });
    return pressed === 0 ? sendForm(address, contentType, body) : null;
  },
});
