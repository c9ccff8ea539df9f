// What a worker asks of its page, which alone has the fonts of the workstation and the rendering engine.
import type { Pictures } from '../../core/redaction/pictures';
import { type FontSource, type LetterSource, readFontFile, readLetterFiles } from '../../core/systemFonts/systemFonts';

export interface PageHelp {
  font: FontSource;
  letters: LetterSource;
  pagePicture: Pictures['page'];
}

export type Question = {
  [Name in keyof PageHelp]: { type: 'ask'; id: number; name: Name; values: Parameters<PageHelp[Name]> };
}[keyof PageHelp];

export type Reply = { type: 'reply'; id: number; value?: unknown; error?: Error };

/** Answers the questions of a worker. */
export function createHelp(reply: (reply: Reply) => void, pictures?: Pictures) {
  const help: PageHelp = {
    font: readFontFile,
    letters: readLetterFiles,
    pagePicture: pictures?.page ?? (() => Promise.reject(new Error('no pictures here'))),
  };
  return async ({ id, name, values }: Question) => {
    try {
      const answer = help[name] as (...values: unknown[]) => Promise<unknown>;
      reply({ type: 'reply', id, value: await answer(...values) });
    } catch (error) {
      reply({ type: 'reply', id, error: error instanceof Error ? error : new Error(String(error)) });
    }
  };
}
