import { useEffect, useState } from 'react';
import type { TabsState } from '../bridge/tabs';
import { DocumentArea } from './components/document/DocumentArea';
import { Announcement } from './components/files/opening/Announcement';
import { FollowBar } from './components/followWindows/FollowBar';
import { DialogHost } from './components/frame/DialogHost';
import { Frame, MainArea } from './components/frame/Frame';
import { Workspace } from './components/frame/Workspace';
import { KeyTips } from './components/keyTips/KeyTips';
import { AppRibbon } from './components/ribbonTabs/AppRibbon';
import { StatusBar } from './components/statusBar/StatusBar';
import { TabStrip } from './components/tabStrip/TabStrip';
import { TitleBar } from './components/titleBar/TitleBar';
import { FEATURES } from './features';
import type { Platform } from './platform/platform';
import { tabsState } from './state/frame/tabs';
import { createAppWindow } from './window/createAppWindow';
import { startFeatures } from './window/feature';
import { AppWindowContext } from './window/hooks';

interface AppProps {
  platform: Platform;
  /** With them, the first picture already has its tab strip. */
  tabs?: TabsState;
}

/** The window of one document tab. It draws the frame and holds nothing: features bring the rest. */
export function App({ platform, tabs }: AppProps) {
  const [app] = useState(() => {
    const app = createAppWindow(platform, FEATURES);
    app.set(tabsState, tabs ?? {});
    return app;
  });
  useEffect(() => startFeatures(app, FEATURES), [app]);

  return (
    <AppWindowContext value={app}>
      <Frame>
        {platform.customTitleBar && <TitleBar />}
        <MainArea>
          <AppRibbon />
          <TabStrip />
          <FollowBar />
          <Workspace>
            <DocumentArea />
          </Workspace>
        </MainArea>
        <StatusBar />
        <DialogHost />
        <KeyTips />
        <Announcement />
      </Frame>
    </AppWindowContext>
  );
}
