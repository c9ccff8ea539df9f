// Text that has come from the page before is text of its page in every file, and an object of it until then.
import { isOfText } from '../../../core/advancedEditor/layout/continuation';
import type { BuildResult } from '../../../core/build/build';
import { clearRedactions } from '../../../core/redaction/zones';
import type { AppWindow } from '../../window/appWindow';
import { objectsUi } from '../addedObjects';
import { baseName, documentState } from '../document/document';
import { reopenBuilt } from '../document/reopenBuilt';
import { setHint, status, untilFree } from '../frame/status';
import { textEditing } from '../typing/textEditing';

const isTyping = (app: AppWindow) => {
  const { typed, awaited, pendingOpen } = app.get(textEditing);
  return !!(typed || awaited || pendingOpen || app.get(objectsUi).typed);
};

/** What a save would tell the user of, it has to find when it comes: `isSaved` says that the last one has. */
const isWhole = (built: BuildResult, isSaved: boolean) =>
  !built.failedFields.length &&
  !built.failedTextEdits &&
  !built.lostBinaries &&
  !built.missingLetters.size &&
  !built.untaggedPages &&
  !built.correctedScansKept &&
  (isSaved || (!built.wasArchive && !built.hasOldInvoiceData));

/**
 * For whoever is about to change texts: the document goes on from a file of its own in which such text is found as
 * paragraphs. Undo leads back all the same. Signed documents stay with the file that was signed, and those of a shared review
 * with the one that the others have: what they do to a page meanwhile is joined to what this file prints.
 * A long document takes some seconds: false where the user has not waited for it.
 */
export async function settleCome(app: AppWindow, label: string): Promise<boolean> {
  const holds = () => app.get(documentState).pages.some(({ objects }) => objects.some(isOfText));
  if (!holds() || !(await untilFree(app)) || !holds() || isTyping(app)) return true;
  const { sources, following, extras } = app.get(documentState);
  if (
    following ||
    extras.review ||
    sources.some(({ signatureCount, attachmentsLocked }) => signatureCount || attachmentsLocked)
  )
    return true;
  const { message, hint } = app.get(status);
  let isCancelled = false;
  await app.run(
    label,
    async ({ signal, track }) => {
      signal.addEventListener('abort', () => {
        isCancelled = true;
      });
      const { snapshot, dirty } = app.get(documentState);
      const choices = { title: app.get(baseName), isWhole: true, keepLayerState: false, signal };
      const built = await app.doc.build(clearRedactions(snapshot.pages), { ...choices, onProgress: track(label) });
      if (isWhole(built, !dirty))
        await reopenBuilt(app, snapshot, built.bytes, {
          ...{ unsaved: true, marked: snapshot.pages },
          // Whoever has begun to type goes on with what he sees.
          mayGoOn: () => !isTyping(app),
        });
    },
    { isQuick: true },
  );
  // What to do with the tool in hand.
  if (message && message === hint && !app.get(status).message) setHint(app, hint);
  return !isCancelled;
}
