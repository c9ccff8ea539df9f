import { lazy } from 'react';
import { markScreenReaderOffered, screenReaderOffered } from '../../state/accessibility';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { defineSlice } from '../../window/slices';

const ScreenReaderDialog = lazy(() => import('./ScreenReaderDialog'));

export const screenReaderPrompt = defineSlice({ open: false });

function ScreenReaderHost() {
  const app = useAppWindow();
  const { open } = useSlice(screenReaderPrompt);
  return open && <ScreenReaderDialog onClose={() => app.set(screenReaderPrompt, { open: false })} />;
}

export const accessibilityFeature: Feature = {
  dialogs: { startOffer: ScreenReaderHost },
  options: { accessibility: async () => (await import('./AccessibilityOptions')).AccessibilityOptions },

  /** The settings are offered once for each profile, in one tab, when a screen reader is first found. */
  start(app) {
    const { screenReader, tabs } = app.platform;
    async function offer(isActive: boolean) {
      if (!isActive || screenReaderOffered() || !(await tabs.isPrimary())) return;
      markScreenReaderOffered();
      app.set(screenReaderPrompt, { open: true });
    }
    // Without an answer there is no offer.
    if (!screenReaderOffered())
      screenReader
        .active()
        .then(offer)
        .catch(() => {});
    return screenReader.onChange(isActive => void offer(isActive).catch(() => {}));
  },
};
