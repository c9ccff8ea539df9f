import { joinBytes } from '../../shared/joinBytes';
import { type ContentOp, isName } from '../content/operands';
import { parseContent } from '../content/parseContent';
import { CONSTRUCTING, PAINTING } from '../content/paths';
import { latin1, latin1Bytes } from '../pdf/strings';
import { showsText } from '../text/glyphs/holdsText';
import { isQuiet, settleStates } from '../text/rewriting/settleStates';
import { findMarks } from './findMarks';
import type { Verdict } from './settledGroups';

export interface CutContent {
  /** Absent when no layer of it is final. */
  data?: Uint8Array<ArrayBuffer>;
  hasLost: boolean;
  /** What the hidden layers held, but for their lines and areas; empty without letters. */
  lostText: Uint8Array;
}

/**
 * Cuts whole layers out of content, as plans have them: each by itself, with nothing in it that what follows needs but
 * colours and lines. Nothing when it is not as simple as that, and has to be read in full.
 */
export function cutLayers(data: Uint8Array, verdictBy: (name: string) => Verdict): CutContent | undefined {
  const left = new Remainder(data);
  const lostText: Uint8Array[] = [];
  let hasLost = false;
  const open: { verdict: Verdict; isLayer: boolean }[] = [];
  let hiddenFrom: { level: number; start: number; end: number } | undefined;

  for (const { opens, layer, start, end } of findMarks(data)) {
    if (opens) {
      const verdict = layer === undefined ? undefined : verdictBy(layer);
      if (verdict === false && !hiddenFrom) {
        // What other marks around it say of it has to go too.
        if (open.some(({ isLayer }) => !isLayer)) return undefined;
        hiddenFrom = { level: open.length, start, end };
      }
      open.push({ verdict, isLayer: layer !== undefined });
      if (verdict && !hiddenFrom) left.cut(start, end);
      continue;
    }
    const closed = open.pop();
    if (hiddenFrom?.level === open.length && closed) {
      const inside = data.subarray(hiddenFrom.end, start);
      const ops = parseContent(inside);
      const states = statesLeft(inside, ops);
      if (states === undefined || !left.cut(hiddenFrom.start, end, states)) return undefined;
      hasLost ||= ops.some(op => !isQuiet(op));
      if (ops.some(showsText)) lostText.push(...withoutLines(inside, ops));
      hiddenFrom = undefined;
    } else if (closed?.verdict && !hiddenFrom) left.cut(start, end);
  }
  if (hiddenFrom) return undefined;
  const rest = left.end();
  return { ...(rest && { data: rest }), hasLost, lostText: joinBytes(lostText) };
}

/** What is left of content, moved together in one copy: a plan has so many marks that an array for each takes too long. */
class Remainder {
  private bytes: Uint8Array<ArrayBuffer> | undefined;
  private length = 0;
  private copied = 0;

  constructor(private readonly data: Uint8Array) {}

  /** False when what takes the place of the part is longer than that. */
  cut(start: number, end: number, by = ''): boolean {
    this.bytes ??= this.data.slice();
    this.moveUpTo(start);
    if (this.length + by.length + 2 > end) return false;
    this.bytes[this.length++] = BLANK;
    if (by) {
      this.bytes.set(latin1Bytes(`${by} `), this.length);
      this.length += by.length + 1;
    }
    this.copied = end;
    return true;
  }

  /** The content without what was cut; nothing when all of it is left. */
  end() {
    if (!this.bytes) return undefined;
    this.moveUpTo(this.data.length);
    return this.bytes.slice(0, this.length);
  }

  private moveUpTo(end: number) {
    this.bytes?.copyWithin(this.length, this.copied, end);
    this.length += end - this.copied;
  }
}

const BLANK = 32;
const SPACE = Uint8Array.of(BLANK);

const withoutLines = (data: Uint8Array, ops: readonly ContentOp[]) =>
  ops.flatMap(({ op, start, end }) =>
    CONSTRUCTING.has(op) || PAINTING.has(op) || op === 'BI' ? [] : [data.subarray(start, end), SPACE],
  );

const GOES_IN_TEXT = new Set(['Td', 'Tm', 'T*', 'Tj', 'TJ', "'"]);
const GOES = new Set(['Do', 'sh', 'BI', 'BMC', 'BDC', 'EMC', 'MP', 'DP']);

/** The settings that hold on after these operations; undefined where more does. */
function statesLeft(data: Uint8Array, ops: readonly ContentOp[]): string | undefined {
  const settings: ContentOp[] = [];
  let depth = 0;
  let inText = false;
  let hasFont = false;
  for (const operation of ops) {
    const { op, args } = operation;
    if (op === 'q') depth++;
    else if (op === 'Q') depth--;
    else if (op === 'BT' || op === 'ET') {
      if (inText === (op === 'BT')) return undefined;
      inText = !inText;
    }
    hasFont ||= op === 'Tf';
    if (depth < 0 || (showsText(operation) && !hasFont)) return undefined;
    if (depth > 0 || op === 'Q' || op === 'BT' || op === 'ET' || GOES.has(op) || PAINTING.has(op)) continue;
    if (inText && GOES_IN_TEXT.has(op)) continue;
    const isPath = CONSTRUCTING.has(op);
    if (op === 'W' || op === 'W*' || !isQuiet(operation)) return undefined;
    if (isPath) continue;
    // A pattern or a mask may hold what has to go.
    if (op === 'gs' || op === 'TD' || ((op === 'scn' || op === 'SCN') && args.some(isName))) return undefined;
    settings.push(operation);
  }
  if (depth || inText) return undefined;
  return settleStates(
    settings.map(({ op, args, start, end }) => ({ op, args, written: latin1(data.subarray(start, end)) })),
    false,
  );
}
