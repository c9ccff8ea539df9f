import {
  activeInOrder,
  type BatchCommand,
  BUILD_COMMANDS,
  type BuildCommand,
  type DocumentCommand,
  isBuild,
} from './batchCommands';

/** One build of a file: what is done to its pages, then to the document that comes out. */
export interface BuildPass {
  kind: 'build';
  /** In the order of `BUILD_COMMANDS`. */
  pageCommands: BuildCommand[];
  documentCommands: DocumentCommand[];
}

/** `pictures` makes the pages anew, as their pictures or in layers. */
export type Pass = BuildPass | { kind: 'pictures' };

const SHRINKING: readonly DocumentCommand[] = ['sanitize', 'optimize'];

const newPass = (): BuildPass => ({ kind: 'build', pageCommands: [], documentCommands: [] });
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
      pass.documentCommands.push(command);
      continue;
    }
    const last = pass.pageCommands.at(-1);
    const follows = !last || BUILD_COMMANDS.indexOf(last) < BUILD_COMMANDS.indexOf(command);
    if (pass.documentCommands.length > 0 || !follows) {
      pass = newPass();
      builds.push(pass);
    }
    pass.pageCommands.push(command);
  }
  if (!pictures) return builds;
  // What only cleans and shrinks the document comes after its new pages, unless these are as small as they get.
  const isLight = pictures === 'mrc';
  const kept = isLight
    ? pass.documentCommands.length
    : pass.documentCommands.findLastIndex(step => !SHRINKING.includes(step)) + 1;
  const after = { ...newPass(), documentCommands: pass.documentCommands.splice(kept) };
  const isIdle = builds.length === 1 && pass.pageCommands.length + pass.documentCommands.length === 0;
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
    if (pass.kind !== 'build' || !pass.pageCommands.includes('headerFooter')) return pass;
    const placed = pass.pageCommands.filter(command => PLACED.includes(command));
    if (placed.length === 0 && !(isPrepared && index === 0)) return pass;
    const others = pass.pageCommands.filter(command => !PLACED.includes(command));
    return [
      { ...newPass(), pageCommands: placed },
      { ...pass, pageCommands: others },
    ];
  });
