import type { Duplex } from '../../../bridge/printing';
import type { PrintLayout } from '../../../core/printing/printLayout';
import type { documentState } from '../../state/document/document';

export type PrintedDocument = ReturnType<typeof documentState.load>;

/** On the paper as it stands: the user's choice for one print, and the layout that follows from it. */
export interface PrintChoice extends PrintLayout {
  /** Numbers from 1, in the order of printing. */
  pages: readonly number[];
  /** As it was when the user asked for the print, who may go on working before that begins. */
  document?: PrintedDocument;
  dpi: number;
  comments: boolean;
  /** Only the answers of a form, for one that is printed on paper already. */
  fieldsOnly?: boolean;
  /** To a printer, without the system's dialog. */
  direct?: DirectPrint;
}

export interface DirectPrint {
  printer: string;
  copies: number;
  duplex: Duplex;
  /** The name of a tray for each format of paper, by its `paperKey`. */
  trays: Readonly<Record<string, string>>;
}
