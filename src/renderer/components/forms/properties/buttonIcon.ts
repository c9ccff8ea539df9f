import type { BinaryId } from '../../../../core/document/binaries';
import { t } from '../../../i18n';
import { drawPicture, encodeCanvas } from '../../../pdf/pictures/canvas';
import { pickImageFile, readPicture } from '../../../pdf/pictures/imageFiles';
import type { Platform } from '../../../platform/platform';
import { binaries } from '../../../state/comments/comments';

/** In pixels: a button as wide as a hand, in print. */
const LONGEST_SIDE = 1200;

/** Nothing when the user chooses none. Fails with a sentence for him. */
export async function chooseIcon(platform: Platform): Promise<BinaryId | undefined> {
  const file = await pickImageFile(platform, t('Icône du bouton'));
  if (!file) return undefined;
  const { format, bytes, width, height } = await readPicture(file);
  if (Math.max(width, height) <= LONGEST_SIDE) return binaries.keep(bytes);
  const canvas = await drawPicture(bytes, LONGEST_SIDE);
  return binaries.keep(await encodeCanvas(canvas, format === 'jpg' ? 'image/jpeg' : 'image/png'));
}
