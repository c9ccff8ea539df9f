/*
 * Turns the check on display into an HTML report, to be saved as a file or attached to the
 * document. Both actions take the check from the window's state and build the same page from it,
 * inside app.run.
 */
import { accessibilityReportHtml } from '../../../../core/checker/reportHtml';
import { t } from '../../../i18n';
import { baseName } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { type CheckedFile, standardsUi } from '../../../state/standards/standardsUi';
import type { AppWindow } from '../../../window/appWindow';
import { attachReport } from '../../attachments/attachReport';
import { saveHtml } from '../../files/saving/saveHtml';

/**
 * The date is that of the export, not of the check. A report without a target gets the general
 * PDF/A heading.
 */
function conformanceHtml({ name, report }: CheckedFile) {
  const { results, target: level } = report;
  const heading = level ? t('Rapport de conformité {level}', { level }) : t('Rapport de conformité PDF/A');
  return accessibilityReportHtml(name, results, new Date(), heading);
}

/** The report that the dialog shows. */
function shownReport(app: AppWindow) {
  // The actions make sense only while a check is stored; once it is closed, this throws inside
  // app.run.
  const { checked } = app.get(standardsUi);
  if (!checked) throw new Error('no report is shown');
  return checked;
}

export const saveConformanceReport = (app: AppWindow) =>
  app.run(t('rapport'), app => {
    const shown = shownReport(app);
    // Slashes and colons can't stand in a file name: « PDF/X-4 » becomes « PDF-X-4 ».
    const level = (shown.report.target ?? 'PDF-A').replace(/[/:]/g, '-');
    const name = t('{baseName} - conformité {level}.html', { baseName: app.get(baseName), level });
    return saveHtml(app, conformanceHtml(shown), name);
  });

export const attachConformanceReport = (app: AppWindow) =>
  app.run(t('rapport'), async app => {
    const html = conformanceHtml(shownReport(app));
    const description = t('Rapport du vérificateur de conformité (Ostrel PDF)');
    // The message appears only if something was attached. The document must still be saved to keep
    // it.
    if (await attachReport(app, t('Rapport de conformité.html'), html, description))
      setStatus(app, t('Rapport de conformité joint au document : pensez à enregistrer.'));
  });
