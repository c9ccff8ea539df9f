import { looksScanned } from '../../../pdf/ocr/looksScanned';
import { documentState } from '../../../state/document/document';
import { authorRights } from '../../../state/document/protection';
import { busy } from '../../../state/frame/status';
import { ocrDialog } from '../../../state/ocr/ocr';
import { answeredFile, isAnswered, keepAnswered, loadScanPrompt, scanPrompt } from '../../../state/ocr/scanPrompt';
import { writtenRevision } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { watch } from '../../../window/slices';
import { lastOpening, untilDrawn } from '../../files/opening/openDocuments';

/** What the others run. */
export const SCAN_COMMANDS = { ocr: 'runOcr', form: 'detectFields' } as const;

/** Asks whoever has opened a scanned document what to do with it, once for each file. */
export function askAboutScans(app: AppWindow) {
  const stopAsking = watch(
    app,
    lastOpening,
    opening => opening,
    opening => {
      if (!opening.isKnown && loadScanPrompt()) void askAboutScan(app).catch(() => {}); // an unreadable page says so itself
    },
  );
  const stopKeeping = watch(
    app,
    answeredFile,
    location => location,
    location => location && keepAnswered(location),
  );
  // Several scans may have been opened at once, and the user wants no question after the first.
  const followOtherTabs = () => loadScanPrompt() || app.set(scanPrompt, { open: false });
  addEventListener('storage', followOtherTabs);
  return () => {
    stopAsking();
    stopKeeping();
    removeEventListener('storage', followOtherTabs);
  };
}

async function askAboutScan(app: AppWindow) {
  const { edition, sources, file } = app.get(documentState);
  const [first] = sources;
  if (!first) return;
  if (isAnswered(file?.location)) return app.set(scanPrompt, { answered: edition });
  // What is read could not be saved where its author forbids changes.
  if (first.readOnly || app.get(authorRights).modificationDenied) return;
  const opened = app.get(writtenRevision);
  // The engine that draws a page reads its text, too.
  await untilDrawn(app);
  const isScan = await looksScanned(first);
  // The user has gone on meanwhile, perhaps with the recognition itself: he is asked when he opens the file again.
  if (app.get(ocrDialog).run || app.get(busy) || app.get(writtenRevision) !== opened) return;
  if (isScan && app.get(documentState).edition === edition) app.set(scanPrompt, { open: true });
}
