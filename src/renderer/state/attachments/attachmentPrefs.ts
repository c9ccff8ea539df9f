import { parseExtraTypes } from '../../../core/document/canOpenAttachment';
import { storedSlice } from '../../window/slices';
import { readStored, removeStored, storedWord, writeStored } from '../storage/storage';

const TYPES = 'ostrel.piecesJointes.types';
const PANEL = 'ostrel.piecesJointes.volet';

const sortings = storedWord('ostrel.piecesJointes.tri', ['file', 'name', 'size', 'type']);
export type AttachmentSorting = ReturnType<typeof sortings.load>;

/** The extensions that the user lets open besides the usual ones. A blocked one never comes back from the storage. */
export const loadAttachmentTypes = () => parseExtraTypes(readStored(TYPES) ?? '').types;

function saveAttachmentTypes(types: readonly string[]) {
  if (types.length) writeStored(TYPES, types.join(','));
  else removeStored(TYPES);
}

export const attachmentPrefs = storedSlice(
  () => ({
    sorting: sortings.load(),
    types: loadAttachmentTypes() as readonly string[],
    /** The panel shows by itself for a document that has attachments. */
    opensPanel: readStored(PANEL) !== 'non',
  }),
  (_, { sorting, types, opensPanel }) => {
    if (sorting) sortings.save(sorting);
    if (types) saveAttachmentTypes(types);
    if (opensPanel === false) writeStored(PANEL, 'non');
    if (opensPanel) removeStored(PANEL);
  },
);
