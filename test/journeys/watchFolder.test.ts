/*
 * Turns on folder watching in a running program, then takes away first the tab that was watching
 * and next the whole program while files are waiting. A second start with the same profile has to
 * finish the work. The lists of the output and treated folders then show whether a file was lost
 * or converted twice.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('each file that arrives is converted once, though its tab closes and the program is killed', async () => {
  const folder = temporaryFolder();
  const profile = join(folder, 'profile');
  for (const name of ['in', 'out', 'profile']) mkdirSync(join(folder, name));
  const results = () => readdirSync(join(folder, 'out')).sort();
  // The page text equals the file name, so the last check can tell from the text that each result
  // came from its own source.
  const arrive = (...names: string[]) => {
    for (const name of names) writeFileSync(join(folder, 'in', `${name}.pdf`), handmade(name));
  };
  // These two lie beside the watched folder, not in it, so they must not appear among the results.
  const opened = ['a.pdf', 'b.pdf'].map(name => join(folder, name));
  for (const path of opened) writeFileSync(path, handmade('Ouvert'));

  const program = await startProgram({ profile });
  const first = program.firstPage();
  const settings = { enabled: true, input: join(folder, 'in'), output: join(folder, 'out'), source: 'pdf' };
  // Browsers send the storage event only to other pages than the one that wrote the value, so this
  // page has to dispatch it itself.
  await first.evaluate(settings => {
    localStorage.setItem('ostrel.dossierSurveille', JSON.stringify(settings));
    dispatchEvent(new StorageEvent('storage', { key: 'ostrel.dossierSurveille' }));
  }, settings);
  arrive('Un');
  await first.getByText('« Un.pdf » converti en « Un.pdf »').first().waitFor();

  // The one that has watched so far shows the first of them.
  program.launch(opened);
  await program.pageShowing('Ouvert : b.pdf');
  await program.askToClose(first);
  await vi.waitFor(() => expect(program.pages()).not.toContain(first));
  const names = ['Deux', 'Trois', 'Quatre', 'Cinq', 'Six'];
  arrive(...names);
  // "Un" and at least two of the five are done by then, so at most three are left when the program
  // is cut off.
  await vi.waitFor(() => expect(results().length).toBeGreaterThan(2));
  await program.cutOff();

  await startProgram({ profile });
  const all = ['Un', ...names].map(name => `${name}.pdf`).sort();
  // The folder may not exist at first; the error that readdirSync then throws just makes waitFor
  // try again.
  await vi.waitFor(() => expect(readdirSync(join(folder, 'in', 'Traités')).sort()).toEqual(all));
  expect(results()).toEqual(all);
  for (const name of names)
    expect(pdfReaders(readFileSync(join(folder, 'out', `${name}.pdf`))).pages()).toEqual([name]);
});
