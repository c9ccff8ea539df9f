import type { CheckResult } from './checkResult';

/** Not there yet. */
export const accessibilityReportHtml = (
  title: string,
  _results: readonly CheckResult[],
  _date = new Date(),
  _heading = '',
) => title;
