import { bytesToNumber, standsAt } from '../pdf/strings';

export type ImageKind =
  'png' | 'jpg' | 'jpx' | 'tiff' | 'bmp' | 'gif' | 'webp' | 'tga' | 'pcx' | 'wbmp' | 'psd' | 'pcd';

/** What stands at which place of a file. */
const SIGNATURES: readonly (readonly [kind: ImageKind, at: number, word: string])[] = [
  ['png', 0, '\x89PNG\r\n\x1a\n'],
  ['jpg', 0, '\xff\xd8\xff'],
  ['jpx', 0, '\0\0\0\x0cjP  \r\n\x87\n'],
  ['jpx', 0, '\xff\x4f\xff\x51'],
  ['tiff', 0, 'II*\0'],
  ['tiff', 0, 'MM\0*'],
  ['tiff', 0, 'II+\0'],
  ['tiff', 0, 'MM\0+'],
  ['gif', 0, 'GIF87a'],
  ['gif', 0, 'GIF89a'],
  ['psd', 0, '8BPS'],
  ['pcd', 0, 'PCD_OPA'],
  ['pcd', 2048, 'PCD_'],
];

const WITHOUT_SIGNATURE: readonly string[] = ['tga', 'pcx', 'wbmp'] satisfies ImageKind[];

/**
 * Which picture format the bytes are, whatever the file is called. TGA, PCX and WBMP files have no signature worth the
 * name: the `extension` of theirs, in small letters, decides when the bytes are nothing else.
 */
export function imageKind(bytes: Uint8Array, extension?: string): ImageKind | undefined {
  const [kind] = SIGNATURES.find(([, at, word]) => standsAt(bytes, word, at)) ?? [];
  if (kind) return kind;
  if (standsAt(bytes, 'RIFF', 0) && standsAt(bytes, 'WEBP', 8)) return 'webp';
  // Two letters alone may begin a text: the length of the next header is below 256.
  if (standsAt(bytes, 'BM', 0) && bytes[14] && !bytesToNumber(bytes, 15, 18)) return 'bmp';
  if (standsAt(bytes, 'TRUEVISION-XFILE.\0', bytes.length - 18)) return 'tga';
  return WITHOUT_SIGNATURE.includes(extension ?? '') ? (extension as ImageKind) : undefined;
}
