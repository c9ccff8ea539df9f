/** With the spaces or points that may part its digits: of amounts every three, of telephones and accounts any. */
const RUN = /\d+(?: \d+)+|\d{4,}/g;
const GROUPED = /^\d{1,3}(?: \d{3})+$/;
/** Amounts are shorter. */
const CODE_DIGITS = 9;

const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

/** Where a text has the long numbers of the query, however their digits are grouped. Undefined for a query without any. */
export function numberForms(query: string): RegExp | undefined {
  let [pattern, next, isNumber] = ['', 0, false];
  for (const { 0: run, index } of query.matchAll(RUN)) {
    const digits = run.replaceAll(' ', '');
    const isCode = digits.length >= CODE_DIGITS;
    if (!isCode && run !== digits && !GROUPED.test(run)) continue;
    const form = isCode ? Array.from(digits).join('[ .-]?') : digits.replace(/\B(?=(?:\d{3})+$)/g, "[ .']?");
    pattern += escaped(query.slice(next, index)) + form;
    next = index + run.length;
    isNumber = true;
  }
  return isNumber ? new RegExp(pattern + escaped(query.slice(next)), 'g') : undefined;
}
