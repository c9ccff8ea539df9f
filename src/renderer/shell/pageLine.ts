import { LINE_PATH, type Line, VIEW_KEY } from '../../bridge/line';
import { unpack } from '../../bridge/packing';
import { type Frame, Peer } from '../../bridge/peer';
import { LONGEST_FRAME } from '../../bridge/pieces';
import { Signal } from '../../shared/signal';
import { guarded } from '../guarded';

const RETRY_MS = 250;

interface Event {
  readonly told: Signal<unknown[]>;
  /** What came before the page's scripts listened; null from the first listener on. */
  early: unknown[][] | null;
}

/** Bytes that leave in one go: the page needs some milliseconds for each frame on a busy computer. */
const MOST_UNDER_WAY = 8 * LONGEST_FRAME;

/** The page's line to the core that served it. What is said while no socket is open waits for the next one. */
export function openPageLine(viewKey: string): Line {
  const query = new URLSearchParams({ [VIEW_KEY]: viewKey });
  const events = new Map<string, Event>();
  const waiting: Frame[] = [];
  let socket: WebSocket | null = null;

  const eventOf = (name: string) => {
    const event = events.get(name) ?? { told: new Signal<unknown[]>(), early: [] };
    events.set(name, event);
    return event;
  };
  const newPeer = () =>
    new Peer({
      send: frame => (socket ? socket.send(frame) : waiting.push(typeof frame === 'string' ? frame : frame.slice())),
      sendCopies: true,
      mostUnderWay: MOST_UNDER_WAY,
      receive(name, _signal, values) {
        const { early, told } = eventOf(name);
        if (early) early.push(values);
        else told.emit(...values);
      },
      report: reportError,
    });
  let peer = newPeer();

  const connect = () => {
    const opening = new WebSocket(`ws://${location.host}${LINE_PATH}?${query}`);
    opening.binaryType = 'arraybuffer';
    opening.onopen = () => {
      socket = opening;
      for (const frame of waiting.splice(0)) socket.send(frame);
    };
    opening.onmessage = ({ data }) => peer.take(typeof data === 'string' ? data : new Uint8Array(data));
    // The system may cut every socket when the computer goes to sleep, while the pages live on.
    opening.onclose = () => {
      if (socket) {
        socket = null;
        peer.close();
        peer = newPeer();
      }
      setTimeout(connect, RETRY_MS);
    };
  };
  connect();

  return {
    request: (name, values, signal) => peer.request(name, values, signal),
    message: (name, values) => peer.message(name, values),
    synchronous(name) {
      const request = new XMLHttpRequest();
      request.open('POST', `${LINE_PATH}/${name}?${query}`, false);
      request.send();
      if (request.status !== 200) throw new Error(request.responseText);
      return unpack({ text: request.responseText, bytes: [] });
    },
    on(name, listener) {
      const event = eventOf(name);
      const off = event.told.on(guarded(listener));
      const early = event.early ?? [];
      event.early = null;
      queueMicrotask(() => {
        for (const values of early) event.told.emit(...values);
      });
      return off;
    },
  };
}
