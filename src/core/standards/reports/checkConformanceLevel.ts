import type { CheckedLevel } from '../../metadata/standard';
import type { Inspection } from '../inspection/inspection';
import { checkConformance, checkPdfALevel } from './checkPdfA';
import { checkPrintStandard } from './checkPrintStandard';
import { type ConformanceReport, type ConformanceTarget, isPdfA } from './conformance';

/** Measures a file, as it is, by what the user has chosen. */
export function checkConformanceLevel(seen: Inspection, target: ConformanceTarget): ConformanceReport {
  if (target === 'auto') return checkConformance(seen);
  return isPdfA(target)
    ? checkPdfALevel(seen, target.slice('A-'.length) as CheckedLevel)
    : checkPrintStandard(seen, target);
}
