import type { CommandId } from '../../commands';
import { laidOutPages } from '../../state/advancedEditor/editorUi';
import { shownEditor } from '../../state/frame/frame';
import type { AppWindow } from '../../window/appWindow';
import { runTool } from './tools';
import { historySteps } from './undo';

const goTo = (target: (current: number, last: number) => number) => (app: AppWindow) => {
  const last = app.get(laidOutPages).length - 1;
  const { current = 0, goTo } = app.get(shownEditor) ?? {};
  goTo?.(Math.min(Math.max(target(current, last), 0), last));
};
const zoomTo = (scale: number) => (app: AppWindow) => app.get(shownEditor)?.zoomTo(scale);
const tool = (id: string) => (app: AppWindow) => runTool(app, id);

/** What commands of the window do while the editor has it: by their keys, and from the bars that it doesn't cover. */
const COMMANDS_HERE: { readonly [Id in CommandId]?: (app: AppWindow) => void } = {
  undo: tool('undo'),
  redo: tool('redo'),
  print: tool('print'),
  find: tool('replace'),
  zoomIn: tool('zoomIn'),
  zoomOut: tool('zoomOut'),
  zoom100: zoomTo(1),
  zoomPage: zoomTo(1),
  zoomWidth: zoomTo(1),
  firstPage: goTo(() => 0),
  previousPage: goTo(current => current - 1),
  nextPage: goTo(current => current + 1),
  lastPage: goTo((_, last) => last),
};

const BACK: readonly CommandId[] = ['firstPage', 'previousPage'];
const ON: readonly CommandId[] = ['nextPage', 'lastPage'];

export function canRunHere(app: AppWindow, id: CommandId) {
  if (id === 'undo' || id === 'redo') return app.get(historySteps)[id];
  const { current = 0 } = app.get(shownEditor) ?? {};
  if (BACK.includes(id)) return current > 0;
  if (ON.includes(id)) return current < app.get(laidOutPages).length - 1;
  return id in COMMANDS_HERE;
}

export const runHere = (app: AppWindow, id: CommandId) => COMMANDS_HERE[id]?.(app);
