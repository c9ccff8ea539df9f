// What a worker asks of its page, which alone has the fonts of the workstation and the rendering engine.
import type { Rect } from '../../core/document/geometry';
import type { PageRef } from '../../core/document/pageRef';
import { type FontSource, type LetterSource, readFontFile, readLetterFiles } from '../../core/systemFonts/systemFonts';

/** Draws what a page shows itself, with the zones black. */
export type DrawPage = (page: PageRef, zones: readonly Rect[]) => Promise<ImageBitmap>;

export interface PageHelp {
  font: FontSource;
  letters: LetterSource;
  pagePicture: DrawPage;
}

export type Question = {
  [Name in keyof PageHelp]: { type: 'ask'; id: number; name: Name; values: Parameters<PageHelp[Name]> };
}[keyof PageHelp];

export type Reply = { type: 'reply'; id: number; value?: unknown; error?: Error };

const drawNoPage: DrawPage = () => Promise.reject(new Error('no page can be drawn here'));

/** Answers the questions of a worker. */
export function createHelp(reply: (reply: Reply, transfer?: Transferable[]) => void, pagePicture = drawNoPage) {
  const help: PageHelp = { font: readFontFile, letters: readLetterFiles, pagePicture };
  return async ({ id, name, values }: Question) => {
    try {
      const answer = help[name] as (...values: unknown[]) => Promise<unknown>;
      const value = await answer(...values);
      reply({ type: 'reply', id, value }, value instanceof ImageBitmap ? [value] : []);
    } catch (error) {
      reply({ type: 'reply', id, error: error instanceof Error ? error : new Error(String(error)) });
    }
  };
}
