import type { PackedImage, UnpackedImage } from '../../../core/redaction/pictures';

/** An image in a compression that only the rendering engine knows, as most scans are. */
export async function unpackScan(image: PackedImage): Promise<UnpackedImage> {
  // The engine takes it for granted, and Node 20 has not got it.
  Promise.withResolvers ??= withResolvers;
  const { setDecoders, unpackImage } = await import('../../../core/pictures/engineDecoders');
  setDecoders({
    useWorkerFetch: false,
    getHandler: () => ({ sendWithPromise: (_, { filename }) => decoder(filename) }),
  });
  return unpackImage(image);
}

async function decoder(name: string): Promise<Uint8Array> {
  const { default: address } =
    name === 'jbig2.wasm'
      ? await import('pdfjs-dist/wasm/jbig2.wasm?url&inline')
      : await import('pdfjs-dist/wasm/openjpeg.wasm?url&inline');
  return Buffer.from(address.slice(address.indexOf(',') + 1), 'base64');
}

function withResolvers<Value>() {
  let [resolve, reject]: ((value: never) => void)[] = [];
  const promise = new Promise<Value>((fulfil, fail) => {
    [resolve, reject] = [fulfil as never, fail];
  });
  return { promise, resolve, reject };
}
