import { latin1 } from '../../pdf/strings';

/** Whether the data of a stream may say one of some names, be it in disguise: "/F#31" is "/F1". */
export function saysOne(data: Uint8Array, names: readonly string[]): boolean {
  const text = latin1(data).replace(/#([0-9a-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
  return names.some(name => text.includes(name));
}
