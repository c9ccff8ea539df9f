import { expect, test } from 'vitest';
import { playWindow, restrict } from '../../../test/playWindow';
import { annotationUi } from './comments/annotationUi';
import { documentState, followNotice } from './document/document';
import { editUi } from './editUi';
import { selection, selectPlaced } from './selection';
import { chooseTool, type Tool } from './tools';

test('what one layer selects ends the selection of another; what it deselects does not', () => {
  const { app } = playWindow();
  const comment = { pageId: 'p1', annotationId: 'c' };
  selectPlaced(app, 'fields', 'p1', ['f']);
  app.get(annotationUi).select(comment);
  app.get(editUi).select(null);
  expect([app.get(selection).fields, app.get(annotationUi).selected]).toEqual([null, comment]);
});

test.each<[Tool, Tool]>([
  ['note', 'select'],
  ['ink', 'ink'],
])('once %s has been used, the tool is %s', (tool, after) => {
  const { app } = playWindow();
  chooseTool(app, tool);
  app.get(editUi).toolUsed();
  expect(app.get(editUi).tool).toBe(after);
});

test('a tool that the author or a follow window forbids is refused with the reason', () => {
  const { app, said } = playWindow();
  restrict(app, { annotating: false });
  chooseTool(app, 'editText');
  chooseTool(app, 'note');
  expect([app.get(editUi).tool, said()]).toEqual(['editText', expect.stringContaining('interdit')]);
  app.set(documentState, { following: true });
  chooseTool(app, 'hand');
  chooseTool(app, 'redact');
  expect([app.get(editUi).tool, said()]).toEqual(['hand', followNotice]);
});
