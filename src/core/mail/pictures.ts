import { imageKind } from '../images/imageKind';
import { latin1 } from '../pdf/strings';

/** Where the page finds a picture that the mail itself brings, by its content id or its location. */
export type PictureAddress = (id: string) => string | undefined;

/** The pictures that a browser draws. */
const TYPES = new Map<string | undefined, string>([
  ['png', 'image/png'],
  ['jpg', 'image/jpeg'],
  ['gif', 'image/gif'],
  ['webp', 'image/webp'],
  ['bmp', 'image/bmp'],
]);

/** Of a picture that the page can show, by its bytes: many mails name another one, or none. */
export const pictureType = (bytes: Uint8Array, named: string) =>
  TYPES.get(imageKind(bytes)) ?? (named === 'image/svg+xml' ? named : undefined);

export const dataAddress = (type: string, bytes: Uint8Array) => `data:${type};base64,${btoa(latin1(bytes))}`;

/** The address itself if it holds its picture, that of a picture of the mail, or none: nothing is ever fetched. */
export function allowedPicture(address: string, addressOf: PictureAddress): string | undefined {
  if (/^data:image\//i.test(address)) return address;
  return addressOf(address.replace(/^cid:/i, ''));
}
