import { someNames } from '../../../shared/someNames';
import { t } from '../../i18n';
import type { MadePdf } from './convertToPdf';

type Lost = Pick<MadePdf, 'lostPictures' | 'leftOut' | 'isCut'>;

export const cutNote = () => t('fichier d’origine incomplet : vérifiez le résultat');

/** What a PDF lacks of the file that it was made of, as notes on it. */
export function lostParts({ lostPictures: n, leftOut = [], isCut }: Lost): string[] {
  const notes = isCut ? [cutNote()] : [];
  if (n)
    notes.push(t('{n} {n|image manquante, endommagée|images manquantes, endommagées} ou au format JPEG XR', { n }));
  const names = someNames(leftOut);
  if (names)
    notes.push(t('il manque {n} {n|fichier|fichiers} que la page utilise : {names}', { n: leftOut.length, names }));
  return notes;
}
