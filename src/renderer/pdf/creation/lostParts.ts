import { someNames } from '../../../shared/someNames';
import { t } from '../../i18n';
import type { MadePdf } from './convertToPdf';

/** What a PDF lacks of the file that it was made of, as notes on it. */
export function lostParts({ lostPictures: n, leftOut = [] }: Pick<MadePdf, 'lostPictures' | 'leftOut'>): string[] {
  const notes = n ? [t('{n} {n|image manquante|images manquantes}, au format JPEG XR', { n })] : [];
  const names = someNames(leftOut);
  if (names)
    notes.push(t('il manque {n} {n|fichier|fichiers} que la page utilise : {names}', { n: leftOut.length, names }));
  return notes;
}
