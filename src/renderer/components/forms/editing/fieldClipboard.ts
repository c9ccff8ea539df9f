import type { BinaryId } from '../../../../core/document/binaries';
import type { FormField } from '../../../../core/forms/fields/formField';
import type { TurnedPage } from '../../../../core/placed/placeOnSheet';
import { binaries } from '../../../state/comments/comments';
import { shareCopies } from '../../../state/storage/shareCopies';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice } from '../../../window/slices';

export interface CopiedFields {
  /** In the order in which they were chosen. */
  fields: readonly FormField[];
  /** The page that they come from. */
  from: TurnedPage;
}

/** Copied fields stay when another document is opened. */
export const fieldClipboard = defineSlice({ copied: null as CopiedFields | null });

interface Told {
  copied: CopiedFields | null;
  /** The pictures of buttons. */
  icons: ReadonlyMap<BinaryId, Uint8Array>;
}

/** Makes one clipboard for all tabs. */
export const shareFields = (app: AppWindow) =>
  shareCopies(app, {
    channel: 'ostrel-pdf.copied-fields',
    state: fieldClipboard,
    copiesIn: ({ copied }) => copied,
    isEmpty: copied => !copied,
    tell: (copied): Told => ({
      copied,
      icons: binaries.bytesOf(copied?.fields.flatMap(({ icon }) => icon ?? []) ?? []),
    }),
    hear({ copied, icons }) {
      for (const [id, bytes] of icons) binaries.put(id, bytes);
      return { copied };
    },
  });
