import type { Desktop } from '../../bridge/contract';
import type { DocumentToOpen, PlatformFile } from '../../bridge/documents';

export const openElsewhere = (desktop: Desktop) => (documents: DocumentToOpen[], mode: 'windows' | 'tabs') =>
  desktop.openElsewhere(
    documents.map(files => files.map(fileToSend)),
    mode,
  );

/** The page's own files may know more of themselves, which stays here. */
const fileToSend = ({
  name,
  bytes,
  location,
  version,
  recovery,
  unsaved,
  password,
  madeOf,
  attachedTo,
  removedTexts,
  scanned,
  notice,
  startPage,
  print,
}: PlatformFile): PlatformFile => ({
  name,
  bytes,
  ...(location && { location }),
  ...(version && { version }),
  ...(recovery !== undefined && { recovery }),
  ...(unsaved && { unsaved }),
  ...(password && { password }),
  ...(madeOf && { madeOf }),
  ...(attachedTo && { attachedTo }),
  ...(removedTexts?.length && { removedTexts }),
  ...(scanned && { scanned }),
  ...(notice && { notice }),
  ...(startPage && { startPage }),
  ...(print && { print }),
});
