import { setDecoders } from '../../../core/pictures/engineDecoders';

export { jpxComponents, unpackImage } from '../../../core/pictures/engineDecoders';

setDecoders({ useWorkerFetch: true, wasmUrl: `${location.origin}/pdfjs/wasm/` });
