import type { Point } from '../../geometry/geometry';
import type { OldBlock } from './letters/oldBlock';
import type { BlockPlan } from './planBlock';

/** Enters in a plan what becomes of the lines that its block had. Stretches of lines end before `to`. */
export class OldLines {
  constructor(
    private readonly plan: BlockPlan,
    private readonly block: OldBlock,
  ) {}

  private underlinesIn(index: number) {
    const letters = this.block.letters[index] ?? [];
    return [...new Set(letters.flatMap(letter => this.plan.underlined.get(letter) ?? []))];
  }

  leave(from: number, to: number) {
    const { gone, erased } = this.plan;
    gone.push(...this.block.lines.slice(from, to).flatMap(line => line.runs));
    for (let index = from; index < to; index++) erased.push(...this.underlinesIn(index).map(({ drawn }) => drawn));
  }

  /** Their texts stay, and begin by `later` letters later. */
  keep(from: number, to: number, down: number, later = 0) {
    const { lines, flow } = this.block;
    for (const [index, line] of lines.slice(from, to).entries())
      this.plan.kept.push({ line, at: (flow.starts[from + index] as number) + later, down });
  }

  move(from: number, to: number, down: number, later = 0) {
    this.keep(from, to, down, later);
    const { offset, style } = this.plan;
    const by: Point = [offset[0] - style.n[0] * down, offset[1] - style.n[1] * down];
    if (Math.hypot(...by) < 0.0001) return;
    this.leave(from, to);
    for (const [index, line] of this.block.lines.slice(from, to).entries())
      this.plan.moved.push({ line, by, underlines: this.underlinesIn(from + index) });
  }

  /** Those that would stay as they are, in their places. */
  writeAnew(from: number, to: number) {
    const gone = new Set(this.plan.gone);
    for (const [index, line] of this.block.lines.entries()) {
      if (index < from || index >= to || gone.has(line.runs[0])) continue;
      this.leave(index, index + 1);
      this.plan.moved.push({ line, by: [0, 0], underlines: this.underlinesIn(index) });
    }
  }
}
