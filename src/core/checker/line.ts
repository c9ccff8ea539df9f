import { t } from '../i18n';
import type { CheckResult, FixKey } from './checkResult';
import { CATALOG, type CheckId } from './checks';

export function line(id: CheckId, status: CheckResult['status'], detail: string, fix?: FixKey): CheckResult {
  const { category, label } = CATALOG[id];
  return { id, category, label: t(label), status, detail, ...(fix && { fix }) };
}

/** A warning when something is wrong. */
export const judged = (id: CheckId, faults: number, fault: string, praise: string, fix?: FixKey) =>
  faults ? line(id, 'warning', fault, fix) : line(id, 'ok', praise);
