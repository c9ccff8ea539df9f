import type { FileFacts } from '../../../core/document/attachment';
import { extensionOf } from '../../../core/document/canOpenAttachment';
import { byCodeUnits } from '../../../core/pdf/strings';
import { byText } from '../../../shared/byText';
import type { AttachmentSorting } from '../../state/attachments/attachmentPrefs';

const ORDERS: Record<Exclude<AttachmentSorting, 'file'>, (a: FileFacts, b: FileFacts) => number> = {
  name: () => 0,
  size: (a, b) => (b.size ?? 0) - (a.size ?? 0),
  type: (a, b) => byCodeUnits(extensionOf(a.name), extensionOf(b.name)),
};

/** By "file" they stay in the order of the document; what is equal is sorted by name. */
export const sortAttachments = <File extends FileFacts>(files: readonly File[], sorting: AttachmentSorting) =>
  sorting === 'file' ? files : files.toSorted((a, b) => ORDERS[sorting](a, b) || byText(a.name, b.name));
