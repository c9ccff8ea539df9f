import { keptView } from '../../../../core/pages/crop';
import { ShowsWatermarks, templateTitle } from '../../../state/decorations/decorations';
import { watermarkDialog } from '../../../state/decorations/watermarkDialog';
import { documentState } from '../../../state/document/document';
import { viewPosition } from '../../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { DocumentPagePreview } from '../../kit/DocumentPagePreview';
import { setWatermark } from './setWatermark';
import { WatermarkDialog } from './WatermarkDialog';
import type { WatermarkPages } from './WatermarkPagePreview';

/** The dialog, for the document. */
export default function WatermarkHost() {
  const app = useAppWindow();
  const { pages, sources, extras } = useSlice(documentState);
  const title = useSlice(templateTitle);

  const render: WatermarkPages['render'] = (number, width, overlay) => {
    const page = pages[number - 1];
    const source = sources.find(({ id }) => id === page?.sourceId);
    return (
      page &&
      source && (
        <ShowsWatermarks value={false}>
          <DocumentPagePreview
            {...{ page, source, width }}
            overlay={(view, rotation) => overlay(keptView(view, page.crop), rotation)}
          />
        </ShowsWatermarks>
      )
    );
  };
  return (
    <WatermarkDialog
      value={extras.watermark}
      preview={
        pages.length > 0
          ? { count: pages.length, current: app.get(viewPosition).current + 1, title, render }
          : undefined
      }
      onApply={watermark => setWatermark(app, watermark)}
      onClose={() => app.set(watermarkDialog, { isOpen: false })}
    />
  );
}
