/*
 * Draws one result of the check with its mark, status and detail, and a button where a fix can be
 * offered. The button needs three things: a fix in the result, a handler from the parent and a
 * status other than `ok`.
 */
import './CheckLine.css';
import { useId } from 'react';
import { type CheckResult, type FixKey, STATUS_LABEL } from '../../../../core/checker/checkResult';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { LANGUAGES } from '../../properties/documentLanguages';
import { FIX_LABEL } from './fixes';

const MARKS: Readonly<Record<CheckResult['status'], string>> = { ok: '✓', warning: '!', info: 'i', fail: '✗' };

interface CheckLineProps {
  result: CheckResult;
  isBusy?: boolean;
  /** Without it, no line offers a correction. */
  onFix?(fix: FixKey): void;
}

/** One line of a report, in a list within a box of the class `check-lines`. */
export function CheckLine({ result, isBusy = false, onFix }: CheckLineProps) {
  const { label, status, detail, fix, language } = result;
  // Buttons of several lines can bear the same words; the description by this id tells a screen
  // reader which result each belongs to.
  const labelId = useId();
  // Where the result names a known language, the button shows that language, as « Allemand » for
  // `de-DE`; otherwise it shows the general label of the fix.
  return (
    <li className={`check-${status}`}>
      <span className="check-mark" aria-hidden>
        {MARKS[status]}
      </span>
      <div>
        <strong id={labelId}>{label}</strong> <span className="check-status">{t(STATUS_LABEL[status])}</span>
        <p>{detail}</p>
      </div>
      {fix && onFix && status !== 'ok' && (
        <Button disabled={isBusy} aria-describedby={labelId} onClick={() => onFix(fix)}>
          {LANGUAGES.find(({ value }) => language && value === language)?.label ?? FIX_LABEL[fix]}
        </Button>
      )}
    </li>
  );
}
