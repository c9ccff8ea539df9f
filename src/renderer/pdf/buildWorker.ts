// The worker of one build.
import { buildParts } from '../../core/build/buildParts';
import { fill, setCoreTranslator } from '../../core/i18n';
import { PasswordError } from '../../core/protection/passwordError';
import { pictures, plugFonts, takeReply } from './askPage';
import type { FromBuilder, ToBuilder } from './buildMessages';
import { takePiece } from './filePieces';

const files = new Map<string, Uint8Array>();

plugFonts();

/** The page may be slower than this worker: its memory must not fill up with parts. */
const MOST_WAITING = 4;
/**
 * With 4 places, the fifth finished part waits here in the worker until the page answers `taken`
 * for an earlier one.
 */
const room = createRoom(MOST_WAITING);

const answer = (message: FromBuilder, transfer: Transferable[] = []) => postMessage(message, { transfer });

addEventListener('message', async ({ data }: MessageEvent<ToBuilder>) => {
  try {
    if (data.type === 'piece') return takePiece(files, data);
    if (data.type === 'reply') return takeReply(data);
    if (data.type === 'taken') return room.give();
    // Core texts are looked up by the text itself; one that the dictionary lacks stays as it is
    // and still has its values filled in.
    setCoreTranslator(
      (text, values) => fill(data.dictionary.get(text) ?? text, values),
      () => data.locale,
    );
    const onStep = (text: string) => answer({ type: 'step', text });
    for await (const result of buildParts(files, data.parts, { ...data.options, onStep, pictures })) {
      await room.take();
      // The buffer is moved, not copied, so the worker can't read these bytes after this call.
      answer({ type: 'built', result }, [result.bytes.buffer as ArrayBuffer]);
    }
    answer({ type: 'done' });
  } catch (error) {
    const lockedSourceId = error instanceof PasswordError ? error.sourceId : undefined;
    answer({ type: 'failed', error: error instanceof Error ? error : new Error(String(error)), lockedSourceId });
  }
});

function createRoom(places: number) {
  let free = places;
  let whenFree = () => {};
  return {
    give() {
      free++;
      whenFree();
    },
    async take() {
      // The place count is checked again after waking. One stored resolver is enough, as the build
      // loop is the only taker; a `give` while nobody waits just raises `free`.
      while (free === 0) await new Promise<void>(resolve => (whenFree = resolve));
      free--;
    },
  };
}
