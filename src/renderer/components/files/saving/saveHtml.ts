/*
 * Encodes a finished HTML string as UTF-8 and passes it to saveMade, which asks for a place and
 * writes there.
 */
import { t } from '../../../i18n';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { saveMade } from './writeMade';

/** A report as a page, where the user wants it. */
export async function saveHtml(
  app: AppWindow,
  html: string,
  name: string,
  says = (location: string) => t('Rapport enregistré : {location}', { location }),
) {
  const filter = { name: t('Page web'), extensions: ['html'] };
  const location = await saveMade(app, new TextEncoder().encode(html), name, filter);
  // After null, when the user named no place, the status stays as it was.
  if (location !== null) setStatus(app, says(location));
}
