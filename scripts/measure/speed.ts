// How long the program makes its user wait, beside the bare engine or the best tool for the same work.
//   npm run measure -- speed [--rounds 5] [ROW…]
import { parseArgs } from 'node:util';
import type { Contest, Row, Task } from './speed/row';

/** Each loads its code only when its turn has come. */
const ROWS: Record<string, () => Promise<Row>> = {
  // The keys are the names that the command line accepts, and their order here is the order of the
  // table. Where several rows share a module, it is loaded once and each takes its own export.
  warmStart: async () => (await import('./speed/starts')).warmStart,
  firstStart: async () => (await import('./speed/starts')).firstStart,
  firstPageLong: async () => (await import('./speed/firstPage')).firstPageLong,
  firstPageHeavy: async () => (await import('./speed/firstPage')).firstPageHeavy,
  firstPageShort: async () => (await import('./speed/firstPage')).firstPageShort,
  firstSearch: async () => (await import('./speed/search')).firstSearch,
  memoryAfterSearches: async () => (await import('./speed/search')).memoryAfterSearches,
  searchScans: async () => (await import('./speed/search')).searchScans,
  formTyping: async () => (await import('./speed/formTyping')).formTyping,
  formKeys: async () => (await import('./speed/formTyping')).formKeys,
  advancedEditor: async () => (await import('./speed/advancedEditor')).advancedEditor,
  split: async () => (await import('./speed/split')).split,
  combine: async () => (await import('./speed/combine')).combine,
  allText: async () => (await import('./speed/allText')).allText,
  redact500: async () => (await import('./speed/redact500')).redact500,
  flattenLayers: async () => (await import('./speed/flattenLayers')).flattenLayers,
  commentsFdf: async () => (await import('./speed/commentsFdf')).commentsFdf,
  levelMemory: async () => (await import('./speed/levelMemory')).levelPages,
  clean: async () => (await import('./speed/clean')).clean,
  checkStandard: async () => (await import('./speed/standards')).checkStandard,
  archiveCopy: async () => (await import('./speed/standards')).archiveCopy,
  exportText: async () => (await import('./speed/exports')).exportText,
  exportWord: async () => (await import('./speed/exports')).exportWord,
  compareVersions: async () => (await import('./speed/comparison')).compareVersions,
  batch: async () => (await import('./speed/batch')).batch,
  levelMemoryOfCore: async () => (await import('./speed/levelMemory')).levelCore,
  levelMemoryOfBrowser: async () => (await import('./speed/levelMemory')).levelBrowser,
};
/** What rows run in a process of its own: `runTask`. */
const TASKS: Record<string, () => Promise<Task>> = {
  // The keys are what callers give to `runTask` as text, so renaming one here means changing it
  // there too; the compiler doesn't connect them.
  splitHere: async () => (await import('./speed/split')).splitHere,
  readAllTextHere: async () => (await import('./speed/allText')).readAllTextHere,
  redactHere: async () => (await import('./speed/redact500')).redactHere,
  cleanHere: async () => (await import('./speed/clean')).cleanHere,
  checkHere: async () => (await import('./speed/standards')).checkHere,
  archiveHere: async () => (await import('./speed/standards')).archiveHere,
  // Here the key and the export have different names, and callers must use the key.
  exportHere: async () => (await import('./speed/exports')).exportTimed,
  compareHere: async () => (await import('./speed/comparison')).compareHere,
  combineHere: async () => (await import('./speed/combine')).combineHere,
  flattenLayersHere: async () => (await import('./speed/flattenLayers')).flattenLayersHere,
  commentsAsFdf: async () => (await import('./speed/commentsFdf')).commentsAsFdf,
  commentsSaved: async () => (await import('./speed/commentsFdf')).commentsSaved,
};

/**
 * Holds only where neither `--rounds` nor the row itself gives a number.
 */
const ROUNDS = 5;

/**
 * In a process started for a task, the result goes to standard output as one line of JSON, so a
 * task must not print anything there itself.
 */
const [first, task = '', ...taskArguments] = process.argv.slice(2);
if (first === '--task') console.log(JSON.stringify(await (await TASKS[task]?.())?.(...taskArguments)));
else await printTable();

async function printTable() {
  const { values, positionals } = parseArgs({ allowPositionals: true, options: { rounds: { type: 'string' } } });
  // Checked before the first row starts, so that a mistyped name doesn't show up only after
  // minutes of measuring.
  const unknown = positionals.filter(name => !ROWS[name]);
  if (unknown.length) throw new Error(`No such row: ${unknown.join(', ')}. There are ${Object.keys(ROWS).join(', ')}.`);
  console.log('| work | peer | ours | theirs | ratio | goal |\n| --- | --- | --- | --- | --- | --- |');
  // Rows run in the order of `ROWS`, whatever the order of the names given; without names all of
  // them run.
  for (const [name, load] of Object.entries(ROWS)) {
    if (positionals.length && !positionals.includes(name)) continue;
    const row = await load();
    const contest = await row.start();
    try {
      // A `--rounds` that is 0 or no number falls through to the row's own value, and then to the
      // default.
      const { ours, theirs } = await compare(contest, Number(values.rounds) || row.rounds || ROUNDS);
      // Below 1 means that ours needs less: 300 against 400 gives 0.75. The row's goal is printed
      // beside it but isn't enforced.
      const ratio = (middle(ours) / middle(theirs)).toFixed(2);
      // The lists come sorted from `compare`, so their first and last entries are the lowest and
      // highest figures.
      const figures = [ours, theirs].map(list => `${middle(list)} (${list[0]} to ${list.at(-1)}) ${row.unit}`);
      console.log(`| ${[row.work, row.peer, ...figures, ratio, row.goal].join(' | ')} |`);
    } finally {
      // Runs after an error as well, so that browsers and temporary files don't stay behind. The
      // error itself isn't caught and ends the table.
      await contest.stop?.();
    }
  }
}

/** All figures of both, the lowest first. A first round only warms up disk and system. */
async function compare({ ours, theirs }: Contest, rounds: number) {
  const found = { ours: [] as number[], theirs: [] as number[] };
  // Counts up to and including `rounds`: 5 means six runs of each side, of which round 0 is thrown
  // away. The two sides of a round never overlap, because the values of an object literal are
  // awaited in the order they are written.
  for (let round = 0; round <= rounds; round++) {
    // By turns, so that neither always finds the machine as the other has left it.
    const figures =
      round % 2 ? { theirs: await theirs(), ours: await ours() } : { ours: await ours(), theirs: await theirs() };
    if (round) for (const who of ['ours', 'theirs'] as const) found[who].push(Math.round(figures[who]));
  }
  // `middle` and the range in the table rely on this order. Without the comparing function,
  // numbers would be sorted as text, with 1000 before 200.
  for (const list of Object.values(found)) list.sort((a, b) => a - b);
  return found;
}

/**
 * Expects a sorted list. Of five figures it takes the third, of four the higher of the middle two,
 * and an empty list gives NaN.
 */
function middle(sorted: number[]) {
  return sorted[sorted.length >> 1] ?? Number.NaN;
}
