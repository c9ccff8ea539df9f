import type { FormAnswer, formMembers } from '../../bridge/forms';
import type { PageHandlers } from '../shell/serve';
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

/** It may go over to an encrypted line, and never back. */
const isSameServer = (from: URL, to: URL) =>
  to.origin === from.origin || (to.hostname === from.hostname && from.protocol === 'http:' && to.protocol === 'https:');

export const formHandlers: PageHandlers<typeof formMembers> = {
  sendForm(_caller, address, contentType, body) {
    if (!/^https?:/i.test(address) || !(body instanceof Uint8Array)) throw new Error('no form to send');
    return sendForm(address, contentType, body);
  },
};
