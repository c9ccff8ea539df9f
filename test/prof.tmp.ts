/*
 * Measures what it costs to build a document read from the command line, plain or decorated. It is
 * opened once, so every build of a run works on the same object.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from '../src/core/decorations/headerFooter';
import { DEFAULT_WATERMARK } from '../src/core/decorations/watermark';
import { openDocument } from './openDocument';

const [, , file, mode, turns = '5'] = process.argv;
const doc = await openDocument([new Uint8Array(readFileSync(file as string))]);
const headerFooter = { ...DEFAULT_HEADER_FOOTER, header: { ...EMPTY_BAND, left: '{bates}' } };
const both = { headerFooter, watermark: DEFAULT_WATERMARK };
for (let turn = 0; turn < Number(turns); turn++) {
  const cells = [];
  for (const [name, extras] of [
    ['bare', {}],
    ['both', both],
    ['anew', { ...both, headerFooter: { ...headerFooter, margin: 25 } }],
  ] as const) {
    // The mode "turns" builds all three variants in each turn. A variant's name builds that one
    // alone, and another word only prints blank lines.
    if (mode !== 'turns' && mode !== name) continue;
    const cpu = process.cpuUsage();
    const start = performance.now();
    const { bytes } = await doc.build(undefined, extras);
    if (name === 'both') writeFileSync('/tmp/decofile/big2.pdf', bytes);
    const used = process.cpuUsage(cpu);
    // Elapsed milliseconds, then processor time in brackets, counted in microseconds: 1500 and 500
    // give (2).
    cells.push(
      `${name} ${Math.round(performance.now() - start)} (${Math.round((used.user + used.system) / 1000)}) ${bytes.length}`,
    );
  }
  console.log(cells.join('  '));
}
