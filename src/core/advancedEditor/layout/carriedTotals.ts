// A ledger carries its totals from page to page: « À reporter » ends the rows of one, « Report » begins those of the next.
import type { TextBlock } from '../../text/lines/textBlocks';
import type { PageGeom } from './boxObjects';
import { extentsAt } from './pushes';

const SUM = String.raw`^\W*(?:(?:(?:sous-?\s?)?tota(?:l|ux)|soldes?|sommes?|montants?|balance|saldo|summe|suma)\s+)?`;
const FORWARD = new RegExp(
  String.raw`${SUM}(?:[àa] reporter|carried (?:forward|over|down)|c\/f(?:wd)?|übertrag|zu übertragen|y sigue)(?!\p{L})`,
  'iu',
);
const BROUGHT = new RegExp(
  String.raw`${SUM}(?:reports?|reportée?s?|brought (?:forward|over|down)|b\/f(?:wd)?|übertrag|vortrag|anterior)(?!\p{L})`,
  'iu',
);
const AMOUNT = /^\D{0,3}\d[\d\s.,'’]*\D{0,4}$/u;

/** In points. */
const SAME_LINE = 3;

const hasTotal = (words: RegExp, row: readonly string[]) =>
  row.some(text => words.test(text)) && row.some(text => AMOUNT.test(text.trim()));

export const isForward = (row: readonly string[]) => hasTotal(FORWARD, row);
export const isBrought = (row: readonly string[]) => hasTotal(BROUGHT, row);

/** The texts of such rows, by their keys. */
function rowsWith(words: RegExp, blocks: readonly TextBlock[], { rotation }: PageGeom): ReadonlySet<string> {
  const baseOf = ({ bbox }: TextBlock) => extentsAt(bbox, rotation).perp[0];
  const labels = blocks.filter(({ flowText }) => words.test(flowText));
  return new Set(
    labels.flatMap(label => {
      const row = blocks.filter(block => Math.abs(baseOf(block) - baseOf(label)) < SAME_LINE);
      const texts = row.map(({ flowText }) => flowText);
      return hasTotal(words, texts) ? row.map(({ key }) => key) : [];
    }),
  );
}

/** With which the rows of a page end. */
export const forwardRows = (blocks: readonly TextBlock[], geom: PageGeom) => rowsWith(FORWARD, blocks, geom);

/** With which they begin. */
export const broughtRows = (blocks: readonly TextBlock[], geom: PageGeom) => rowsWith(BROUGHT, blocks, geom);
