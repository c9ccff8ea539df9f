import type { Base64Image } from '../../../core/document/base64Image';
import { latin1Bytes } from '../../../core/pdf/strings';

const urls = new WeakMap<Base64Image, string | undefined>();

/** For a picture of the document's settings, which many pages show. Nothing for one that is no base64. */
export function pictureUrl(image: Base64Image): string | undefined {
  if (!urls.has(image)) urls.set(image, urlOf(image));
  return urls.get(image);
}

function urlOf({ base64, format }: Base64Image) {
  try {
    const type = format === 'png' ? 'image/png' : 'image/jpeg';
    return URL.createObjectURL(new Blob([latin1Bytes(atob(base64)) as Uint8Array<ArrayBuffer>], { type }));
  } catch {
    return undefined;
  }
}
