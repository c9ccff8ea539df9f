import type { pageClipboardMembers } from '../../bridge/pageClipboard';
import { freeArrays } from '../largeArrays';
import type { PageHandlers } from '../shell/serve';
import { Handover } from './handover';

interface Drag {
  pages: Handover<Uint8Array>;
  removedTexts: string[];
  outcome: Handover<'move' | 'copy'>;
}

const DRAG_LIFE_MS = 120_000;

/** Hands the pages of a drag to the document where it ends, and tells the document that they came from. */
export function createPageClipboard(): PageHandlers<typeof pageClipboardMembers> {
  const drags = new Map<string, Drag>();

  /** Begins with the first request that names the token, whatever it asks. */
  function dragOf(token: string): Drag {
    const known = drags.get(token);
    if (known) return known;
    const drag: Drag = { pages: new Handover(), removedTexts: [], outcome: new Handover() };
    drags.set(token, drag);
    setTimeout(() => {
      drags.delete(token);
      if (drag.pages.thing) freeArrays([drag.pages.thing]);
    }, DRAG_LIFE_MS).unref();
    return drag;
  }

  return {
    pageClipPut(_caller, token, bytes, removedTexts) {
      if (token === null || !(bytes instanceof Uint8Array)) return;
      const drag = dragOf(token);
      drag.removedTexts = removedTexts;
      drag.pages.give(bytes);
    },
    pageClipGet: ({ signal }, token) => (token === null ? null : dragOf(token).pages.take(20_000, signal)),
    pageClipRedacted: (_caller, token) => (token === null ? [] : dragOf(token).removedTexts),
    pageClipDone(_caller, token, moved) {
      if (token !== null) dragOf(token).outcome.give(moved ? 'move' : 'copy');
    },
    pageClipOutcome: ({ signal }, token) => (token === null ? null : dragOf(token).outcome.take(60_000, signal)),
  };
}
