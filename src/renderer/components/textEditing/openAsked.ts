import type { PageRef } from '../../../core/document/pageRef';
import type { Matrix } from '../../../core/geometry/geometry';
import { pageTextBlocks } from '../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../pdf/opening/source';
import { setStatus } from '../../state/frame/status';
import { toolSettings } from '../../state/tools';
import { textEditing, textEditUi } from '../../state/typing/textEditing';
import type { AppWindow } from '../../window/appWindow';
import { focusedElement } from '../kit/keys/focus';
import { focusViewer } from '../kit/keys/viewerKeys';
import { blockUnder } from './blockUnder';

interface EarlyPress {
  pageId: string;
  x: number;
  y: number;
  width: number;
}

interface PageThen {
  page: PageRef;
  source: DocumentSource;
  /** As large as the page was shown. */
  toLayer: Matrix;
}

/** Opens the paragraph that lies under an early press, if there is one, once the text of its page is known. */
export async function openAsked(app: AppWindow, asked: EarlyPress, { page, source, toLayer }: PageThen) {
  const blocks = await pageTextBlocks(source, page.pageIndex);
  setStatus(app, '');
  if (app.get(textEditing).pendingOpen !== asked) return;
  const { pageId, x, y, width } = asked;
  const placed = blocks.map(block => ({ block, box: block.bbox }));
  if (blockUnder([x, y], placed, toLayer)) app.get(textEditUi).openAt?.(pageId, x, y, width);
  // Nothing is there, or the author forbids it.
  if (app.get(toolSettings).tool === 'editText') return;
  app.set(textEditing, { pendingOpen: null });
  if (!focusedElement()) focusViewer();
}
