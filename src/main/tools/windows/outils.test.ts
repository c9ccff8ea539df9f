import { expect } from 'vitest';
import { testWith } from '../../../../test/testWith';
import { runWindowsTool } from '../../../../test/windowsTool';

testWith.windows('a command that is not there says so', async () => {
  expect(await runWindowsTool('inconnu')).toMatchObject({ code: 1, data: { error: 'Commande inconnue : inconnu' } });
});
