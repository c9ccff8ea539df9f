/** One line of a report, about accessibility or about a standard. */
export interface CheckResult {
  id: string;
  /** In French: whoever shows it translates it. */
  category: string;
  label: string;
  status: 'ok' | 'warning' | 'info' | 'fail';
  detail: string;
  /** What can be done about it at a click. */
  fix?: FixKey;
}

export type FixKey =
  'tag' | 'language' | 'title' | 'displayTitle' | 'bookmarks' | 'fonts' | 'ocr' | 'altText' | 'tooltips';
