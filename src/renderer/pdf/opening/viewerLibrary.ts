// The viewer that comes with the engine, for the manual: documents have our own. It finds the engine only when that is
// there already.
import './engineLibrary';
import 'pdfjs-dist/legacy/web/pdf_viewer.css';

export {
  EventBus,
  FindState,
  PDFFindController,
  PDFLinkService,
  PDFViewer,
} from 'pdfjs-dist/legacy/web/pdf_viewer.mjs';
