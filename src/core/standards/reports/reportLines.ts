import type { CheckResult } from '../../checker/checkResult';
import { french, t } from '../../i18n';
import type { LineId } from '../rules/lines';
import type { Finding } from '../rules/rule';
import type { ConformanceReport } from './conformance';

/** Whoever shows it translates it. */
export const CATEGORY = french('Document');

export const result = (id: string, label: string, status: CheckResult['status'], detail: string): CheckResult => ({
  id,
  category: CATEGORY,
  label,
  status,
  detail,
});

export interface Line {
  id: LineId;
  label: string;
  /** What is said when nothing is broken. */
  kept: string;
  /** What is said in place of the single findings. */
  broken?: string | false | undefined;
  /** What is said before them. */
  before?: string | false | undefined;
}

export function lineOf({ id, label, kept, broken, before }: Line, findings: readonly Finding[]): CheckResult {
  const own = findings.filter(({ line }) => line === id);
  if (own.length === 0) return result(id, label, 'ok', kept);
  const isSure = own.some(({ isDoubtful }) => !isDoubtful);
  return result(id, label, isSure ? 'fail' : 'warning', broken || [before, textOf(own)].filter(Boolean).join(' '));
}

const textOf = (findings: readonly Finding[]) => [...new Set(findings.map(({ text }) => text))].join(' ');

/** The names of lines that are only shown when something is wrong there. */
const OTHERS: Partial<Record<LineId, () => string>> = {
  file: () => t('Structure du fichier'),
  version: () => t('Version du format PDF'),
  colors: () => t('Couleurs'),
  content: () => t('Contenu des pages'),
  transparency: () => t('Transparence'),
  layers: () => t('Calques'),
  attachments: () => t('Pièces jointes'),
  language: () => t('Langue'),
};

/** All that is broken beside the lines that a report has anyway. */
export function otherLines(shown: readonly CheckResult[], findings: readonly Finding[]): CheckResult[] {
  const known = new Set(shown.map(({ id }) => id));
  const ids = [...new Set(findings.map(({ line }) => line))].filter(id => !known.has(id));
  return ids.map(id => lineOf({ id, label: OTHERS[id]?.() ?? t('Autres points'), kept: '' }, findings));
}

export const differsFrom = (label: string, declared: string | undefined) =>
  declared && declared.toLowerCase() !== label.toLowerCase() ? t(' (déclaré : {declared})', { declared }) : '';

/** The line that closes the report about a chosen standard. */
const verdict = (label: string, isMet: boolean, declared: string | undefined): CheckResult =>
  result(
    'level',
    t('Niveau {label}', { label }),
    isMet ? 'ok' : 'fail',
    isMet
      ? t('Conforme à {label} d’après ces contrôles{x}. Pour une validation complète, utilisez un validateur dédié.', {
          label,
          x: differsFrom(label, declared),
        })
      : t('Pas conforme à {label} en l’état : voir les points non conformes ci-dessus.', { label }),
  );

/** A report about one standard, whose lines tell whether it is kept. */
export function reportOn(
  label: string,
  declared: string | undefined,
  results: readonly CheckResult[],
): ConformanceReport {
  const isMet = results.every(({ status }) => status !== 'fail');
  return {
    declared,
    highest: isMet ? label : undefined,
    results: [...results, verdict(label, isMet, declared)],
    target: label,
  };
}
