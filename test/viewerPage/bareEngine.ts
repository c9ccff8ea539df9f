// The rendering engine with nothing of ours around it, to measure against.
import { GlobalWorkerOptions, getDocument, PDFWorker } from 'pdfjs-dist';
import workerUrl from 'pdfjs-dist/build/pdf.worker.min.mjs?url';

/** Once its worker runs, gives what draws the first page of a file so high. */
export async function startBareEngine() {
  GlobalWorkerOptions.workerSrc = workerUrl;
  const worker = new PDFWorker();
  await worker.promise;
  return async (data: Uint8Array, height: number) => {
    const folder = (name: string) => `${location.origin}/pdfjs/${name}/`;
    const files = { wasmUrl: folder('wasm'), standardFontDataUrl: folder('standard_fonts'), cMapUrl: folder('cmaps') };
    const page = await (await getDocument({ data, worker, ...files }).promise).getPage(1);
    const viewport = page.getViewport({ scale: height / page.getViewport({ scale: 1 }).height });
    const canvas = Object.assign(document.createElement('canvas'), { width: viewport.width, height });
    document.querySelector('main')?.prepend(canvas);
    await page.render({ canvas, viewport }).promise;
  };
}
