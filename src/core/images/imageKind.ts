export type ImageKind =
  'png' | 'jpg' | 'jpx' | 'tiff' | 'bmp' | 'gif' | 'webp' | 'tga' | 'pcx' | 'wbmp' | 'psd' | 'pcd';

/**
 * Which picture format the bytes are, whatever the file is called. TGA and WBMP files have no signature: they are only
 * recognised with the `extension` of their name, in small letters.
 */
export function imageKind(bytes: Uint8Array, extension?: string): ImageKind | undefined {
  throw new Error(`${bytes.length} ${extension}`);
}
