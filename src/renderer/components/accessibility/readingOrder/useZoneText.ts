import { type KeyboardEvent, useEffect } from 'react';
import type { ReadingZone } from '../../../../core/accessibility/zones/readingZone';
import { finishZoneText, readingUi } from '../../../state/readingZones';
import { useAppWindow, useSlice } from '../../../window/hooks';

export interface ZonePlace {
  pageId: string;
  zoneId: string;
}

/** For a field with a text of a zone, of which the document hears once it is left. Escape takes back what was typed. */
export function useZoneText(
  { pageId, zoneId }: ZonePlace,
  field: string,
  value: string,
  write: (zone: ReadingZone, text: string) => ReadingZone,
) {
  const app = useAppWindow();
  const typed = useSlice(readingUi, ({ typed }) =>
    typed?.pageId === pageId && typed.zoneId === zoneId && typed.field === field ? typed : null,
  );
  // Its field may go without being left.
  // biome-ignore lint/correctness/useExhaustiveDependencies: that of another zone is another field
  useEffect(() => () => finishZoneText(app), [app, pageId, zoneId, field]);
  return {
    value: typed?.text ?? value,
    onChange({ target: { value: text } }: { target: { value: string } }) {
      app.set(readingUi, { typed: { pageId, zoneId, field, text, write: zone => write(zone, text) } });
    },
    onBlur: () => finishZoneText(app),
    onKeyDown(press: KeyboardEvent) {
      if (press.key === 'Enter' && press.target instanceof HTMLInputElement) finishZoneText(app);
      if (press.key !== 'Escape' || !typed) return;
      press.preventDefault();
      app.set(readingUi, { typed: null });
    },
  };
}
