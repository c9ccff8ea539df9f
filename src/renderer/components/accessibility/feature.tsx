import { lazy } from 'react';
import type { LayerProps } from '../../layers';
import { markScreenReaderOffered, screenReaderOffered } from '../../state/accessibility';
import { documentState } from '../../state/document/document';
import { reading } from '../../state/frame/frame';
import { panelState } from '../../state/frame/panels';
import { setStatus } from '../../state/frame/status';
import { readingZonesOn, zoneTyping } from '../../state/readingZones';
import { useUpdater } from '../../state/updates';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { defineSlice } from '../../window/slices';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { defaultAppPrompt } from '../workstation/feature';
import { checkerUi } from './checker/checkerUi';

const ScreenReaderDialog = lazy(() => import('./ScreenReaderDialog'));
const DefaultAppDialog = lazy(() => import('../workstation/DefaultAppDialog'));
const UpdateDialog = lazy(() => import('../updates/UpdateDialog'));

export const screenReaderPrompt = defineSlice({ open: false });

/** What the program offers by itself: one thing at a time, and the next once that is answered. */
function StartOfferHost() {
  const app = useAppWindow();
  const readerFound = useSlice(screenReaderPrompt).open;
  const isNotDefault = useSlice(defaultAppPrompt).open;
  const { step } = useUpdater();
  const { platform } = app;
  if (readerFound) return <ScreenReaderDialog onClose={() => app.set(screenReaderPrompt, { open: false })} />;
  if (isNotDefault)
    return <DefaultAppDialog platform={platform} onClose={() => app.set(defaultAppPrompt, { open: false })} />;
  return step !== 'closed' && <UpdateDialog platform={platform} />;
}

const ReadingZonesLayer = lazy(() => import('./readingOrder/ReadingZonesLayer'));

/** Seen while a panel is open that speaks of them, and changed beside that of the reading order alone. */
function ReadingZones(layer: LayerProps) {
  const open = useSlice(panelState, ({ open }) => open);
  const isReading = useSlice(reading, ({ readingMode }) => readingMode);
  const hasZones = useSlice(documentState, readingZonesOn(layer.page.id)).length > 0;
  const isFollowing = useSlice(documentState, ({ following }) => following);
  const isShown = open === 'readingOrder' || (open === 'tags' && hasZones);
  return isShown && !isReading && <ReadingZonesLayer {...layer} isPassive={open === 'tags' || isFollowing} />;
}

const AccessibilityHost = lateDialog(() => import('./checker/AccessibilityHost'));
const AltTextHost = lateDialog(() => import('./checker/AltTextHost'));

export const accessibilityFeature: Feature = {
  commands: {
    tagDocument: async app => (await import('./enableTagging')).toggleTagging(app),
    accessibilityCheck(app) {
      setStatus(app, '');
      app.set(checkerUi, { results: true });
    },
    altText: app => app.set(checkerUi, { altTexts: true }),
  },
  panels: { readingOrder: lazy(() => import('./readingOrder/ReadingOrderPanel')) },
  layers: { readingZones: ReadingZones },
  typing: zoneTyping,
  dialogs: {
    startOffer: StartOfferHost,
    accessibilityCheck: () => useSlice(checkerUi).results && <AccessibilityHost />,
    altTexts: () => useSlice(checkerUi).altTexts && <AltTextHost />,
  },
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
