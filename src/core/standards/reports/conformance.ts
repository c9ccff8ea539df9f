import type { CheckResult } from '../../checker/checkResult';
import { t } from '../../i18n';
import {
  CHECKED_LEVELS,
  type CheckedLevel,
  PRINT_STANDARDS,
  type PrintStandard,
  STANDARD_INFO,
} from '../../metadata/standard';

/** What is said of a file in its present state. */
export interface ConformanceReport {
  /** What the file says that it is, such as "PDF/A-2b". */
  declared?: string | undefined;
  /** What it really is; nothing when it doesn't keep to what was asked. */
  highest?: string | undefined;
  results: CheckResult[];
  /** Absent when the check looked for the highest level of PDF/A by itself. */
  target?: string;
}

export type CheckedStandard = Exclude<PrintStandard, 'USPTO'>;
export type ConformanceTarget = 'auto' | `A-${CheckedLevel}` | CheckedStandard;

export const CONFORMANCE_TARGETS: readonly ConformanceTarget[] = [
  'auto',
  ...CHECKED_LEVELS.map(level => `A-${level}` as const),
  ...PRINT_STANDARDS.filter(standard => standard !== 'USPTO'),
];

export function targetLabel(target: ConformanceTarget): string {
  if (target === 'auto') return t('PDF/A (niveau le plus élevé atteint)');
  return isPdfA(target) ? `PDF/${target}` : STANDARD_INFO[target].label;
}

export const isPdfA = (target: ConformanceTarget): target is `A-${CheckedLevel}` => target.startsWith('A-');
