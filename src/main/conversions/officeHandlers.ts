import type { conversionMembers } from '../../bridge/conversions';
import type { Caller, PageHandlers } from '../shell/serve';
import type { RunTool } from '../tools/runTool';
import { convertOffice, detectOffice } from './convertOffice';
import { convertToLegacy } from './convertToLegacy';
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

  const handlers: PageHandlers<OfficeMembers> = {
    officeConverter: ({ signal }) => detectOffice(signal),
    convertOffice: (caller, files, options) =>
      work(caller, signal => convertOffice(files, options, { runTool, signal })),
    convertLegacyOffice: (caller, bytes, target) =>
      work(caller, signal => convertToLegacy(bytes, target, { runTool, signal })),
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
