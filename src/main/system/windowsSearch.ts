import type { SearchFilter, workstationMembers } from '../../bridge/workstation';
import type { PageHandlers } from '../shell/serve';

/** Reads the default value of a key below the classes of the machine; nothing when it is not there. */
type ReadClass = (key: string) => string | undefined;

/** The interface of all search filters. */
const FILTER = '{89BCB740-6119-101A-BCB7-00DD010655AF}';

export const windowsSearchHandlers: PageHandlers<typeof workstationMembers> = {
  async windowsSearchStatus() {
    if (process.platform !== 'win32') return null;
    const { readMachineClass } = await import('./windows/registry');
    return searchFilter(readMachineClass);
  },
};

/** The filter that Windows has for PDF files: it looks by their extension, then by their kind. */
export function searchFilter(read: ReadClass): SearchFilter | null {
  const kind = read('.pdf');
  const kindClass = kind && read(`${kind}\\CLSID`);
  const handler =
    read('.pdf\\PersistentHandler') ?? (kindClass ? read(`CLSID\\${kindClass}\\PersistentHandler`) : undefined);
  const id = handler && read(`CLSID\\${handler}\\PersistentAddinsRegistered\\${FILTER}`);
  return id ? { id, name: read(`CLSID\\${id}`) || id } : null;
}
