import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, describe, expect, test } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { interruptedRewrites } from './interruptedRewrites';
import { offerCopies } from './offerCopies';

const OLD = 'the old content';
const NEW = 'the new content, a longer one';

const profile = temporaryProfile();

let file: string;
let copy: string;
let shell: FakeShell;

/** The program has ended while it wrote the new content over the old one. */
beforeEach(async () => {
  file = join(temporaryFolder(), 'Documents', 'rapport.pdf');
  copy = join(profile, 'copie.pdf');
  rmSync(join(profile, 'reecritures-en-cours.json'), { force: true });
  mkdirSync(dirname(file));
  writeFileSync(file, 'the new con');
  writeFileSync(copy, OLD);
  const rewrites = interruptedRewrites(profile);
  rewrites.add(file, copy);
  await rewrites.begin(copy, [new TextEncoder().encode(NEW)]);
  shell = new FakeShell();
});

/** Starts the program; says what was asked, what the file holds, and whether the copy and the next question remain. */
async function start(...presses: string[]) {
  shell.dialogs.presses.push(...presses);
  await offerCopies(shell.dialogs, shell.createWindow({ bounds: { x: 0, y: 0, width: 800, height: 600 } }));
  const questions = shell.dialogs.boxes.splice(0).map(({ message }) => message);
  const content = existsSync(file) && readFileSync(file, 'utf8');
  return { questions, content, copy: existsSync(copy), again: interruptedRewrites(profile).list().length > 0 };
}
const QUESTION = '« rapport.pdf » est sans doute incomplet : son dernier enregistrement ne s’est pas terminé.';

test.each([
  ['Rétablir la copie', { content: OLD, copy: false, again: false }],
  ['Garder le fichier', { content: 'the new con', copy: true, again: false }],
  ['Plus tard', { content: 'the new con', copy: true, again: true }],
])('%s', async (button, expected) => {
  expect(await start(button)).toEqual({ questions: [QUESTION], ...expected });
});

test('of two copies of a file, the first is offered; once it is put back, the other is of no more use', async () => {
  const later = join(profile, 'copie 2.pdf');
  writeFileSync(later, 'the n');
  const rewrites = interruptedRewrites(profile);
  rewrites.add(file, later);
  await rewrites.begin(later, [Buffer.from(NEW)]);
  expect(await start('Rétablir la copie')).toEqual({ questions: [QUESTION], content: OLD, copy: false, again: false });
});

test('a copy that can’t be put back is offered again', async () => {
  rmSync(dirname(file), { recursive: true });
  const { questions, ...left } = await start('Rétablir la copie', 'OK');
  expect(questions).toEqual([QUESTION, expect.stringContaining('est introuvable')]);
  expect(left).toEqual({ content: false, copy: true, again: true });
});

describe('a whole file asks nothing', () => {
  test.each([
    ['written to the end', () => writeFileSync(file, NEW), NEW],
    ['not yet begun', () => writeFileSync(file, OLD), OLD],
    ['put back, its copy just removed', () => rmSync(copy), 'the new con'],
    [
      'ended while it was copied',
      () => {
        interruptedRewrites(profile).remove(copy);
        interruptedRewrites(profile).add(file, copy);
      },
      'the new con',
    ],
  ])('%s', async (_what, end, content) => {
    end();
    expect(await start()).toEqual({ questions: [], content, copy: false, again: false });
  });
});
