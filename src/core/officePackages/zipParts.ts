import { strToU8, zipSync } from 'fflate';

export type PackagePart = readonly [name: string, content: string | Uint8Array];

/** Packing them again would only take time. */
const PACKED = /\.(png|jpe?g|wdp|jxr)$/i;

/** An archive of them, in their order. */
export const zipParts = (parts: Iterable<PackagePart>) =>
  zipSync(
    Object.fromEntries(
      Array.from(parts, ([name, content]) => [
        name,
        [typeof content === 'string' ? strToU8(content) : content, { level: PACKED.test(name) ? 0 : 6 }],
      ]),
    ),
  );
