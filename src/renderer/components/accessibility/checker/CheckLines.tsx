import { useId } from 'react';
import { type CheckResult, type FixKey, STATUS_LABEL } from '../../../../core/accessibility/checker/checkResult';
import { groupBy } from '../../../../shared/groupBy';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Heading } from '../../kit/Section';
import { categoryIcon } from './categoryIcon';
import { FIX_LABEL } from './fixes';

const MARKS: Readonly<Record<CheckResult['status'], string>> = { ok: '✓', warning: '!', info: 'i', fail: '✗' };

interface CheckLinesProps {
  results: readonly CheckResult[];
  isBusy: boolean;
  onFix(fix: FixKey): void;
}

/** By category, in the order in which they come. */
export const CheckLines = ({ results, ...rest }: CheckLinesProps) =>
  Array.from(
    groupBy(results, ({ category }) => category),
    ([category, lines]) => (
      <section key={category} className="check-lines">
        <Heading icon={categoryIcon(category)}>{t(category)}</Heading>
        <ul>
          {lines.map(result => (
            <CheckLine key={result.id} result={result} {...rest} />
          ))}
        </ul>
      </section>
    ),
  );

function CheckLine({ result, isBusy, onFix }: Omit<CheckLinesProps, 'results'> & { result: CheckResult }) {
  const { label, status, detail, fix } = result;
  const labelId = useId();
  return (
    <li className={`check-${status}`}>
      <span className="check-mark" aria-hidden>
        {MARKS[status]}
      </span>
      <div>
        <strong id={labelId}>{label}</strong> <span className="check-status">{t(STATUS_LABEL[status])}</span>
        <p>{detail}</p>
      </div>
      {fix && status !== 'ok' && (
        <Button disabled={isBusy} aria-describedby={labelId} onClick={() => onFix(fix)}>
          {FIX_LABEL[fix]}
        </Button>
      )}
    </li>
  );
}
