import { onTestFinished } from 'vitest';
import type { Desktop } from '../src/bridge/contract';
import { pagesFromSource } from '../src/core/document/pageRef';
import * as records from '../src/core/forms/fields/joinRecords';
import { pageSize } from '../src/core/geometry/pageSize';
import { ALL_RIGHTS, type DocumentRights } from '../src/core/pdf/encryption/permissions';
import type { DocumentSource } from '../src/renderer/pdf/opening/source';
import { documentState } from '../src/renderer/state/document/document';
import { forms } from '../src/renderer/state/forms/forms';
import { statusLine } from '../src/renderer/state/frame/status';
import type { AppWindow } from '../src/renderer/window/appWindow';
import { createAppWindow } from '../src/renderer/window/createAppWindow';
import { type Feature, startFeatures } from '../src/renderer/window/feature';
import { playPlatform } from './playPlatform';

/** A real window with these features started, without React and over a core in memory. It leaves nothing stored. */
export function playWindow(features: readonly Feature[] = [], members: Partial<Desktop> = {}) {
  const played = playPlatform({
    ocrLanguagesList: async () => [],
    setTheme() {},
    setDirty() {},
    setUncleaned() {},
    setInBatch() {},
    initialDocuments: async () => [],
    onOpenPaths: () => () => {},
    onAskedAgain: () => () => {},
    onKeepChanges: () => () => {},
    screenReaderActive: async () => false,
    onScreenReaderChange: () => () => {},
    takeStartupCommand: async () => null,
    onRunCommand: () => () => {},
    userName: async () => '',
    tabReady() {},
    openedNothing() {},
    notOpened() {},
    openDocuments: async () => [],
    tabsList: () => new Promise(() => {}),
    onTabsChanged: () => () => {},
    onFollowRequest: () => () => {},
    onFollowEnd: () => () => {},
    isPrimaryTab: async () => false,
    recentsGet: async () => ({ list: [], stored: true }),
    recentsChange: async () => [],
    onRecentsChange: () => () => {},
    startupReady() {},
    copiesOffered() {},
    windowShown: async () => {},
    ...members,
  });
  const app = createAppWindow(played.platform, features);
  app.set(forms, { records });
  onTestFinished(startFeatures(app, features));
  onTestFinished(() => localStorage.clear());
  return { ...played, app, said: () => app.get(statusLine) };
}

/** Makes the window believe in a saved document of this many pages, and returns them. No file is behind it. */
export function showPages(app: AppWindow, count: number) {
  const pages = pagesFromSource('s1', count);
  const name = 'rapport.pdf';
  const sizes = pages.map(() => pageSize([0, 0, 600, 800]));
  const source = { id: 's1', name, bytes: new Uint8Array(), sizes } as unknown as DocumentSource;
  app.set(documentState, { pages, file: { name, location: `/${name}` }, sources: [source] });
  return pages;
}

/** Makes the document come from one file for each of these restrictions. */
export function restrict(app: AppWindow, ...denials: Partial<DocumentRights>[]) {
  const [first] = app.get(documentState).sources;
  const sources = denials.map(denied => ({ ...first, rights: { ...ALL_RIGHTS, ...denied } }) as DocumentSource);
  app.set(documentState, { sources });
}
