import { compareReport } from '../../../core/comparison/report/compareReport';
import { withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { comparison } from '../../state/comparison/comparison';
import { documentTitle } from '../../state/document/document';
import { mayCopy } from '../../state/document/protection';
import { setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { agreesToUnlock } from '../files/saving/saveCopy';
import { saveMade } from '../files/saving/writeMade';

export const saveTextReport = (app: AppWindow) =>
  app.run(t('rapport'), async inner => {
    const { outcome, compared } = inner.get(comparison);
    if (!outcome || !compared || !mayCopy(inner) || !(await agreesToUnlock(inner))) return;
    const title = inner.get(documentTitle);
    const text = compareReport(outcome, title, compared.reference.name, compared.pages.length);
    // The mark at its start tells older editors that it is UTF-8.
    const bytes = new TextEncoder().encode(`\ufeff${text}`);
    const name = t('Comparaison - {name}.txt', { name: withoutPdf(title) });
    const location = await saveMade(inner, bytes, name, { name: t('Texte'), extensions: ['txt'] });
    if (location) setStatus(inner, t('Rapport enregistré : {location}', { location }));
  });
