import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { compileProgram, newAuthority, newMaker, sign, trust } from '../../../../../test/signedProgram';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';
import type { Call } from '../command';

testWith.windows('an installer is trusted when a known authority knows who has signed it, as it is', async () => {
  const folder = temporaryFolder();
  const unsigned = compileProgram(folder, '9.8.7');
  const [known, unknown] = [newAuthority('Autorité'), newAuthority('Autorité')];
  trust(known);
  const maker = newMaker('Éditeur', known);
  const valid = sign(unsigned, maker, known);
  const changed = readFileSync(valid);
  changed[0x1000] = ~(changed[0x1000] ?? 0);
  writeFileSync(join(folder, 'changed.exe'), changed);

  const { default: run } = await import('./signature');
  const judge = (file: string) => run({ option: () => file } as Partial<Call> as Call);
  expect(judge(valid)).toEqual({
    trusted: true,
    code: '0x00000000',
    publisher: 'Éditeur',
    subject: 'CN=Éditeur',
    version: '9.8.7',
    sessionEnds: false,
  });
  expect(judge(unsigned)).toMatchObject({ trusted: false, code: '0x800b0100' });
  expect(judge(join(folder, 'changed.exe'))).toMatchObject({ trusted: false, code: '0x80096010' });
  // It only has the name of the one that is known.
  expect(judge(sign(unsigned, newMaker('Éditeur', unknown), unknown))).toMatchObject({ trusted: false });
  // The maker's signature is there too, but does not count.
  const others = sign(unsigned, newMaker('Editeur', known), known);
  expect(judge(sign(others, maker, known, true))).toMatchObject({ trusted: true, publisher: 'Editeur' });
});
