import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';

testWith.windows('objects of other programs take and give values, and say themselves why they fail', async () => {
  const { automate } = await import('./automation');
  const path = join(temporaryFolder(), 'été.txt');
  await automate(create => {
    const files = create('Scripting.FileSystemObject');
    const text = files.get('CreateTextFile', { FileName: path, Overwrite: undefined, Unicode: true });
    text.get('Write', 'é€');
    text.get('Close');
    expect(files.get('FileExists', path)).toBe(true);
    expect(files.get('GetFile', path).get('Size')).toBe(6);
    expect(() => files.get('GetFile', `${path}.bak`)).toThrow(expect.objectContaining({ code: 0x800a0035 }));

    const list = create('Scripting.Dictionary');
    list.get('Add', 'a', [1, ['x']]);
    list.get('Add', 'b', 1.5);
    list.get('Add', 'c', files);
    expect([list.get('Count'), list.get('Item', 'b')]).toEqual([3, 1.5]);
    expect(list.get('Item', 'c').get('FileExists', path)).toBe(true);

    const installer = create('WindowsInstaller.Installer');
    expect(() => installer.get('OpenDatabase', `${path}.msi`, 0)).toThrow('OpenDatabase,DatabasePath,OpenMode');
  });
  expect(readFileSync(path, 'utf16le')).toBe('\ufeffé€');
  await expect(automate(create => create('Ostrel.Nothing'))).rejects.toMatchObject({ code: 0x800401f3 });
});
