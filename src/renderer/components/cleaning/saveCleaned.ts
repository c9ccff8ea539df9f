import type { BuildResult } from '../../../core/build/build';
import type { SanitizeOptions } from '../../../core/cleaning/sanitizing';
import { fileName } from '../../../shared/fileName';
import { t } from '../../i18n';
import { pagesWithoutFiles } from '../../state/attachments/attachments';
import { baseName, documentState } from '../../state/document/document';
import { loadDocOptions } from '../../state/files/docOptions';
import { redactionNote } from '../../state/redaction/redaction';
import { followTraces } from '../../state/redaction/redactionTraces';
import type { AppWindow } from '../../window/appWindow';
import { saveCopy } from '../files/saving/saveCopy';
import { mailOutcome, openMessage } from '../files/sending/openMessage';
import { whatIsLeft, whatWasCleaned } from './whatWasCleaned';

/** Writes a copy of the document without all this. The document and its file stay as they are. */
export async function saveCleaned(app: AppWindow, sanitize: SanitizeOptions) {
  const { snapshot } = app.get(documentState);
  let saved: (BuildResult & { name: string }) | undefined;
  await app.run(t('nettoyage'), app =>
    saveCopy(app, {
      of: 'document',
      name: t('{baseName} (nettoyé).pdf', { baseName: app.get(baseName) }),
      make: async app =>
        app.doc.build(sanitize.attachments ? await pagesWithoutFiles(app) : undefined, {
          isWhole: true,
          sanitize,
          title: app.get(baseName),
          // What is hidden on the screen is to go with its layer.
          keepLayerState: sanitize.hiddenLayers || loadDocOptions().saveLayerState,
          signal: app.signal,
          onProgress: app.track(t('Copie nettoyée')),
        }),
      says(built, location) {
        saved = { ...built, name: fileName(location) };
        return whatWasCleaned(built, location);
      },
    }),
  );
  if (!saved) return;
  app.set(redactionNote, { redactedUncleaned: false });
  // The list of redacted words goes on with those that are in the copy.
  void followTraces(app, saved, snapshot);
  return saved;
}

/** The copy, not the document, is what the user sends then. */
export async function sendCleaned(app: AppWindow, sanitize: SanitizeOptions) {
  const saved = await saveCleaned(app, sanitize);
  if (!saved) return;
  const { name, bytes } = saved;
  await openMessage(app, { send: mail => mail.send(name, bytes, {}), says: mailOutcome, lacks: whatIsLeft(saved) });
}
