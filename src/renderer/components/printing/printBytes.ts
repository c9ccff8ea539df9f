import { sheetProtection } from '../../pdf/printing/sheetProtection';
import type { PrintedSheets } from '../../pdf/printing/sheetsInWorker';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { withSheetMaker } from './keptDocument';
import type { PrintChoice } from './printChoice';

export type Report = (done: number, total: number) => void;

interface SheetChoices {
  /** Only so many faces are written. */
  first?: number;
  /** For a file, which is protected as the document is, and holds only what the sheets show. */
  isFile?: boolean;
  /** Another choice takes the place of this one. */
  signal?: AbortSignal;
  /** What it throws ends the work. */
  onProgress?: Report;
}

const REPORT_MS = 200;

/** The PDF of what is printed, a page for each face. */
export async function printBytes(
  app: AppWindow,
  { pages, document, comments, fieldsOnly = false, dpi, direct, ...layout }: PrintChoice,
  { first, isFile, signal, onProgress = () => {} }: SheetChoices = {},
): Promise<PrintedSheets> {
  const printed = document ?? app.get(documentState);
  const chosen = pages.flatMap(number => printed.pages[number - 1] ?? []);
  const protection = isFile ? await sheetProtection(app, printed, chosen) : undefined;
  const order = { layout, comments, fieldsOnly, first, isFile, protection };
  const report = startReports(onProgress, pages.length);
  try {
    const ends = { superseded: signal, cancelled: report.signal };
    return await withSheetMaker(app, { pages, document }, maker => maker.make(order, report.note), ends);
  } finally {
    report.end();
  }
}

/** At regular times: the user may cancel also while there is nothing new to tell. */
function startReports(onProgress: Report, total: number) {
  const cancelled = new AbortController();
  let last: Parameters<Report> = [0, total];
  function tell() {
    try {
      onProgress(...last);
    } catch (error) {
      cancelled.abort(error);
    }
  }
  const timer = setInterval(tell, REPORT_MS);
  return {
    signal: cancelled.signal,
    note(...progress: Parameters<Report>) {
      last = progress;
    },
    end: () => clearInterval(timer),
  };
}
