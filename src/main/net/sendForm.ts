import type { FormAnswer, formMembers } from '../../bridge/forms';
import type { PageHandlers } from '../shell/serve';
import { askServer, type ServerAnswer } from './askServer';

const MOST_STEPS = 5;

/** For a slow line: some 50 kB a second, after the minute that a busy server may take. */
const limitFor = (body: Uint8Array) => 60_000 + Math.round(body.length / 50);

/** Sends the data to this address, as the user wants it. The server may lead on to itself, but to no other one. */
async function sendForm(address: string, contentType: string, body: Uint8Array): Promise<FormAnswer> {
  let from = new URL(address);
  let isTaken = false;
  for (let step = 1; ; step++) {
    const answer = await askServer(from.href, {
      limitMs: limitFor(body),
      ...(isTaken ? { method: 'GET' } : { method: 'POST', headers: { 'Content-Type': contentType }, body }),
    });
    const { status, statusText } = answer;
    const to = nextPlace(answer, from);
    if (!to || step === MOST_STEPS) return { status, statusText };
    // Otherwise it has taken the data, and what it says to them stands on another page.
    const hasMoved: boolean = !isTaken && isMove(status, from, to);
    if (!isSameServer(from, to)) return { status, statusText, [hasMoved ? 'movedTo' : 'continuedAt']: to.href };
    isTaken = !hasMoved;
    from = to;
  }
}

function nextPlace({ status, location }: ServerAnswer, from: URL) {
  const leadsOn = [301, 302, 303, 307, 308].includes(status) && location && URL.canParse(location, from.href);
  return leadsOn ? new URL(location, from) : undefined;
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
