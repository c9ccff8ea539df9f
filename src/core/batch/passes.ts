import { activeInOrder, type BatchCommand, BUILD_COMMANDS, type BuildCommand, isBuild, type StepCommand } from './plan';

/** One build of a file: what is done to its pages, then to the document that comes out. */
export interface BuildPass {
  kind: 'build';
  /** In the order of `BUILD_COMMANDS`. */
  commands: BuildCommand[];
  steps: StepCommand[];
}

/** `pictures` makes the pages anew, as their pictures or in layers. */
export type Pass = BuildPass | { kind: 'pictures' };

const SHRINKING: readonly StepCommand[] = ['sanitize', 'optimize'];

const newPass = (): BuildPass => ({ kind: 'build', commands: [], steps: [] });
/** It only writes the file anew. */
export const EMPTY_PASS: Readonly<BuildPass> = newPass();

/**
 * How often a file is built to have all of this done in the user's order: as seldom as that allows. The last pass is
 * always a build: it also gives the file its standard, its protection and the like.
 */
export function passesOf(
  order: readonly string[] | null | undefined,
  active: ReadonlySet<BatchCommand>,
  pictures?: 'pdfimage' | 'mrc',
): Pass[] {
  let pass = newPass();
  const builds = [pass];
  for (const command of activeInOrder(order, active)) {
    if (!isBuild(command)) {
      pass.steps.push(command);
      continue;
    }
    const last = pass.commands.at(-1);
    const follows = !last || BUILD_COMMANDS.indexOf(last) < BUILD_COMMANDS.indexOf(command);
    if (pass.steps.length > 0 || !follows) {
      pass = newPass();
      builds.push(pass);
    }
    pass.commands.push(command);
  }
  if (!pictures) return builds;
  // What only cleans and shrinks the document comes after its new pages, unless these are as small as they get.
  const isLight = pictures === 'mrc';
  const kept = isLight ? pass.steps.length : pass.steps.findLastIndex(step => !SHRINKING.includes(step)) + 1;
  const after = { ...newPass(), steps: pass.steps.splice(kept) };
  const isIdle = builds.length === 1 && pass.commands.length + pass.steps.length === 0;
  return [...(isIdle ? [] : builds), { kind: 'pictures' }, after];
}

/** What is found or drawn by the places that the pages have in their file. */
const PLACED: readonly BuildCommand[] = ['ocr', 'redact', 'applyMarks'];

/**
 * Pages make room for a header as soon as the file is opened for it: what needs them as they were before gets a pass of its
 * own. So does the preparation of scans.
 */
export const withRoomFirst = (passes: readonly Pass[], isPrepared: boolean): Pass[] =>
  passes.flatMap((pass, index) => {
    if (pass.kind !== 'build' || !pass.commands.includes('headerFooter')) return pass;
    const placed = pass.commands.filter(command => PLACED.includes(command));
    if (placed.length === 0 && !(isPrepared && index === 0)) return pass;
    const others = pass.commands.filter(command => !PLACED.includes(command));
    return [
      { ...newPass(), commands: placed },
      { ...pass, commands: others },
    ];
  });
