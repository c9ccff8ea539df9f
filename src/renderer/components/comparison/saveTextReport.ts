/*
 * Saves the differences as a plain text file once the comparison has come to rest, and then tells
 * where it lies.
 */
import { compareReport } from '../../../core/comparison/report/compareReport';
import { withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { documentTitle } from '../../state/document/document';
import { mayCopy } from '../../state/document/protection';
import type { AppWindow } from '../../window/appWindow';
import { agreesToUnlock } from '../files/saving/saveCopy';
import { saveMade } from '../files/saving/writeMade';
import { reported, tellReport } from './reported';

export const saveTextReport = (app: AppWindow) =>
  app.run(t('rapport'), async inner => {
    const { outcome, compared } = await reported(inner);
    // The question about unlocking comes last, so that the user is asked only if there is an
    // outcome to write and copying is allowed.
    if (!outcome || !compared || !mayCopy(inner) || !(await agreesToUnlock(inner))) return;
    const title = inner.get(documentTitle);
    const text = compareReport(outcome, title, compared.reference.name, compared.pages.length);
    // The mark at its start tells older editors that it is UTF-8.
    const bytes = new TextEncoder().encode(`\ufeff${text}`);
    const name = t('Comparaison - {name}.txt', { name: withoutPdf(title) });
    const location = await saveMade(inner, bytes, name, { name: t('Texte'), extensions: ['txt'] });
    // Without a location nothing was written, so nothing is announced either.
    if (location) tellReport(inner, t('Rapport enregistré : {location}', { location }), outcome);
  });
