import { expect, test } from 'vitest';
import { playWindow } from '../../../test/playWindow';
import { commentPrefs } from './comments/commentPrefs';
import { commentsUi } from './comments/comments';
import { deletable, selectPlaced } from './selection';
import { changeToolSettings, chooseTool, type Tool, type ToolSettings, toolSettings, toolUsed } from './tools';

const BLUE = [0.2, 0.45, 0.9] as const;

/** Changes go to the tool that is in hand then; a text takes another tool. */
test.each<[steps: (Partial<ToolSettings> | Tool)[], settings: Partial<ToolSettings>]>([
  [['highlight'], { color: [1, 0.85, 0.1], width: 2, fontSize: 12 }],
  [['rectangle', { width: 5 }, 'ellipse'], { color: [0.85, 0.15, 0.1], width: 5 }],
  [['rectangle', { width: 5 }, 'ellipse', { width: 1 }, 'rectangle'], { width: 5 }],
  [['rectangle', { color: BLUE }, 'note', 'rectangle'], { color: BLUE }],
  [['rectangle', { color: BLUE }, 'note', { tool: 'rectangle', color: [0, 0, 0] }], { color: [0, 0, 0] }],
  [['rectangle', { subject: 'Plan' }, 'ellipse'], { subject: undefined }],
  [['rectangle', { subject: 'Plan' }, 'ellipse', 'rectangle'], { subject: 'Plan' }],
  [
    ['freetext', { textBorder: null, fill: null }, 'callout', { fill: BLUE }, 'freetext'],
    { fill: null, textBorder: null },
  ],
  [[{ color: BLUE }, 'note', 'select'], { color: [0.85, 0.15, 0.1] }],
  [[{ tool: 'stamp', stampId: 'vu' }], { tool: 'stamp', stampId: 'vu' }],
])('%j leaves %j', (steps, settings) => {
  const { app } = playWindow();
  for (const step of steps) typeof step === 'string' ? chooseTool(app, step) : changeToolSettings(app, step);
  expect(app.get(toolSettings)).toMatchObject(settings);
});

test('another tab, and the next start, draw as a tool did last; what makes no sense is left out', () => {
  changeTools({ line: { lineEnd: 'closedArrow', width: 3, dash: 'wavy', color: 'red', textBorder: { width: 1 } } });
  const { app } = playWindow();
  chooseTool(app, 'line');
  expect(app.get(toolSettings)).toMatchObject({ lineEnd: 'closedArrow', width: 3, color: [0.85, 0.15, 0.1] });
  expect(app.get(toolSettings)).not.toHaveProperty('dash');
  expect(app.get(toolSettings)).not.toHaveProperty('textBorder');
});

const changeTools = (tools: object) => localStorage.setItem('ostrel.commentaires.defauts', JSON.stringify(tools));

test('who likes a tool keeps it after use; one that changes the page itself is always given back', () => {
  const { app } = playWindow();
  const after = (tool: Tool) => {
    chooseTool(app, tool);
    toolUsed(app);
    return app.get(toolSettings).tool;
  };
  app.set(commentPrefs, { keepTools: true });
  expect([after('note'), after('addText')]).toEqual(['note', 'select']);
});

test('a tool for comments shows them again, and no other does', () => {
  const { app } = playWindow();
  app.set(commentsUi, { hidden: true });
  chooseTool(app, 'hand');
  expect(app.get(commentsUi).hidden).toBe(true);
  chooseTool(app, 'ink');
  expect(app.get(commentsUi).hidden).toBe(false);
});

test.each([
  ['signature', 'objects'],
  ['highlight', undefined],
  ['hand', undefined],
] as const)('with the tool %s, Delete takes of a selected object: %s', (tool, expected) => {
  const { app } = playWindow();
  selectPlaced(app, 'objects', 'a', ['text']);
  chooseTool(app, tool);
  expect(app.get(deletable)).toBe(expected);
});
