import { latin1, standsAt } from '../pdf/strings';

/** Where the page finds a picture that the mail itself brings, by its content id or its location. */
export type PictureAddress = (id: string) => string | undefined;

const SIGNATURES: [start: string, type: string][] = [
  ['\x89PNG', 'image/png'],
  ['\xff\xd8\xff', 'image/jpeg'],
  ['GIF8', 'image/gif'],
  ['BM', 'image/bmp'],
];

/** Of a picture that a browser draws, by its bytes: many mails name another one, or none. */
export const pictureType = (bytes: Uint8Array, named: string) =>
  SIGNATURES.find(([start]) => standsAt(bytes, start, 0))?.[1] ??
  (standsAt(bytes, 'RIFF', 0) && standsAt(bytes, 'WEBP', 8) ? 'image/webp' : undefined) ??
  (named === 'image/svg+xml' ? named : undefined);

export const dataAddress = (type: string, bytes: Uint8Array) => `data:${type};base64,${btoa(latin1(bytes))}`;

/** The address itself if it holds its picture, that of a picture of the mail, or none: nothing is ever fetched. */
export function allowedPicture(address: string, addressOf: PictureAddress): string | undefined {
  if (/^data:image\//i.test(address)) return address;
  return addressOf(address.replace(/^cid:/i, ''));
}
