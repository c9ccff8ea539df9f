import { between, oneOf, readFields } from '../../../shared/json';
import type { PictureOptions } from '../../pdf/exporting/images/pictureOptions';
import { readStoredJson, writeStoredJson } from '../storage/storage';
import { resolutionOf, USUAL_DPI } from './resolution';

/** How pages become pictures. TIFF files of batches follow it too. */
export type ImageExportSettings = Required<Omit<PictureOptions, 'mostPixels'>>;

const KEY = 'ostrel.exportImages';

const DEFAULTS: ImageExportSettings = {
  format: 'png',
  dpi: USUAL_DPI,
  colors: 'color',
  quality: 0.9,
  multipage: true,
  compression: 'lzw',
  pngLevel: 6,
  pngFilter: 'adaptive',
  pngInterlace: false,
};

export function loadImageExportSettings(): ImageExportSettings {
  const settings = readFields(readStoredJson(KEY), DEFAULTS, {
    format: oneOf(['png', 'jpg', 'tiff', 'jp2']),
    colors: oneOf(['color', 'gray', 'bw']),
    quality: between(0.3, 1),
    compression: oneOf(['lzw', 'packbits', 'g4', 'g3', 'none']),
    pngLevel: oneOf([1, 6, 9, 0]),
    pngFilter: oneOf(['adaptive', 'none', 'sub', 'up', 'average', 'paeth']),
  });
  return { ...settings, dpi: resolutionOf(settings.dpi) };
}

export const saveImageExportSettings = (settings: ImageExportSettings) => writeStoredJson(KEY, settings);
