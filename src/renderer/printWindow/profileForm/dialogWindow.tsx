import type { ComponentType } from 'react';
import { setFontSource } from '../../../core/systemFonts/systemFonts';
import { createDesktopPlatform } from '../../platform/platform';
import { createAppWindow } from '../../window/createAppWindow';
import { AppWindowContext } from '../../window/hooks';

export const platform = createDesktopPlatform();
setFontSource(platform.fonts.read, platform.fonts.readFor);

/** The window that a tab's dialogs look for around them. It has no document. */
const dialogWindow = createAppWindow(platform, []);

export const inDialogWindow =
  <Props extends object>(Part: ComponentType<Props>) =>
  (props: Props) => (
    <AppWindowContext value={dialogWindow}>
      <Part {...props} />
    </AppWindowContext>
  );
