// Imported first, as `engineInNode` is.
import './engineInNode';
import { onTestFinished, vi } from 'vitest';
import type { Desktop } from '../src/bridge/contract';
import type { PlatformFile } from '../src/bridge/documents';
import { documentFeature } from '../src/renderer/components/document/feature';
import { openFiles } from '../src/renderer/components/files/opening/openDocuments';
import { DialogHost } from '../src/renderer/components/frame/DialogHost';
import { pagesFeature } from '../src/renderer/components/pages/feature';
import { protectionFeature } from '../src/renderer/components/protection/feature';
import { savingFeature } from '../src/renderer/components/saving/feature';
import { selectionFeature } from '../src/renderer/components/selection/feature';
import { documentState } from '../src/renderer/state/document/document';
import { busy } from '../src/renderer/state/frame/status';
import { selection } from '../src/renderer/state/selection';
import type { Feature } from '../src/renderer/window/feature';
import { fileName } from '../src/shared/fileName';
import { draw } from './draw';
import { playWindow } from './playWindow';

/** A window that opens, arranges and saves real files on a disk in memory, with its dialogs but without a viewer. */
export function playDocuments(features: readonly Feature[] = [], members: Partial<Desktop> = {}) {
  /** The names of what was sent to other tabs. */
  const elsewhere: string[] = [];
  /** The sentences about files that could not be opened. */
  const notOpened: string[] = [];
  const played = playWindow(
    [documentFeature, savingFeature, protectionFeature, pagesFeature, selectionFeature, ...features],
    {
      openElsewhere: async documents => void elsewhere.push(...documents.flat().map(({ name }) => name)),
      openPathsElsewhere: async paths => void elsewhere.push(...paths.map(fileName)),
      notOpened: sentences => void notOpened.push(...sentences),
      ...members,
    },
  );
  const { app, files, platform } = played;
  const state = () => app.get(documentState);
  draw(app, <DialogHost />);
  onTestFinished(() => app.doc.close());

  return {
    ...played,
    state,
    elsewhere,
    notOpened,
    /** Puts a file on the disk, and opens it in place of the document. */
    async open(location: string, bytes: Uint8Array, more?: Partial<PlatformFile>) {
      files.set(location, bytes);
      await openFiles(app, [{ ...(await platform.readFile(location)), name: fileName(location), ...more }], true);
    },
    /** By their positions. */
    select: (...positions: number[]) =>
      app.set(selection, { pages: new Set(positions.map(at => state().pages[at]?.id ?? '')) }),
    reverse: () => app.doc.update(pages => pages.toReversed()),
    /** The window knows what it was made for: from now on files open in it. */
    ready: () => new Promise<void>(done => setTimeout(done)),
    idle: () => vi.waitFor(() => (app.get(busy) ? Promise.reject(new Error('busy')) : undefined)),
  };
}
