import type { BinaryId } from '../../../../core/document/binaries';
import type { FormField } from '../../../../core/forms/fields/formField';
import type { TurnedPage } from '../../../../core/placed/placeOnSheet';
import { allOff } from '../../../../shared/signal';
import { binaries } from '../../../state/comments/comments';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice, watch } from '../../../window/slices';

export interface CopiedFields {
  /** In the order in which they were chosen. */
  fields: readonly FormField[];
  /** The page that they come from. */
  from: TurnedPage;
}

/** Copied fields stay when another document is opened. */
export const fieldClipboard = defineSlice({ copied: null as CopiedFields | null });

interface Told {
  copied: CopiedFields;
  /** The pictures of buttons. */
  icons: ReadonlyMap<BinaryId, Uint8Array>;
}

/** Makes one clipboard for all tabs. A page that starts asks the others. */
export function shareFields(app: AppWindow) {
  const channel = new BroadcastChannel('ostrel-pdf.copied-fields');
  let heard = app.get(fieldClipboard).copied;
  const tell = (copied: CopiedFields) =>
    channel.postMessage({
      copied,
      icons: binaries.bytesOf(copied.fields.flatMap(({ icon }) => icon ?? [])),
    } satisfies Told);

  channel.onmessage = ({ data }: MessageEvent<Told | 'ask'>) => {
    const { copied } = app.get(fieldClipboard);
    if (data === 'ask') return copied && tell(copied);
    for (const [id, bytes] of data.icons) binaries.put(id, bytes);
    heard = data.copied;
    app.set(fieldClipboard, { copied: heard });
  };
  channel.postMessage('ask');
  return allOff(
    watch(
      app,
      fieldClipboard,
      ({ copied }) => copied,
      copied => copied && copied !== heard && tell(copied),
    ),
    () => channel.close(),
  );
}
