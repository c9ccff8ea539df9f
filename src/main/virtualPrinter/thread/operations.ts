import { openPdf } from '../../../core/pdf/openPdf';
import { applyPrintProfile } from '../../../core/printProfiles/applying/applyPrintProfile';
import { type FontSource, type LetterSource, setFontSource } from '../../../core/systemFonts/systemFonts';

/** What the thread of prints asks of the core. */
export interface PrintThreadNeeds {
  readFont: FontSource;
  readFontsFor: LetterSource;
}

/** Work on received prints that would hold up every window. */
export function createOperations(core: PrintThreadNeeds) {
  setFontSource(core.readFont, core.readFontsFor);
  return {
    applyPrintProfile,
    /** 0 when it can't be read. */
    countPages: (pdf: Uint8Array) =>
      openPdf(pdf).then(
        doc => doc.getPageCount(),
        () => 0,
      ),
  };
}

export type PrintOperations = ReturnType<typeof createOperations>;
