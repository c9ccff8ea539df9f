import { prepareOpening } from '../../pdf/opening/openSource';
import { documentState } from '../../state/document/document';
import { docBars } from '../../state/frame/frame';
import { setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { clearWindow } from '../files/opening/openDocuments';

/** The tab goes along if it has neighbours. */
export async function closeDocument(app: AppWindow) {
  if (app.get(documentState).following) return app.platform.follow.close();
  if (!(await app.platform.tabs.closeDocument())) return;
  app.doc.close();
  clearWindow(app);
  app.set(docBars, { hidden: null });
  setStatus(app, '');
  prepareOpening();
}
