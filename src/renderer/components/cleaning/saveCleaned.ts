import type { BuildResult } from '../../../core/build/build';
import type { SanitizeOptions } from '../../../core/cleaning/sanitizing';
import { adoptForeignRedactions } from '../../../core/redaction/zones';
import { fileName } from '../../../shared/fileName';
import { t } from '../../i18n';
import { pagesWithoutFiles } from '../../state/attachments/attachments';
import { type CleanedCopy, cleanedCopy } from '../../state/cleaning';
import { baseName, documentState } from '../../state/document/document';
import type { LeavingFile } from '../../state/redaction/lookForTraces';
import { redactionNote } from '../../state/redaction/redaction';
import { redactionTraces } from '../../state/redaction/redactionTraces';
import type { AppWindow } from '../../window/appWindow';
import { withHiddenLayers } from '../files/saving/hiddenLayers';
import { saveCopy } from '../files/saving/saveCopy';
import { agreesToTraces } from '../files/sending/agreesToTraces';
import { mailOutcome, openMessage } from '../files/sending/openMessage';
import { whatIsLeft, whatWasCleaned } from './whatWasCleaned';

/** Writes a copy of the document without all this. The document and its file stay as they are. */
export async function saveCleaned(app: AppWindow, sanitize: SanitizeOptions, { isSent = false } = {}) {
  const { edition, revision } = app.get(documentState);
  let saved: (BuildResult & { name: string; location: string }) | undefined;
  await app.run(t('nettoyage'), app =>
    saveCopy(app, {
      of: 'cleaned',
      isSent,
      name: t('{baseName} (nettoyé).pdf', { baseName: app.get(baseName) }),
      async make(app) {
        const pages = sanitize.attachments ? await pagesWithoutFiles(app) : app.get(documentState).pages;
        return app.doc.build(adoptForeignRedactions(pages), {
          isWhole: true,
          sanitize,
          title: app.get(baseName),
          signal: app.signal,
          onProgress: app.track(t('Copie nettoyée')),
        });
      },
      says(built, location) {
        saved = { ...built, name: fileName(location), location };
        // The list of redacted words goes on with those that are in the copy.
        app.set(redactionTraces, { traces: [] });
        return whatWasCleaned(built, location);
      },
    }),
  );
  if (!saved) return;
  const { name, location, removedTexts } = saved;
  app.set(redactionNote, { redactedUncleaned: false });
  app.set(cleanedCopy, { last: { name, location, edition, revision, removedTexts } });
  return saved;
}

/** The copy, not the document, is what the user sends then. */
export async function sendCleaned(app: AppWindow, sanitize: SanitizeOptions) {
  const saved = await saveCleaned(app, sanitize, { isSent: true });
  if (saved) await sendAgreed(app, async () => saved, withHiddenLayers(whatIsLeft(saved), saved.hiddenLayers));
}

/** A copy that was cleaned before, as it is on the disk now. */
export const sendCopy = (app: AppWindow, copy: CleanedCopy) =>
  sendAgreed(app, async () => ({ ...copy, bytes: await readCopy(app, copy), isWhole: true }));

/** Asks first about redacted words that the file still has. */
async function sendAgreed(app: AppWindow, read: () => Promise<LeavingFile>, lacks?: string) {
  let agreed: LeavingFile | undefined;
  await app.run(t('envoi'), async app => {
    const file = await read();
    if (await agreesToTraces(app, file)) agreed = file;
  });
  if (!agreed) return;
  const { name, bytes } = agreed;
  await openMessage(app, { send: mail => mail.send(name, bytes, {}), says: mailOutcome, lacks });
}

async function readCopy(app: AppWindow, { name, location }: CleanedCopy) {
  try {
    return (await app.platform.readFile(location)).bytes;
  } catch (cause) {
    app.set(cleanedCopy, { last: null });
    throw new Error(
      t('la copie nettoyée « {name} » ne peut plus être lue. Nettoyez de nouveau le document.', { name }),
      {
        cause,
      },
    );
  }
}
