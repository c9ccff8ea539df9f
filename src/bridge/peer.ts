import { t } from '../core/i18n';
import { reasonOf } from '../shared/reasonOf';
import { pack } from './packing';
import { Arrival, framesOf, LONGEST_FRAME, packetOf } from './pieces';

/** What a peer gives to its socket. */
export type Frame = string | Uint8Array<ArrayBuffer>;

/** Bytes under way in one direction. The receiver gives room back as they arrive. */
const MOST_UNDER_WAY = 64 * LONGEST_FRAME;
/** Bytes that a peer may have announced and not yet sent. */
const MOST_ANNOUNCED = 2 ** 32;

/**
 * The first line of a text frame. The data of a packet stands on the second line, its byte arrays follow in binary
 * frames; the data itself does too when it is long.
 */
type Head = Packet | { kind: 'stop'; number: number } | { kind: 'room'; bytes: number };
type Packet = Subject & { number: number; lengths: number[] };
type Subject =
  { kind: 'ask'; name: string } | { kind: 'tell'; name: string } | { kind: 'done' | 'fail'; asked: number };
interface Incoming {
  packet: Packet;
  data: Arrival;
}
interface Departure {
  frames: Iterator<Uint8Array<ArrayBuffer>, void>;
  /** The request that it answers. */
  asked: number | undefined;
}
interface Call {
  resolve(answer: unknown): void;
  reject(failure: unknown): void;
}

export interface PeerEnd {
  send(frame: Frame): void;
  /** `send` has copied a frame when it returns. So the next one can take its memory, and nothing is left to collect. */
  readonly sendCopies?: boolean;
  /** Bytes under way from here, where less than usual is wanted: they all leave at once. */
  readonly mostUnderWay?: number;
  /** Answers a request or takes a one-way message. The signal aborts when the other end gives up or goes. */
  receive(name: string, signal: AbortSignal, values: unknown[]): unknown;
  /** A one-way message has failed: nobody waits for an answer that could tell it. */
  report(failure: unknown): void;
  /** Memory for an array that will arrive; an ordinary array when absent. */
  reserve?(length: number): Uint8Array;
}

/**
 * One end of the line between a page and the core. Requests overtake one another; the handlers of one-way messages
 * start in the order sent. Byte arrays are read while they cross, so their sender leaves them unchanged meanwhile.
 */
export class Peer {
  readonly #end: PeerEnd;
  readonly #frameMemory: Uint8Array<ArrayBuffer> | undefined;
  readonly #life = new AbortController();
  #lastNumber = 0;
  readonly #mostRoom: number;
  #room: number;
  #arrivedBytes = 0;
  readonly #departures = new Map<number, Departure>();
  readonly #arrivals = new Map<number, Incoming>();
  /** Bytes announced by the other end that are still to come. */
  #awaited = 0;
  /** Messages not yet handed over, in the order sent. */
  readonly #messages = new Set<{ name: string; data: Arrival }>();
  readonly #calls = new Map<number, Call>();
  readonly #running = new Map<number, AbortController>();

  constructor(end: PeerEnd) {
    this.#end = end;
    this.#mostRoom = end.mostUnderWay ?? MOST_UNDER_WAY;
    this.#room = this.#mostRoom;
    if (end.sendCopies) this.#frameMemory = new Uint8Array(LONGEST_FRAME);
  }

  async request(name: string, values: readonly unknown[], signal?: AbortSignal): Promise<unknown> {
    let giveUp = () => {};
    const answer = new Promise((resolve, reject) => {
      if (this.#life.signal.aborted) throw cutLine();
      if (signal?.aborted) throw signal.reason;
      const number = this.#post({ kind: 'ask', name }, values);
      this.#calls.set(number, { resolve, reject });
      giveUp = () => {
        if (!this.#calls.delete(number)) return;
        this.#takeBack(number);
        reject(signal?.reason);
      };
    });
    signal?.addEventListener('abort', giveUp);
    try {
      return await answer;
    } finally {
      // A signal may live for weeks, and would keep what each request has sent.
      signal?.removeEventListener('abort', giveUp);
    }
  }

  message(name: string, values: readonly unknown[]) {
    this.#post({ kind: 'tell', name }, values);
  }

  /** Takes a frame of the other end. Throws when no peer can have sent it: the line is then best cut. */
  take(frame: string | Uint8Array) {
    if (typeof frame !== 'string') return this.#takeBytes(frame);
    const lineEnd = frame.indexOf('\n');
    const head: Head = JSON.parse(frame.slice(0, lineEnd));
    if (head.kind === 'room') {
      this.#room = Math.min(this.#mostRoom, this.#room + head.bytes);
      this.#depart();
    } else if (head.kind === 'stop') {
      this.#running.get(head.number)?.abort();
      for (const [number, { asked }] of this.#departures) if (asked === head.number) this.#takeBack(number);
      const data = this.#arrivals.get(head.number)?.data;
      this.#awaited -= data?.missing ?? 0;
      data?.spoil(new Error(t('L’envoi des données a été interrompu.')));
      this.#handOver(head.number);
    } else {
      this.#takePacket(head, frame.slice(lineEnd + 1));
    }
  }

  /** The line is cut: nothing comes or goes any more. */
  close() {
    this.#life.abort();
    for (const running of this.#running.values()) running.abort();
    for (const call of this.#calls.values()) call.reject(cutLine());
    this.#calls.clear();
    this.#departures.clear();
    this.#arrivals.clear();
  }

  #post(subject: Subject, data: unknown): number {
    const number = ++this.#lastNumber;
    if (this.#life.signal.aborted) return number;
    const { text, bytes } = pack(data);
    const long = text.length > LONGEST_FRAME;
    const arrays = long ? [new TextEncoder().encode(text), ...bytes] : bytes;
    const lengths = arrays.map(array => array.length);
    this.#sendHead({ ...subject, number, lengths }, long ? '' : text);
    const frames = framesOf(number, lengths, arrays, this.#frameMemory);
    this.#departures.set(number, { frames, asked: 'asked' in subject ? subject.asked : undefined });
    this.#depart();
    return number;
  }

  #sendHead(head: Head, text = '') {
    this.#end.send(`${JSON.stringify(head)}\n${text}`);
  }

  /** Sends what there is room for, a frame of each packet in turn. */
  #depart() {
    while (this.#room >= LONGEST_FRAME) {
      const [next] = this.#departures;
      if (!next) return;
      const [number, departure] = next;
      this.#departures.delete(number);
      try {
        const { value: frame } = departure.frames.next();
        if (!frame) continue;
        this.#departures.set(number, departure);
        this.#room -= frame.length;
        this.#end.send(frame);
      } catch {
        this.#takeBack(number);
      }
    }
  }

  #takeBack(number: number) {
    this.#departures.delete(number);
    this.#sendHead({ kind: 'stop', number });
  }

  #takePacket(packet: Packet, text: string) {
    const data = new Arrival(text, packet.lengths, MOST_ANNOUNCED - this.#awaited, this.#end.reserve);
    this.#awaited += data.missing;
    this.#arrivals.set(packet.number, { packet, data });
    if (packet.kind === 'tell') this.#messages.add({ name: packet.name, data });
    this.#handOver(packet.number);
  }

  #takeBytes(frame: Uint8Array) {
    this.#arrivedBytes += frame.length;
    if (this.#arrivedBytes >= LONGEST_FRAME) {
      this.#sendHead({ kind: 'room', bytes: this.#arrivedBytes });
      this.#arrivedBytes = 0;
    }
    const number = packetOf(frame);
    this.#awaited -= this.#arrivals.get(number)?.data.add(frame) ?? 0;
    this.#handOver(number);
  }

  /** Nothing happens while bytes are missing, nor for a packet that was taken back. */
  #handOver(number: number) {
    const incoming = this.#arrivals.get(number);
    if (!incoming?.data.complete) return;
    this.#arrivals.delete(number);
    const { packet, data } = incoming;
    if (packet.kind === 'ask') void this.#answer(packet.name, number, data);
    else if (packet.kind === 'tell') this.#hear();
    else this.#settle(packet.asked, packet.kind, data);
  }

  async #answer(name: string, asked: number, data: Arrival) {
    const running = new AbortController();
    this.#running.set(asked, running);
    try {
      const answer = await this.#end.receive(name, running.signal, data.open() as unknown[]);
      if (!running.signal.aborted) this.#post({ kind: 'done', asked }, answer);
    } catch (failure) {
      if (!running.signal.aborted) this.#post({ kind: 'fail', asked }, reasonOf(failure));
    } finally {
      this.#running.delete(asked);
    }
  }

  #settle(asked: number, kind: 'done' | 'fail', data: Arrival) {
    const call = this.#calls.get(asked);
    this.#calls.delete(asked);
    try {
      const answer = data.open();
      if (kind === 'done') call?.resolve(answer);
      else call?.reject(new Error(String(answer)));
    } catch (failure) {
      call?.reject(failure);
    }
  }

  /** Hands over the messages that are there, up to the first whose bytes are missing. */
  #hear() {
    for (const message of this.#messages) {
      if (!message.data.complete) return;
      this.#messages.delete(message);
      void this.#receiveMessage(message.name, message.data);
    }
  }

  async #receiveMessage(name: string, data: Arrival) {
    try {
      await this.#end.receive(name, this.#life.signal, data.open() as unknown[]);
    } catch (failure) {
      this.#end.report(failure);
    }
  }
}

const cutLine = () => new Error(t('La liaison avec le programme est interrompue. Recommencez.'));
