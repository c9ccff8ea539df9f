import { createContext, use, useCallback, useSyncExternalStore } from 'react';
import { COMMANDS, type CommandId, tooltip } from '../commands';
import type { AppWindow } from './appWindow';
import { descriptionOf } from './dispatch';
import type { Readable } from './slices';

export const AppWindowContext = createContext<AppWindow | null>(null);

export function useAppWindow() {
  const app = use(AppWindowContext);
  if (!app) throw new Error('this component needs a window around it');
  return app;
}

/** Draws the component again when what it selects is another. `select` picks a part; what makes one is `derive`. */
export function useSlice<Value>(readable: Readable<Value>): Value;
export function useSlice<Value, Part>(readable: Readable<Value>, select: (value: Value) => Part): Part;
export function useSlice<Value>(readable: Readable<Value>, select = (value: Value): unknown => value) {
  const app = useAppWindow();
  const follow = useCallback((tell: () => void) => app.follow(() => app.get(readable), tell), [app, readable]);
  return useSyncExternalStore(follow, () => select(app.get(readable)));
}

/** All that a button or a menu entry needs for a command. */
export function useCommand(id: CommandId) {
  const app = useAppWindow();
  const follow = useCallback(
    (tell: () => void) => app.follow(() => [app.enabled(id), descriptionOf(app, id)], tell),
    [app, id],
  );
  const enabled = useSyncExternalStore(follow, () => app.enabled(id));
  const description = useSyncExternalStore(follow, () => descriptionOf(app, id));
  return { label: COMMANDS[id].label, title: tooltip(id, description), enabled, run: () => app.command(id) };
}
