import { t } from '../../i18n';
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

const PdfALevelHost = lateDialog(() => import('./pdfa/PdfALevelHost'));
const PdfAReportHost = lateDialog(() => import('./pdfa/PdfAReportHost'));
const ConformanceHost = lateDialog(() => import('./conformance/ConformanceHost'));

function choosePdfALevel(app: AppWindow) {
  const refusal = app.get(savingDenied)
    ? t('PDF/A impossible : l’auteur de ce document interdit les modifications.')
    : reasonToRefuse(app);
  if (refusal) setStatus(app, refusal);
  else app.set(standardsUi, { choosesLevel: true });
}

/** Copies that keep to a standard, and whether a file does. */
export const standardsFeature: Feature = {
  commands: {
    saveAsPdfA: choosePdfALevel,
    saveAsStandard: openStandardChoice,
    checkConformance: async app => (await import('./conformance/checkFile')).checkFileConformance(app),
  },
  dialogs: {
    standardChoice: ChoiceHost,
    standardReport: ReportHost,
    pdfALevel: () => useSlice(standardsUi).choosesLevel && <PdfALevelHost />,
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
