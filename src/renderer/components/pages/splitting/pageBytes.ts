import type { PageBytes } from '../../../../core/pages/splitting/pageBytes';
import { orderFromWorker } from '../../../pdf/building/buildInWorker';
import type { OpenedSource } from '../../../pdf/opening/openSource';
import { documentState } from '../../../state/document/document';
import { isEncrypted } from '../../../state/document/protection';
import type { AppWindow } from '../../../window/appWindow';

interface PageBytesChoices {
  /** Another opened file instead of the document. */
  from?: Pick<OpenedSource, 'source' | 'pages' | 'extras'> | null;
  signal?: AbortSignal;
}

/** How much the pages bring into the files of a split. `sizeStarts` tells where these begin. */
export async function pageBytes(app: AppWindow, { from, signal }: PageBytesChoices = {}): Promise<PageBytes> {
  const { pages, sources, pristine } = app.get(documentState);
  const source = from?.source ?? (pristine ? sources[0] : undefined);
  // What was changed is measured as it will be written.
  const { bytes, password } = source ?? {
    ...(await app.doc.build(pages, { plain: true, signal })),
    password: undefined,
  };
  return orderFromWorker<PageBytes>(
    [['', bytes]],
    {
      type: 'measure',
      password: password || source?.ownerPassword,
      isProtected: !from && app.get(isEncrypted),
    },
    { signal },
  );
}
