import { type DocumentSecurity, isProtected, settingsOf } from '../../../core/protection/security';
import { t } from '../../i18n';
import { damagedNotice, passwordsOf } from '../../pdf/buildDocument';
import type { Sheets } from '../../pdf/printing/sheetMaker';
import { documentState } from '../../state/document';
import type { AppWindow } from '../../window/appWindow';
import { withSheetMaker } from './keptDocument';
import type { PrintChoice, PrintedDocument } from './printChoice';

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
): Promise<Sheets> {
  const protection = isFile ? await protectionOf(document ?? app.get(documentState), pages) : undefined;
  const order = { layout, comments, fieldsOnly, first, isFile, protection };
  const report = startReports(onProgress, pages.length);
  try {
    const ends = { superseded: signal, cancelled: report.signal };
    return await withSheetMaker(app, { pages, document }, maker => maker.make(order, report.note), ends);
  } finally {
    report.end();
  }
}

async function protectionOf({ extras, sources, pages }: PrintedDocument, numbers: readonly number[]) {
  const { security, certificates } = extras;
  // Never in the clear instead.
  if (certificates) throw new Error(t('Chiffrement par certificat non disponible ici.'));
  // Pages that came from another file keep the restrictions of its author.
  const origins = new Set(numbers.map(number => pages[number - 1]?.sourceId));
  const printed = sources.filter(({ id }) => origins.has(id));
  for (const source of printed) {
    // Its encryption could not be read here, and so not be written again.
    if (source.damaged && !source.security && (await source.pdf.getPermissions()))
      throw new Error(damagedNotice(source));
  }
  const restricted = printed.filter(({ rights }) => rights);
  const wanted = new Map(
    [security, ...restricted.map(source => source.security)].flatMap(each =>
      isProtected(each) && protectsSheets(each) ? [[settingsOf(each), each] as const] : [],
    ),
  );
  const [first, ...others] = wanted.values();
  if (others.length)
    throw new Error(
      t(
        'Ces pages viennent de fichiers protégés de façons différentes : ouvrez ces fichiers séparément pour enregistrer leurs feuilles.',
      ),
    );
  return first && { security: first, passwords: [...passwordsOf(sources).values()] };
}

/** They have no attachments. */
const protectsSheets = ({ scope, permissions }: DocumentSecurity) =>
  scope !== 'attachments' || Object.values(permissions).includes(false);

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
