import type { CheckResult } from '../../../../core/checker/checkResult';
import { accessibilityReportHtml } from '../../../../core/checker/reportHtml';
import { t } from '../../../i18n';
import { baseName, documentTitle } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { attachReport } from '../../attachments/attachReport';
import { saveHtml } from '../../files/saving/saveHtml';

const htmlOf = (app: AppWindow, results: readonly CheckResult[]) =>
  accessibilityReportHtml(app.get(documentTitle), results);

export const saveAccessibilityReport = (app: AppWindow, results: readonly CheckResult[]) =>
  app.run(t('rapport d’accessibilité'), app =>
    saveHtml(
      app,
      htmlOf(app, results),
      t('{baseName} - accessibilité.html', { baseName: app.get(baseName) }),
      location => t('Rapport d’accessibilité enregistré : {location}', { location }),
    ),
  );

export const attachAccessibilityReport = (app: AppWindow, results: readonly CheckResult[]) =>
  app.run(t('rapport d’accessibilité'), async app => {
    const name = t('Rapport d’accessibilité.html');
    const description = t('Rapport du vérificateur d’accessibilité (Ostrel PDF)');
    if (await attachReport(app, name, htmlOf(app, results), description))
      setStatus(app, t('Rapport d’accessibilité joint au document : pensez à enregistrer.'));
  });
