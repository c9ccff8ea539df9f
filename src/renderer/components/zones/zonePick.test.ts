import { expect, test } from 'vitest';
import { playWindow, showPages } from '../../../../test/playWindow';
import { documentState } from '../../state/document/document';
import { chooseTool } from '../../state/tools';
import { pickZone, zonePick } from '../../state/viewer/zonePick';
import type { AppWindow } from '../../window/appWindow';
import { followKeyboard } from '../frame/keyboard';

const choice = { hint: 'Tracez (Échap pour annuler).', tooltip: 'Tracez' };
const press = (key: string) => dispatchEvent(new KeyboardEvent('keydown', { key }));

test.each<[string, (app: AppWindow) => unknown, said: string]>([
  ['Escape', () => press('Escape'), 'Tracé de la zone annulé.'],
  ['another tool', app => chooseTool(app, 'hand'), ''],
  ['another command', app => app.command('selectAll'), ''],
  ['another document', app => app.set(documentState, { revision: {} }), ''],
  ['another zone', app => void pickZone(app, { ...choice, hint: 'Autre' }), 'Autre'],
])('%s ends the wait for a zone; a look at other pages does not', async (_, leave, after) => {
  const { app, said } = playWindow([{ commands: { selectAll() {}, nextPage() {} } }]);
  showPages(app, 2);
  const stop = followKeyboard(app);
  chooseTool(app, 'hand');
  const zone = pickZone(app, choice);
  app.command('nextPage');
  expect([said(), app.get(zonePick).picking?.hint]).toEqual([choice.hint, choice.hint]);

  leave(app);
  expect(await zone).toBeNull();
  expect(said()).toBe(after);
  stop();
});
