import { type OrderChoices, startBuilder } from './buildInWorker';
import type { BuildOrder } from './buildMessages';

interface Builder extends ReturnType<typeof startBuilder> {
  /** The size of all files that it has had. */
  bytes: number;
  orders: number;
  ending?: ReturnType<typeof setTimeout>;
}

/** Only the end of a worker gives back all of its memory. */
const MOST_BYTES = 256 * 1024 * 1024;
const MOST_ORDERS = 400;
const PATIENCE_MS = 10_000;
/** Without a sign of life of a worker, which a damaged page can hold for ever: the other files of a batch wait for its end. */
const LONGEST_SILENCE_MS = 600_000;

const idle: Builder[] = [];

function end(builder: Builder) {
  builder.end();
  const at = idle.indexOf(builder);
  if (at >= 0) idle.splice(at, 1);
}

/** For many files, one after the other or several at a time: to start a worker takes longer than to build a small one. */
export async function orderFromKept<Result>(
  files: readonly (readonly [name: string, bytes: Uint8Array])[],
  order: BuildOrder,
  choices: OrderChoices,
): Promise<Result> {
  choices.signal?.throwIfAborted();
  const builder = idle.pop() ?? { ...startBuilder(LONGEST_SILENCE_MS), bytes: 0, orders: 0 };
  clearTimeout(builder.ending);
  builder.bytes += files.reduce((sum, [, bytes]) => sum + bytes.length, 0);
  builder.orders++;
  try {
    return await builder.make<Result>(files, order, choices);
  } finally {
    if (builder.isIdle() && builder.bytes < MOST_BYTES && builder.orders < MOST_ORDERS) {
      builder.ending = setTimeout(end, PATIENCE_MS, builder);
      idle.push(builder);
    } else builder.end();
  }
}
