import { allOff } from '../../../shared/signal';
import { setDocumentFolder } from '../../platform/saveFolder';
import { documentState, hasDoc } from '../../state/document';
import { signingUi } from '../../state/signing';
import { busy } from '../../state/status';
import { typedTexts } from '../../state/typedTexts';
import { hasUnsaved } from '../../state/typing';
import type { Feature } from '../../window/feature';
import { derive, watch } from '../../window/slices';
import { askedAgain } from './askedAgain';
import { CloseQuestion, closeDocument } from './closeDocument';
import { awaitedLocation, openInitial } from './openDocuments';
import { siblingFile } from './openInPlace';
import { rememberViews, saveInitialView } from './openingView';

/** What the tab strip and the questions before closing say of this tab. */
const tabFacts = derive(
  ({ get }) => [
    // What is being typed would be lost with the tab, too, and a signature that is being made.
    get(hasUnsaved) || get(typedTexts).changes.size > 0 || get(signingUi).signing,
    get(documentState).file,
    get(hasDoc),
    get(awaitedLocation),
  ],
  (dirty, file, hasDocument, awaited) =>
    [dirty, file?.name ?? '', hasDocument, file ? file.location : awaited] as const,
);

export const documentFeature: Feature = {
  commands: {
    close: app => closeDocument(app),
    prevFile: app => siblingFile(app, -1),
    nextFile: app => siblingFile(app, 1),
    saveInitialView,
    undo: app => app.doc.undo(),
    redo: app => app.doc.redo(),
  },

  dialogs: { closeQuestion: CloseQuestion },
  start(app) {
    void openInitial(app);
    return allOff(
      watch(
        app,
        tabFacts,
        facts => facts,
        facts => app.platform.setDirty(...facts),
      ),
      watch(app, documentState, ({ file }) => file?.location, setDocumentFolder),
      app.platform.onAskedAgain(view => void askedAgain(app, view)),
      rememberViews(app),
      // An action that has failed or was left may have opened files for nothing.
      watch(
        app,
        busy,
        isBusy => isBusy,
        isBusy => isBusy || app.doc.releaseUnused(),
      ),
    );
  },
};
