import type { Desktop } from '../../bridge/contract';
import type { WebPdfOptions, WebSource } from '../../core/creation/webPages';

/** What other programs make of files. `signal` ends them. */
export function conversionServices(desktop: Desktop) {
  return {
    office: {
      /** Null when none is installed. */
      converter: desktop.officeConverter,
      /** A .docx document becomes a "doc", an .xlsx workbook an "xls". */
      toLegacy: (bytes: Uint8Array, target: 'doc' | 'xls', signal?: AbortSignal) =>
        desktop.convertLegacyOffice(bytes, target, signal),
      /**
       * By the stored choices, in the order of the documents. `pages` are those to keep, such as "1-3, 8". One that fails
       * keeps no other back: its error is a sentence for the user.
       */
      async convert(files: { name: string; bytes: Uint8Array }[], { pages = '' } = {}, signal?: AbortSignal) {
        const [{ finishOfficePdf }, { loadOfficeOptions }] = await Promise.all([
          import('../pdf/creation/office'),
          import('../state/files/officeOptions'),
        ]);
        const documents = files.map(({ name, bytes }) => ({ name, bytes }));
        const converted = await desktop.convertOffice(documents, loadOfficeOptions(), signal);
        return Promise.all(
          converted.map(result =>
            'error' in result
              ? new Error(result.error)
              : finishOfficePdf(result, pages, signal).then(
                  bytes => ({ name: result.name, bytes }),
                  (error: Error) => error,
                ),
          ),
        );
      },
    },
    web: {
      toPdf: (source: WebSource, options: WebPdfOptions, signal?: AbortSignal) =>
        desktop.webToPdf(source, options, signal),
      /** Tells how many pages are converted, and how many found. */
      async site(source: WebSource, options: WebPdfOptions, onProgress: (converted: number, found: number) => void) {
        const stopListening = desktop.onWebProgress(onProgress);
        return desktop.webSiteToPdf(source, options).finally(stopListening);
      },
      /** The pages that are converted are kept. */
      stop: () => desktop.webStop(),
    },
    /** Fails with "NOGS" when no interpreter is installed. */
    postscriptToPdf: (name: string, bytes: Uint8Array, signal?: AbortSignal) =>
      desktop.postscriptToPdf(name, bytes, signal),
  };
}
