import { mayBePortfolio } from '../../../core/attachments/readPortfolio';
import { t } from '../../i18n';
import { openAttached } from '../batch/openAttached';
import type { ArrivedPdf } from './arrivedPdf';

/** What pictures or a text of the pages lack, for the user: he may take them for all that there was. */
export async function leftBehind({ bytes, isMade, attached }: ArrivedPdf, signal: AbortSignal): Promise<string[]> {
  if (attached)
    return [t('{n} {n|pièce jointe de l’e-mail non reprise|pièces jointes de l’e-mail non reprises}', { n: attached })];
  if (isMade || !mayBePortfolio(bytes)) return [];
  const file = await openAttached(bytes, signal);
  try {
    const pdfs = await file.call('inPortfolio').catch(() => signal.throwIfAborted());
    return pdfs?.length ? [t('porte-documents : {n} PDF qu’il contient non repris', { n: pdfs.length })] : [];
  } finally {
    file.end();
  }
}
