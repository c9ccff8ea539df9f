import '../../../../test/workersInNode';
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playWindow } from '../../../../test/playWindow';
import { batesFacts } from '../../state/bates/batesFacts';
import { readFacts } from './readFacts';

test('each file is read once, the urgent ones first, until it leaves the list or changes on the disk', async () => {
  const read: string[] = [];
  const { app, files } = playWindow([], {
    fileInfo: async paths => paths.map(path => ({ size: files.get(path)?.length ?? 0, modified: 0 })),
    async fileContent(path) {
      read.push(path);
      const bytes = files.get(path)?.slice();
      return bytes ? { bytes, gaps: [] } : 'gone';
    },
  });
  const file = (name: string) => ({ name, location: name });
  const [a, b, c, gone] = [file('a'), file('b'), file('c'), file('gone')];
  files.set('a', handmade('A1')).set('b', handmade('B1 B2')).set('c', handmade('C1'));
  const reading = readFacts(app);
  onTestFinished(reading.end);
  const pages = () => Object.fromEntries([...app.get(batesFacts).known].map(([name, { pages }]) => [name, pages]));

  reading.want([b, gone, a, c], [a, b, c, gone]);
  reading.want([b, gone, a], [a, b, gone]);
  await vi.waitFor(() => expect(pages()).toEqual({ b: 2, gone: 0, a: 1 }));
  expect(read).toEqual(['b', 'gone', 'a']);

  files.set('b', handmade('B1 B2 B3'));
  expect([...(await reading.lookAgain())]).toEqual(['b']);
  await vi.waitFor(() => expect(pages()).toEqual({ b: 3, gone: 0, a: 1 }));
  expect(read).toEqual(['b', 'gone', 'a', 'b']);
});
