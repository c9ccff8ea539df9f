import { AUTOFILL_LIST, useAutoFill } from '../../../state/autoFill';

/** One for all text fields of the page: each names it as its `list`. */
export function AutoFillList() {
  const { enabled, answers } = useAutoFill();
  return (
    <datalist id={AUTOFILL_LIST}>{enabled && answers.map(answer => <option key={answer} value={answer} />)}</datalist>
  );
}
