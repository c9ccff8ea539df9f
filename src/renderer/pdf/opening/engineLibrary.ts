// The one door to the rendering engine. It is large: what the page needs at its start reaches it through `engine`.
// This is the build that also runs in browsers of some age, and in the tests.
import { GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs';
import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url';

GlobalWorkerOptions.workerSrc = workerUrl;

export {
  AnnotationMode,
  getDocument,
  normalizeUnicode,
  OPS,
  PDFDataRangeTransport,
  PDFWorker,
  PermissionFlag,
  TextLayer,
  XfaLayer,
} from 'pdfjs-dist/legacy/build/pdf.mjs';
