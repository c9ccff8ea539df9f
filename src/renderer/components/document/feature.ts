/*
 * Ties the open document to its tab and window, and gives the commands for closing, undo and the
 * neighbouring files. On start it begins the initial opening, then sets up watches that pass state
 * on: the facts of the tab go to the platform, the folder of the file to the saving code, and a
 * change of tool or edition ends or drops what is being typed. What start returns comes from
 * `allOff`, which gets the stop functions of them all.
 */
import { allOff } from '../../../shared/signal';
import { setDocumentFolder } from '../../platform/saveFolder';
import { documentState, hasDoc } from '../../state/document/document';
import { changedProtection } from '../../state/document/protection';
import { busy, setNotice } from '../../state/frame/status';
import { toolSettings } from '../../state/tools';
import { dropTyping, finishTyping } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { derive, watch } from '../../window/slices';
import { siblingFile } from '../actions/openInPlace';
import { awaitedLocation, openInitial } from '../files/opening/openDocuments';
import { rememberViews, saveInitialView } from '../files/opening/openingView';
import { askedAgain } from './askedAgain';
import { closeDocument } from './closeDocument';
import { closingLoses, keepChanges } from './keepChanges';

/** What the tab strip and the questions before closing say of this tab. */
const tabFacts = derive(
  ({ get }) => [get(closingLoses), get(documentState).file, get(hasDoc), get(awaitedLocation)],
  (dirty, file, hasDocument, awaited) =>
    [dirty, file?.name ?? '', hasDocument, file ? file.location : awaited] as const,
);

function whenBack(app: AppWindow) {
  // The module is loaded at the first return to the window. Later imports give the same instance,
  // so its record of the versions already told lasts.
  const tell = async () => (await import('./tellNewer')).tellNewer(app);
  addEventListener('focus', tell);
  return () => removeEventListener('focus', tell);
}

/** Whoever means other changes learns that the protection goes, or comes back, with them. */
function withProtection(app: AppWindow, step: () => void) {
  // Certificates go before a password protection when both are there.
  const protection = () => {
    const { security, certificates } = app.get(documentState).extras;
    return certificates ?? security;
  };
  // Read before the step, since undo and redo replace the state. The two are compared by identity,
  // so a step that leaves the same object in place tells nothing.
  const before = protection();
  step();
  if (protection() !== before) setNotice(app, changedProtection(app));
}

export const documentFeature: Feature = {
  commands: {
    close: closeDocument,
    prevFile: app => siblingFile(app, -1),
    nextFile: app => siblingFile(app, 1),
    saveInitialView,
    undo: app => withProtection(app, () => app.doc.undo()),
    redo: app => withProtection(app, () => app.doc.redo()),
  },
  start(app) {
    // Not awaited: the watches below are in place while the files are still being read.
    void openInitial(app);
    return allOff(
      watch(
        app,
        tabFacts,
        facts => facts,
        facts => app.platform.setDirty(...facts),
      ),
      watch(app, documentState, ({ file }) => file?.location ?? file?.madeOf, setDocumentFolder),
      app.platform.tabs.onKeepChanges(how => keepChanges(app, how)),
      app.platform.onAskedAgain(view => void askedAgain(app, view)),
      rememberViews(app),
      whenBack(app),
      watch(
        app,
        toolSettings,
        ({ tool }) => tool,
        () => finishTyping(app),
      ),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => dropTyping(app),
      ),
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
