/*
 * Renders the given children inside the window's context in a div of their own. flushSync puts the
 * first render into the DOM before the host is returned; at the test's end the root unmounts
 * before its host goes.
 */
import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { onTestFinished } from 'vitest';
import type { AppWindow } from '../src/renderer/window/appWindow';
import { AppWindowContext } from '../src/renderer/window/hooks';

/** Draws components in a window, for as long as the test lasts. */
export function draw(app: AppWindow, children: ReactNode) {
  const host = document.body.appendChild(document.createElement('div'));
  const root = createRoot(host);
  flushSync(() => root.render(<AppWindowContext value={app}>{children}</AppWindowContext>));
  onTestFinished(() => {
    root.unmount();
    host.remove();
  });
  return host;
}
