import { isProtected } from '../../../core/protection/security';
import { t } from '../../i18n';
import { passwordsOf } from '../../pdf/buildDocument';
import type { Sheets } from '../../pdf/printing/sheetMaker';
import { documentState } from '../../state/document';
import type { AppWindow } from '../../window/appWindow';
import { withSheetMaker } from './keptDocument';
import type { PrintChoice } from './printChoice';

type Report = (done: number, total: number) => void;

interface SheetChoices {
  /** Only so many faces are written. */
  first?: number;
  /** As the document is: for what leaves the program. */
  secured?: boolean;
  signal?: AbortSignal;
  /** What it throws ends the work. */
  onProgress?: Report;
}

const REPORT_MS = 200;

/** The PDF of what is printed, a page for each face. */
export async function printBytes(
  app: AppWindow,
  { pages, document, comments, fieldsOnly = false, dpi, direct, ...layout }: PrintChoice,
  { first, secured, signal, onProgress = () => {} }: SheetChoices = {},
): Promise<Sheets> {
  const protection = secured ? protectionOf(app) : undefined;
  const order = { layout, comments, fieldsOnly, first, protection };
  const report = startReports(onProgress, pages.length);
  try {
    const either = signal ? AbortSignal.any([signal, report.signal]) : report.signal;
    return await withSheetMaker(app, { pages, document }, maker => maker.make(order, report.note), either);
  } finally {
    report.end();
  }
}

function protectionOf(app: AppWindow) {
  const { extras, sources } = app.get(documentState);
  const { security, certificates } = extras;
  // Never in the clear instead.
  if (certificates) throw new Error(t('Chiffrement par certificat non disponible ici.'));
  return isProtected(security) ? { security, passwords: [...passwordsOf(sources).values()] } : undefined;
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
