import { openPdf } from '../../../core/pdf/openPdf';
import { applyPrintProfile, type ProfileResources } from '../../../core/printProfiles/applying/applyPrintProfile';
import type { PrintProfile } from '../../../core/printProfiles/printProfile';
import { setFontSource } from '../../../core/systemFonts/systemFonts';
import type { ThreadFonts } from '../../systemFonts/threadFonts';

/** Work on received prints that would hold up every window. */
export function createOperations(core: ThreadFonts) {
  setFontSource(core.readFont, core.readFontsFor);
  return {
    async applyPrintProfile(pdf: Uint8Array, profile: PrintProfile, resources: Omit<ProfileResources, 'codec'>) {
      return applyPrintProfile(pdf, profile, { ...resources, codec: profile.dpi ? await loadCodec() : undefined });
    },
    /** 0 when it can't be read. */
    countPages: (pdf: Uint8Array) =>
      openPdf(pdf).then(
        doc => doc.getPageCount(),
        () => 0,
      ),
  };
}

/** Nothing where the program for pictures can't run. */
const loadCodec = () =>
  import('./canvasCodec').then(
    module => module.canvasCodec,
    () => undefined,
  );

export type PrintOperations = ReturnType<typeof createOperations>;
