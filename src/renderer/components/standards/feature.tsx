/*
 * Registers the commands and dialogs for standard copies and conformance checks. Commands don't
 * open dialogs directly: they put a value into standardsUi, and the matching dialog component
 * draws itself as long as that value is there. Setting it back to null closes the dialog.
 */
import { t } from '../../i18n';
import { loadAttachments } from '../../state/attachments/attachments';
import { savingDenied } from '../../state/document/protection';
import { setStatus } from '../../state/frame/status';
import { standardsUi } from '../../state/standards/standardsUi';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { reasonToRefuse } from '../files/saving/save';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { ChoiceHost, ReportHost } from './print/hosts';
import { openStandardChoice } from './print/openStandardChoice';

/**
 * The import stands inside a function, so this module can be loaded without the code of the
 * dialog.
 */
const PdfALevelHost = lateDialog(() => import('./pdfa/PdfALevelHost'));
const PdfAReportHost = lateDialog(() => import('./pdfa/PdfAReportHost'));
const ConformanceHost = lateDialog(() => import('./conformance/ConformanceHost'));

/**
 * A document whose author forbids changes is refused first, then whatever else prevents saving;
 * either reason ends up in the status line.
 */
async function choosePdfALevel(app: AppWindow) {
  const refusal = app.get(savingDenied)
    ? t('PDF/A impossible : l’auteur de ce document interdit les modifications.')
    : reasonToRefuse(app);
  if (refusal) return setStatus(app, refusal);
  // Awaited before the dialog opens, because the level it proposes is fixed when it is first
  // drawn.
  const attachments = await loadAttachments(app);
  app.set(standardsUi, { levelChoice: { hasAttachments: attachments.length > 0 } });
}

/** Copies that keep to a standard, and whether a file does. */
export const standardsFeature: Feature = {
  commands: {
    saveAsPdfA: choosePdfALevel,
    saveAsStandard: openStandardChoice,
    // The checker is fetched only when the command is used.
    checkConformance: async app => (await import('./conformance/checkFile')).checkFileConformance(app),
  },
  dialogs: {
    standardChoice: ChoiceHost,
    standardReport: ReportHost,
    // A component rather than a plain function, since useSlice is a hook. The stored fields become
    // the props of the host.
    pdfALevel: function PdfALevel() {
      const { levelChoice } = useSlice(standardsUi);
      return levelChoice && <PdfALevelHost {...levelChoice} />;
    },
    conformance: function Conformance() {
      const { checked } = useSlice(standardsUi);
      return checked && <ConformanceHost {...checked} />;
    },
    pdfAReport: function PdfAReport() {
      const { archived } = useSlice(standardsUi);
      return archived && <PdfAReportHost {...archived} />;
    },
  },
};
