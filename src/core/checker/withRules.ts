import { groupBy } from '../../shared/groupBy';
import type { LineId } from '../standards/rules/lines';
import type { Finding } from '../standards/rules/rule';
import type { CheckResult, FixKey } from './checkResult';
import { CATALOG, type CheckId } from './checks';
import { line } from './line';

/** Where the lines of reports on standards have other names. What stands nowhere else is said of the tags as a whole. */
const CHECK_OF: Partial<Record<LineId, CheckId>> = {
  encryption: 'permissions',
  metadata: 'title',
  annotations: 'annotsTagged',
};

const FIXES: Partial<Record<CheckId, FixKey>> = {
  tagged: 'tag',
  untagged: 'tag',
  links: 'tag',
  annotAlt: 'tag',
  annotsTagged: 'tag',
  tabs: 'tag',
  tooltips: 'tooltips',
  altText: 'altText',
  language: 'language',
  displayTitle: 'displayTitle',
};

/** What the file says it is: that is still to be decided. */
const DECLARATION = '5';

/** Each rule of PDF/UA that is broken makes its line fail, in its own words where the line has seen nothing of it. */
export function withRules(results: readonly CheckResult[], findings: readonly Finding[]): CheckResult[] {
  const broken = groupBy(
    findings.filter(({ clause }) => clause !== DECLARATION),
    ({ line }) => checkOf(line),
  );
  const known = new Set(results.map(({ id }) => id));
  const added = [...broken.keys()].filter(id => !known.has(id)).map(id => line(id, 'ok', ''));
  return [...results, ...added].map(result => {
    const id = result.id as CheckId;
    const found = broken.get(id);
    if (!found || result.status === 'fail') return result;
    const detail = [...new Set(found.map(({ text }) => text))].join(' ');
    if (found.every(({ isDoubtful }) => isDoubtful)) return { ...result, status: 'warning', detail };
    const fix = result.fix ?? FIXES[id];
    return { ...result, status: 'fail', detail, ...(fix && { fix }) };
  });
}

const checkOf = (line: LineId): CheckId => CHECK_OF[line] ?? (line in CATALOG ? (line as CheckId) : 'tagged');
