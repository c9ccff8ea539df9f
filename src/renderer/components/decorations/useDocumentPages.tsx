/*
 * Gives a preview dialog the pages of the open document, or undefined when it has none. The result
 * carries the page count, the page in view, the title and a function that draws a page by its
 * number.
 */
import { keptView } from '../../../core/geometry/crop';
import { displaySize } from '../../../core/geometry/pageSize';
import { sizeIn } from '../../pdf/opening/source';
import { DrawnAnew, templateTitle } from '../../state/decorations/decorations';
import { documentState, sourceLookup } from '../../state/document/document';
import { viewPosition } from '../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../window/hooks';
import { DocumentPagePreview } from '../kit/pages/DocumentPagePreview';
import type { PreviewPages } from './PagePreview';

/** The open document, for the preview of a dialog that draws something in place of its own header or watermarks. */
export function useDocumentPages(drawnAnew: 'headerFooter' | 'watermark'): PreviewPages | undefined {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);
  const sourceOf = useSlice(sourceLookup);
  const title = useSlice(templateTitle);
  if (pages.length === 0) return undefined;

  const render: PreviewPages['render'] = (number, room, overlay) => {
    // Numbers start at 1, the array at 0. A page whose source or size isn't found is drawn as
    // nothing.
    const page = pages[number - 1];
    const source = page && sourceOf(page.sourceId);
    const size = page && sizeIn(source, page);
    if (!source || !size) return null;
    const { width, height } = displaySize(size, page.rotation);
    // The page fits both ways: in a room of 230 × 326, a page of 842 × 595 could be 461 wide by
    // its height, so 230 is taken.
    return (
      <DrawnAnew value={drawnAnew}>
        <DocumentPagePreview
          page={page}
          source={source}
          width={Math.min(room.width, (room.height * width) / height)}
          overlay={(view, rotation) => overlay(keptView(view, page.crop), rotation)}
        />
      </DrawnAnew>
    );
  };
  return { count: pages.length, current: app.get(viewPosition).current + 1, title, render };
}
