import { t } from '../i18n';
import type { CheckResult } from './checkResult';

/** Skipped checks stay in the list, as not asked for. */
export const applyCheckOptions = (results: readonly CheckResult[], skipped: ReadonlySet<string>): CheckResult[] =>
  results.map(result => {
    if (!skipped.has(result.id)) return result;
    const { fix: _, ...rest } = result;
    return { ...rest, status: 'info', detail: t('Contrôle non demandé (options du vérificateur).') };
  });

/** Asks for all results: a check that the user has skipped counts too. */
export const meetsPdfUa = (results: readonly CheckResult[]) => results.every(({ status }) => status !== 'fail');
