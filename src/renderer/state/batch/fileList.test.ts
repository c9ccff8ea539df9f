import { expect, test } from 'vitest';
import {
  chosenFiles,
  type FileList,
  keyOf,
  moved,
  movedTo,
  withCheck,
  withFiles,
  without,
  withRange,
} from './fileList';

const file = (location: string, inside?: string) => ({ name: 'x.pdf', location, ...(inside && { inside }) });
const EMPTY: FileList = { files: [], checked: new Set(), ranges: new Map(), selected: undefined, former: [] };
const keys = ({ files }: Pick<FileList, 'files'>) => files.map(keyOf).join(' ');

test('each file is in the list once, and one that comes back is checked and has its pages', () => {
  expect(keys(withFiles(EMPTY, [file('/avis.pdf'), file('/Avis.pdf'), file('/avis.pdf')]))).toBe('/avis.pdf /Avis.pdf');

  let list = withFiles(EMPTY, [file('C:\\a.pdf'), file('c:\\A.pdf'), file('/p', '1.pdf'), file('/p', '2.pdf')]);
  expect(keys(list)).toBe('C:\\a.pdf /p|1.pdf /p|2.pdf');

  list = withRange(withCheck(list, '/p|1.pdf', false), '/p|1.pdf', { pages: '3-', except: '' });
  list = without({ ...list, selected: '/p|1.pdf' }, key => key === '/p|1.pdf');
  expect([keys(list), list.selected]).toEqual(['C:\\a.pdf /p|2.pdf', '/p|2.pdf']);
  list = withFiles(list, [file('/p', '1.pdf')]);
  expect(keys({ files: chosenFiles(list) })).toBe('C:\\a.pdf /p|2.pdf /p|1.pdf');
  expect(list.ranges.get('/p|1.pdf')?.pages).toBe('3-');
  expect(keys(moved(moved(list, '/p|1.pdf', -1), 'C:\\a.pdf', -1))).toBe('C:\\a.pdf /p|1.pdf /p|2.pdf');
  expect(keys(movedTo(list, '/p|1.pdf', 'C:\\a.pdf'))).toBe('/p|1.pdf C:\\a.pdf /p|2.pdf');
  expect(keys(movedTo(list, 'C:\\a.pdf', '/p|1.pdf'))).toBe('/p|2.pdf /p|1.pdf C:\\a.pdf');
});
