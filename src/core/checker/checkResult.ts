import { french } from '../i18n';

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
  /** The language of the text, which the document is to name. */
  language?: string;
}

export type FixKey =
  'tag' | 'language' | 'title' | 'displayTitle' | 'bookmarks' | 'fonts' | 'ocr' | 'altText' | 'tooltips';

/** Translated where it is shown. */
export const STATUS_LABEL: Readonly<Record<CheckResult['status'], string>> = {
  ok: french('Conforme'),
  warning: french('Attention'),
  info: french('Information'),
  fail: french('Non conforme'),
};
