// Copies the icons that the code names from the published set, whose 20,000 files are not worth installing.
import { execSync } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const PACKAGE = '@fluentui/svg-icons@1.1.343';
const folder = fileURLToPath(new URL('../src/renderer/icons', import.meta.url));

/**
 * The lookarounds demand single quotes but leave them out of the match, so 'add_24_regular' gives
 * add_24_regular. A name in double quotes or put together at run time isn't found.
 */
const names = readdirSync(folder)
  .filter(name => /\.tsx?$/.test(name))
  .flatMap(name => readFileSync(join(folder, name), 'utf8').match(/(?<=')\w+_\d+_(regular|filled)(?=')/g) ?? []);

const download = mkdtempSync(join(tmpdir(), 'ostrel-icons-'));
try {
  const archive = execSync(`npm pack --silent ${PACKAGE}`, { cwd: download, encoding: 'utf8' }).trim();
  execSync(`tar -xzf ${archive}`, { cwd: download });
  // Sorting keeps the written order the same whichever source file names an icon first, and a name
  // found twice ends up as one key.
  const drawings = Object.fromEntries(names.sort().map(name => [name, outlineOf(name)]));
  // Reached only once every outline was found, so a missing or unfit icon leaves the former
  // drawings.json as it was.
  writeFileSync(join(folder, 'drawings.json'), `${JSON.stringify(drawings, null, 2)}\n`);
} finally {
  rmSync(download, { recursive: true });
}

/** @param {string} name */
function outlineOf(name) {
  const file = join(download, 'package/icons', `${name}.svg`);
  if (!existsSync(file)) throw new Error(`${PACKAGE} has no icon ${name}.`);
  const outline = /^<svg[^>]*><path d="([^"]+)"\/><\/svg>$/.exec(readFileSync(file, 'utf8').trim())?.[1];
  if (!outline) throw new Error(`${name} is more than one plain path: choose another icon.`);
  return outline;
}
