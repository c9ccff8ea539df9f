import type { BuildOptions } from '../../build/build';
import { t } from '../../i18n';
import { DEFAULT_PDFA_LEVEL } from '../../metadata/standard';
import type { ImageCodec } from '../../pictures/imageCodec';
import { JPEG_QUALITY } from '../../reduction/images/presets';
import type { PrintProfile } from '../printProfile';

/** How light the PDF of a print becomes, and the standard to which it keeps. */
export function copyOptions(
  { standard, dpi, compress }: PrintProfile,
  codec: ImageCodec | undefined,
): Pick<BuildOptions, 'pdfa' | 'standard' | 'reduce' | 'codec'> {
  const downsample = codec && dpi ? { dpi, quality: JPEG_QUALITY[dpi] as number } : null;
  const creator = t('Imprimante Ostrel PDF');
  return {
    ...(codec && { codec }),
    ...((downsample || (compress && standard === 'none')) && { reduce: { downsample } }),
    ...(standard === 'pdfa' && { pdfa: { level: DEFAULT_PDFA_LEVEL, creator } }),
    ...(standard === 'pdfx' && { standard: { standard: 'X-4', creator } }),
  };
}
