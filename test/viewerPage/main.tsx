// The real window without a core, whose state a test can reach: `window.probe`. Its address may ask for `frame`, with
// the ribbon and the rail; and for `everything`, as if all features were there.
import '../../src/renderer/look/look.css';
import './pagesAlone.css';
import { createRoot } from 'react-dom/client';
import { App } from '../../src/renderer/App';
import { followTarget } from '../../src/renderer/components/actions/followTarget';
import { openFiles } from '../../src/renderer/components/files/opening/openDocuments';
import type { pageObjectImage } from '../../src/renderer/components/pageObjects/images/imageActions';
import { printingFeature } from '../../src/renderer/components/printing/feature';
import { savingFeature } from '../../src/renderer/components/saving/feature';
import { FEATURES } from '../../src/renderer/features';
import { prepareOpening, prepareReading } from '../../src/renderer/pdf/opening/openSource';
import { createDesktopPlatform } from '../../src/renderer/platform/platform';
import { DEFAULT_ACCESSIBILITY, saveAccessibility } from '../../src/renderer/state/accessibility';
import { laidOutPages } from '../../src/renderer/state/advancedEditor/editorUi';
import { annotationUi } from '../../src/renderer/state/comments/annotationUi';
import { commentsUi } from '../../src/renderer/state/comments/comments';
import { documentState } from '../../src/renderer/state/document/document';
import { pruneThumbnails, recentThumbnail } from '../../src/renderer/state/files/recentThumbnails';
import { tabsState } from '../../src/renderer/state/frame/tabs';
import { selection } from '../../src/renderer/state/selection';
import { chooseTool, toolSettings } from '../../src/renderer/state/tools';
import { bumpLayers } from '../../src/renderer/state/viewer/layerVersion';
import { DEFAULT_RENDER_PREFS, setRenderPrefs } from '../../src/renderer/state/viewer/renderPrefs';
import { placedGuides } from '../../src/renderer/state/viewer/viewAids';
import { viewer, viewPosition, viewScale, zoomTo } from '../../src/renderer/state/viewer/viewer';
import { pickZone, type ZoneChoice } from '../../src/renderer/state/viewer/zonePick';
import type { AppWindow } from '../../src/renderer/window/appWindow';
import type { Feature } from '../../src/renderer/window/feature';
import { playIdleCore } from '../idleCore';
import { asked, asking, everythingElse } from './everythingElse';

const query = new URLSearchParams(location.search);
if (!query.has('frame')) document.body.className = 'pages-alone';
if (query.has('everything')) {
  // There is no disk here, and no printer.
  savingFeature.commands = {};
  printingFeature.commands = {};
  (FEATURES as Feature[]).push(everythingElse(FEATURES));
}

/** What selected text is handed to, in place of the features that are to come. */
function offerTextActions() {
  const calls: unknown[][] = [];
  const noting = (name: string) => (_page: unknown, what: unknown) => void calls.push([name, what]);
  const offer = (ui: { compute(...inputs: unknown[]): object }, members: object) => {
    const { compute } = ui;
    ui.compute = (...inputs) => ({ ...compute(...inputs), ...members });
  };
  offer(annotationUi, { author: 'Durand', add: noting('add'), requestEdit: noting('requestEdit') });
  return calls;
}

type AfterApp<Asking> = Asking extends (app: AppWindow, ...asked: infer Asked) => unknown ? Asked : never;

const probeOf = (app: AppWindow) => ({
  app,
  slices: {
    commentsUi,
    documentState,
    laidOutPages,
    placedGuides,
    selection,
    viewPosition,
    viewScale,
    tabsState,
    toolSettings,
  },
  asked,
  /** As the program opens a file, in place of the document. */
  open: (bytes: Uint8Array) => openFiles(app, [{ name: 'a.pdf', bytes }], true),
  viewer: () => viewer(app),
  zoomTo: (scale: number) => zoomTo(app, scale),
  chooseTool: (tool: Parameters<typeof chooseTool>[1]) => chooseTool(app, tool),
  pickZone: (choice: ZoneChoice) => pickZone(app, choice),
  setAccessibility: (change: object) => saveAccessibility({ ...DEFAULT_ACCESSIBILITY, ...change }),
  setRenderPrefs: (change: object) => setRenderPrefs({ ...DEFAULT_RENDER_PREFS, ...change }),
  textCalls: query.has('offers') ? offerTextActions() : [],
  bumpLayers,
  followTarget,
  pruneThumbnails,
  recentThumbnail,
  screenFonts: async () => (await import('../../src/renderer/pdf/reading/screenFonts')).screenFonts,
  fieldEditing: () => import('../../src/renderer/state/forms/fieldEditing'),
  formSettings: () => import('../../src/renderer/state/forms/formSettings'),
  images: () => import('../../src/renderer/pdf/creation/images'),
  stampFiles: () => import('../../src/renderer/pdf/pictures/stampFiles'),
  pageObjectImage: async (...asked: AfterApp<typeof pageObjectImage>) =>
    (await import('../../src/renderer/components/pageObjects/images/imageActions')).pageObjectImage(app, ...asked),
  filePictures: async () => ({
    ...(await import('../../src/renderer/pdf/pictures/renderPdfPage')),
    ...(await import('../../src/renderer/pdf/pictures/shrinkPicture')),
  }),
  recognition: async () => ({
    ...(await import('../../src/renderer/pdf/ocr/recognize')),
    ...(await import('../../src/renderer/pdf/ocr/scannedPage/readScannedPage')),
  }),
  batch: async () => ({
    ...(await import('../../src/renderer/pdf/batch/readFilePages')),
    ...(await import('../../src/renderer/pdf/batch/convertToFiles')),
    ...(await import('../../src/renderer/pdf/batch/remakePages')),
    ...(await import('../../src/renderer/pdf/batch/processPdf')),
    ...(await import('../../src/renderer/pdf/building/buildDocument')),
  }),
  formDetection: () => import('../../src/renderer/pdf/formDetection/withDetectedFields'),
  exporting: async () => ({
    ...(await import('../../src/renderer/pdf/exporting/forcedOcrPdf')),
    ...(await import('../../src/renderer/pdf/exporting/exportWordForm')),
    ...(await import('../../src/renderer/pdf/exporting/exportWord')),
    ...(await import('../../src/renderer/pdf/exporting/exportExcel')),
    ...(await import('../../src/renderer/pdf/exporting/renderPageImages')),
    ...(await import('../../src/renderer/pdf/exporting/images/joinBands')),
    ...(await import('../../src/renderer/pdf/printing/startDrawer')),
    ...(await import('../../src/renderer/pdf/exporting/drawUnreadPages')),
  }),
  bareEngine: async () => (await import('./bareEngine')).startBareEngine(),
});

declare global {
  interface Window {
    probe: ReturnType<typeof probeOf>;
  }
}

(FEATURES as Feature[]).push({
  start(app) {
    window.probe = probeOf(app);
    return () => {};
  },
});
playIdleCore({
  pageClipPut: async () => {},
  pageClipOutcome: async () => null,
  ...Object.fromEntries(
    ['activateTab', 'closeTab', 'cycleTab', 'attachTab', 'detachTab', 'moveTabToWindow'].map(member => [
      member,
      asking(member),
    ]),
  ),
});
prepareOpening();
prepareReading();
createRoot(document.getElementById('root') as HTMLElement).render(<App platform={createDesktopPlatform()} />);
