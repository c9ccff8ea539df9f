import { useEffect, useState } from 'react';
import { DocumentArea } from './components/document/DocumentArea';
import { DialogHost } from './components/frame/DialogHost';
import { StatusBar } from './components/frame/StatusBar';
import { TabStrip } from './components/frame/TabStrip';
import { Workspace } from './components/frame/Workspace';
import './App.css';
import { FEATURES } from './features';
import type { Platform } from './platform/platform';
import { interfaceShown } from './startUp';
import { createAppWindow } from './window/createAppWindow';
import { startFeatures } from './window/feature';
import { AppWindowContext } from './window/hooks';

/** The window of one document tab. It draws the frame and holds nothing: features bring the rest. */
export function App({ platform }: { platform: Platform }) {
  const [app] = useState(() => createAppWindow(platform, FEATURES));
  useEffect(() => startFeatures(app, FEATURES), [app]);
  useEffect(interfaceShown, []);

  return (
    <AppWindowContext value={app}>
      <div className="app">
        <TabStrip />
        <Workspace>
          <DocumentArea />
        </Workspace>
        <StatusBar />
        <DialogHost />
      </div>
    </AppWindowContext>
  );
}
