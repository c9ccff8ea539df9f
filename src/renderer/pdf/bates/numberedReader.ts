import type { BatesFacts } from '../../../core/bates/batesFacts';
import { openNumbered, type SamplePage, type WantedPage } from '../../../core/bates/openNumbered';
import type { PageSide } from '../workers/workerMessages';

/** For a worker: it holds one file that is to be numbered. */
export function createNumberedReader({ files }: PageSide) {
  let opened: Awaited<ReturnType<typeof openNumbered>> | undefined;
  return {
    /** The one before is forgotten. */
    async open(name: string): Promise<BatesFacts> {
      const [bytes = new Uint8Array()] = files.values();
      files.clear();
      opened = undefined;
      opened = await openNumbered(name, bytes);
      return opened.facts;
    },
    async page(wanted: WantedPage): Promise<SamplePage> {
      if (!opened) throw new Error('no file is open');
      return opened.page(wanted);
    },
  };
}
