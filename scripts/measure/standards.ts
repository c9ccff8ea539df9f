// Compares the verdicts of our own check with the right ones, for test files that show one clause each.
//   npm run measure -- standards FOLDER [--clause 6.2.11] [--level 2b] [--files]
// FOLDER has a table `expected.tsv`: path, verdict, clause and level. Files with a wrong verdict are listed with `--files`.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import type { Standard } from '../../src/core/metadata/standard';
import { openedEncryption, openPdf } from '../../src/core/pdf/openPdf';
import { findBroken } from '../../src/core/standards/findBroken';
import { inspect } from '../../src/core/standards/inspection/inspection';
import { plugTextSources } from './files';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { clause: { type: 'string' }, level: { type: 'string' }, files: { type: 'boolean' } },
});
const [folder = '.'] = positionals;
plugTextSources();

/**
 * A file is `missed` if it breaks its standard and nothing is found, and `refused` if it is valid
 * and something is found.
 */
interface Tally {
  right: number;
  missed: number;
  refused: number;
}
const byLevel = new Map<string, Tally>();
const byClause = new Map<string, Tally>();
const count = (tallies: Map<string, Tally>, key: string, what: keyof Tally) => {
  const tally = tallies.get(key) ?? { right: 0, missed: 0, refused: 0 };
  tally[what]++;
  tallies.set(key, tally);
};

/**
 * An empty list means that the file passes. An error while opening or inspecting becomes a finding
 * too, so such a file counts as broken and the run goes on.
 */
async function findingsOf(path: string, standard: Standard) {
  const file = new Uint8Array(readFileSync(path));
  try {
    const doc = await openPdf(file);
    const found = findBroken(inspect(doc, { file, isEncrypted: !!openedEncryption(doc) }), standard);
    // Doubtful findings don't count against a file.
    return found.filter(finding => !finding.isDoubtful).map(({ clause, text }) => `${clause} ${text}`);
  } catch (error) {
    return [`can't be checked: ${(error as Error).stack?.split('\n').slice(0, 3).join(' ')}`];
  }
}

/**
 * The first line holds the headings. Without `trim`, a line break at the end would make one more,
 * empty row.
 */
const [, ...rows] = readFileSync(join(folder, 'expected.tsv'), 'utf8').trim().split('\n');
for (const row of rows) {
  const [path = '', expected, clause = '', level = ''] = row.split('\t');
  // The added dot keeps to whole numbers: `6.2` asks for 6.2 and 6.2.11, but not for 6.20.
  const isAsked = values.clause === undefined || clause === values.clause || clause.startsWith(`${values.clause}.`);
  if (!isAsked || (values.level && level !== values.level)) continue;
  // `2b` becomes `A-2b`.
  const standard = level === 'ua1' ? 'UA-1' : (`A-${level}` as Standard);
  const found = await findingsOf(join(folder, path), standard);
  // Right means nothing found in a valid file, or something found in any other. Which clause the
  // finding names plays no part.
  const isRight = (found.length === 0) === (expected === 'valid');
  const verdict = isRight ? 'right' : expected === 'valid' ? 'refused' : 'missed';
  count(byLevel, level, verdict);
  count(byClause, `${level} ${clause}`, verdict);
  if (values.files && !isRight) console.log(`${verdict}\t${level}\t${path}\t${found.slice(0, 3).join(' | ')}`);
}
console.table(Object.fromEntries(byLevel));
// Clauses without a wrong verdict are left out, while the table by level shows all that were
// counted.
console.table(Object.fromEntries([...byClause].filter(([, { missed, refused }]) => missed + refused > 0)));
