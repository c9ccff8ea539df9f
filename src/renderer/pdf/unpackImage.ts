/*
 * Points the image decoders to this origin's wasm folder and passes unpackImage on.
 */
import { setDecoders } from '../../core/pictures/engineDecoders';

export { unpackImage } from '../../core/pictures/engineDecoders';

setDecoders({ useWorkerFetch: true, wasmUrl: `${location.origin}/pdfjs/wasm/` });
