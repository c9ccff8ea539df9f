import type { PlatformFile } from '../../../../bridge/documents';
import type { Overlay } from '../../../../core/decorations/overlays';
import { isFromImage } from '../../../../core/decorations/settleOverlay';
import { t } from '../../../i18n';
import { imageFilesToPdf } from '../../../pdf/creation/images';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { isPasswordError } from '../../../pdf/opening/describeLoadError';
import { overlayImage } from '../../../pdf/pictures/overlayPreview';

export type Template = Pick<Overlay, 'name' | 'bytes' | 'pageCount' | 'pageIndex'>;

/** What the user has chosen, as a PDF whose first page can be laid on others. Fails with a sentence for him. */
export async function readTemplate(file: Pick<PlatformFile, 'name' | 'bytes'>): Promise<Template> {
  const { name } = file;
  const isImage = isFromImage(name);
  try {
    const bytes = isImage ? await imageFilesToPdf([file], 'image') : file.bytes;
    const { pageCount, page } = await openForDrawing(bytes);
    await page(0);
    await overlayImage({ bytes, pageIndex: 0 });
    return { name, bytes, pageCount, pageIndex: 0 };
  } catch (cause) {
    const reason = isImage
      ? t('Cette image n’est pas lisible (PNG ou JPEG attendu).')
      : isPasswordError(cause)
        ? t('Ce PDF demande un mot de passe à l’ouverture : choisissez-en une copie sans mot de passe.')
        : t('Ce fichier n’est pas un PDF lisible.');
    throw new Error(reason, { cause });
  }
}

/** The first page of the template that can't be laid on others, from 0, of those that would be: it would make every save fail. */
export async function firstDamaged({ bytes, pageCount, pageByPage, pageIndex }: Overlay): Promise<number | undefined> {
  // `readTemplate` has tried the first page.
  if (!pageByPage && pageIndex === 0) return undefined;
  const { page } = await openForDrawing(bytes);
  const pause = createPauses();
  const wanted = pageByPage ? Array.from({ length: pageCount }, (_, index) => index) : [pageIndex];
  for (const index of wanted) {
    await pause();
    try {
      await page(index);
    } catch {
      return index;
    }
  }
  return undefined;
}

/** As a save does it. */
async function openForDrawing(bytes: Uint8Array) {
  const [{ openTemplate }, { newDocument }] = await Promise.all([
    import('../../../../core/decorations/openTemplate'),
    import('../../../../core/creation/newDocument'),
  ]);
  return openTemplate(bytes, await newDocument(), false);
}
