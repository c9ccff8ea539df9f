import type { conversionMembers } from '../../bridge/conversions';
import type { Caller, PageHandlers } from '../shell/serve';
import type { RunTool } from '../tools/runTool';
import { postscriptToPdf } from './postscriptToPdf';

type OfficeMembers = Pick<
  typeof conversionMembers,
  'officeConverter' | 'convertOffice' | 'convertLegacyOffice' | 'postscriptToPdf'
>;

/** What office suites and the PostScript interpreter convert. All that still runs ends with `stop`, or with its page. */
export function createOfficeConversions(runTool: RunTool) {
  const over = new AbortController();
  const running = new Set<Promise<unknown>>();
  function work<Result>({ signal }: Caller, convert: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    const result = convert(AbortSignal.any([signal, over.signal]));
    const settled: Promise<unknown> = result.catch(() => {}).finally(() => running.delete(settled));
    running.add(settled);
    return result;
  }

  // No start should have to load what reads the documents.
  const handlers: PageHandlers<OfficeMembers> = {
    officeConverter: async () => (await import('./convertOffice')).detectOffice(),
    convertOffice: (caller, files, options) =>
      work(caller, async signal => {
        const { convertOffice } = await import('./convertOffice');
        return convertOffice(files, options, { runTool, signal });
      }),
    convertLegacyOffice: (caller, bytes, target) =>
      work(caller, async signal => {
        const { convertToLegacy } = await import('./convertToLegacy');
        return convertToLegacy(bytes, target, { runTool, signal });
      }),
    postscriptToPdf: (caller, name, bytes) => work(caller, signal => postscriptToPdf(name, bytes, signal)),
  };
  return {
    handlers,
    async stop() {
      over.abort();
      await Promise.all(running);
    },
  };
}
