import { readEps } from '../../../core/creation/readEps';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { imageFilesToPdf, type NamedFile } from './images';

/** Without an interpreter the preview of an EPS file, if it has one; else it fails with a sentence for the user. */
export async function postscriptPdf(
  platform: Pick<Platform, 'postscriptToPdf'>,
  file: NamedFile,
  signal?: AbortSignal,
): Promise<Uint8Array> {
  try {
    const converted = await platform.postscriptToPdf(file.name, file.bytes, signal);
    signal?.throwIfAborted();
    return converted;
  } catch (error) {
    if (!(error instanceof Error && error.message.includes('NOGS'))) throw error;
    const preview = /\.eps$/i.test(file.name) && readEps(file.bytes).preview;
    if (preview) return imageFilesToPdf([{ name: `${file.name}.tif`, bytes: preview }], 'image', signal);
    const { name } = file;
    throw new Error(
      t('Pour convertir « {name} », installez l’interpréteur gratuit Ghostscript sur ce poste, puis réessayez.', {
        name,
      }),
      { cause: error },
    );
  }
}
