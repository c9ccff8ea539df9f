import type { PdfAExportReport } from '../../../core/standards/copies/archiveCopy';
import type { ConformanceReport, ConformanceTarget } from '../../../core/standards/reports/conformance';
import type { OpenedToCheck } from '../../pdf/conformance/openToCheck';
import { defineSlice } from '../../window/slices';

export interface CheckedFile {
  name: string;
  /** Holds the file, for checks by other standards. */
  opened: OpenedToCheck;
  target: ConformanceTarget;
  /** By that target, unless its check still goes on. */
  report: ConformanceReport;
  isBusy: boolean;
}

/** The dialogs about archives and other standards. */
export const standardsUi = defineSlice({
  /** The level of a PDF/A copy is being chosen. */
  levelChoice: null as { hasAttachments: boolean } | null,
  /** The PDF/A copy that was saved last, until the user has read of it. */
  archived: null as { location: string; report: PdfAExportReport } | null,
  checked: null as CheckedFile | null,
});
