/*
 * Offers the command that opens the web page dialog, and shows the dialog once its module is
 * loaded. The command sets `open` before it loads, so there is a time when the dialog is wanted
 * but not there: `isAwaited` is true just then, and `keepTyping` goes by it. The conversion is
 * imported only when the dialog hands over a source.
 */
import { t } from '../../../i18n';
import { webPdfUi } from '../../../state/webPdf';
import type { Feature } from '../../../window/feature';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { pick } from '../../../window/pick';
import { defineSlice, derive } from '../../../window/slices';
import { keepTyping } from '../../kit/keys/keepTyping';

/** Null until it is loaded, with its first use. */
const loaded = defineSlice({ WebPdfDialog: null as typeof import('./WebPdfDialog').WebPdfDialog | null });

const isAwaited = derive(
  ({ get }) => [get(webPdfUi).open, get(loaded).WebPdfDialog],
  (open, Dialog) => open && !Dialog,
);

function WebPdfHost() {
  const app = useAppWindow();
  const { open } = useSlice(webPdfUi);
  const { WebPdfDialog } = useSlice(loaded);
  if (!open || !WebPdfDialog) return null;
  const filters = [{ name: t('Pages web'), extensions: ['htm', 'html', 'shtml', 'xhtml'] }];
  return (
    <WebPdfDialog
      pickHtml={async () => (await pick(app).files(t('Page HTML'), filters, false))[0] ?? null}
      onCreate={async (source, name, options) =>
        (await import('./createFromWeb')).createFromWeb(app, source, name, options)
      }
      onClose={() => app.set(webPdfUi, { open: false })}
    />
  );
}

/** A page or a site becomes a new document. */
export const webPdfFeature: Feature = {
  commands: {
    async fromWeb(app) {
      // Must come before the import, or `isAwaited` would not be true while it loads. Once the
      // component is in the slice, opening shows it at once.
      app.set(webPdfUi, { open: true });
      const { WebPdfDialog } = await import('./WebPdfDialog');
      app.set(loaded, { WebPdfDialog });
    },
  },
  dialogs: { webPage: WebPdfHost },
  // The address is typed or pasted at once.
  start: app => keepTyping(app, isAwaited, () => app.set(webPdfUi, { open: false })).stop,
};
