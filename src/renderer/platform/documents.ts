import type { Desktop } from '../../bridge/contract';
import type { DocumentToOpen, PlatformFile } from '../../bridge/documents';
import { readFile } from './files';

/** A file that can't be read takes no other with it: `report` gets a sentence about each. */
export const onOpenDocuments =
  (desktop: Desktop) => (open: (documents: DocumentToOpen[]) => void, report: (error: Error) => void) => {
    const openSome = (documents: DocumentToOpen[]) => {
      if (documents.length) open(documents);
    };
    desktop.initialDocuments().then(openSome, report);
    return desktop.onOpenPaths(async paths => {
      const read = await Promise.allSettled(paths.map(path => readFile(desktop, path)));
      openSome(read.flatMap(result => (result.status === 'fulfilled' ? [[result.value]] : [])));
      for (const result of read) if (result.status === 'rejected') report(result.reason);
    });
  };

export const openElsewhere = (desktop: Desktop) => (documents: DocumentToOpen[], mode: 'windows' | 'tabs') =>
  desktop.openElsewhere(
    documents.map(files => files.map(fileToSend)),
    mode,
  );

/** The page's own files may know more of themselves, which stays here. */
const fileToSend = ({ name, bytes, location, recovery, startPage, print }: PlatformFile): PlatformFile => ({
  name,
  bytes,
  ...(location && { location }),
  ...(recovery !== undefined && { recovery }),
  ...(startPage && { startPage }),
  ...(print && { print }),
});
