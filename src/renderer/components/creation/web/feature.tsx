import { t } from '../../../i18n';
import { webPdfUi } from '../../../state/webPdf';
import type { Feature } from '../../../window/feature';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { pick } from '../../../window/pick';
import { WebPdfDialog } from './WebPdfDialog';

function WebPdfHost() {
  const app = useAppWindow();
  const { open } = useSlice(webPdfUi);
  if (!open) return null;
  const filters = [{ name: t('Pages web'), extensions: ['htm', 'html', 'shtml', 'xhtml'] }];
  return (
    <WebPdfDialog
      pickHtml={async () => (await pick(app).files(t('Page HTML'), filters))[0] ?? null}
      onCreate={async (source, name, options) =>
        (await import('./createFromWeb')).createFromWeb(app, source, name, options)
      }
      onClose={() => app.set(webPdfUi, { open: false })}
    />
  );
}

/** A page or a site becomes a new document. */
export const webPdfFeature: Feature = {
  commands: { fromWeb: app => app.set(webPdfUi, { open: true }) },
  // One types into it at once, so it is there from the start.
  dialogs: { webPage: WebPdfHost },
};
