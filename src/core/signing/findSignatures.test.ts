import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { joinBytes } from '../../shared/joinBytes';
import { findSignatures } from './findSignatures';

test('a forged file can’t hold the program up for hours by thousands of signatures', async () => {
  const forged = joinBytes([handmade('A'), Buffer.from('/ByteRange [0 9 19 99]'.repeat(2000))]);
  await expect(findSignatures(forged)).rejects.toThrow('trop de signatures');
});
