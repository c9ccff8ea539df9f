import { withoutPdf } from '../../shared/fileName';
import { safeFileName } from '../pages/splitting/fileNames';

/** Disks take 255 letters or bytes, with the ending. */
const LONGEST = 200;

/** A name that Windows takes, whatever was typed. */
export const combinedFileName = (typed: string) => `${safeFileName(withoutPdf(typed), LONGEST, 'Fusion')}.pdf`;
