import { expect, test } from 'vitest';
import { addTasks, tasksToStart, updateTask } from './watchTasks';

test('pictures wait for the web pages that may show them', () => {
  const names = ['logo.png', 'page_files/carte.jpg', 'lettre.docx', 'page.html', 'ailleurs/photo.png'];
  const files = names.map(name => ({ name: name.slice(name.indexOf('/') + 1), location: `C:\\in\\page\\${name}` }));
  files[4] = { name: 'photo.png', location: 'c:/IN/photo.png' };
  const tasks = addTasks([], files);
  const starting = (list = tasks) => tasksToStart(list, 4).map(({ name }) => name);
  expect(starting()).toEqual(['lettre.docx', 'page.html', 'photo.png']);
  const page = tasks[3]?.id ?? '';
  expect(starting(updateTask(tasks, page, { state: 'running' }))).toEqual(['lettre.docx', 'photo.png']);
  expect(starting(updateTask(tasks, page, { state: 'done' }))).toContain('logo.png');
});
