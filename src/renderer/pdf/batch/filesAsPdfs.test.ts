import { expect, test, vi } from 'vitest';
import { filesAsPdfs } from './filesAsPdfs';

test('documents share a start of the office suite, and each is taken in its own time', async () => {
  const runs: string[] = [];
  const office = {
    converter: async () => 'libreoffice' as const,
    async convert(files: { name: string }[]) {
      runs.push(files.map(({ name }) => name).join(' '));
      return files.map(({ name }) =>
        name === 'b1.docx' ? new Error('« b1.docx » est protégé') : { name, bytes: new TextEncoder().encode(name) },
      );
    },
  };
  const names = ['a.pdf', ...Array.from({ length: 25 }, (_, index) => `b${index}.docx`), 'perdu.docx'];
  const read = vi.fn(async (index: number) => {
    const name = names[index] as string;
    if (name === 'perdu.docx') throw new Error('« perdu.docx » est introuvable');
    return { name, bytes: new TextEncoder().encode(name === 'a.pdf' ? '%PDF-1.7' : 'PK') };
  });
  const files = names.map(name => ({ name }));
  const take = filesAsPdfs({ office } as never, files, read, new AbortController().signal);
  const watch = { onStep: vi.fn() };

  expect((await take(0, watch)).name).toBe('a.pdf');
  expect(runs).toEqual([]);
  await expect(take(2, watch)).rejects.toThrow('« b1.docx » est protégé');
  const first = await take(1, watch);
  expect([first.name, new TextDecoder().decode(first.bytes)]).toEqual(['b0.pdf', 'b0.docx']);
  // The next ones are converted while these are worked on, and no others.
  await vi.waitUntil(() => runs.length === 2);
  expect(read).toHaveBeenCalledTimes(21);
  await expect(take(26, watch)).rejects.toThrow('« perdu.docx » est introuvable');
  expect(runs.map(run => run.split(' ').length)).toEqual([10, 10, 5]);
});
