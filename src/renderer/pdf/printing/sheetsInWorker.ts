import type { Question, Reply } from '../../../shared/workerCalls';
import { dictionary, locale, t } from '../../i18n';
import { workerWithHelp } from '../workers/workerWithHelp';
import type { OnFace, PrintedFile, SheetMaker, SheetOrder } from './sheetMaker';

export type ToSheetWorker =
  | Question<SheetMaker>
  | Reply
  | { type: 'file'; file: PrintedFile; dictionary: ReadonlyMap<string, string>; locale: string };

/**
 * `createSheetMaker` for a page. Its worker starts while the file is still on the way. `gone` is called when it has ended.
 */
export function startSheetMaker(gone: () => void) {
  const worker = new Worker(new URL('./sheetWorker.ts', import.meta.url), { type: 'module' });
  const { call, send, during, end } = workerWithHelp<SheetMaker>(worker, gone, () =>
    t('La construction du PDF s’est interrompue.'),
  );
  return {
    /** The worker takes it over. */
    take({ bytes, password, layers, unread }: PrintedFile) {
      const file = { bytes, password, layers, unread };
      const buffers = [file, ...(unread?.files ?? [])].map(({ bytes }) => bytes.buffer as ArrayBuffer);
      send({ type: 'file', file, dictionary, locale } satisfies ToSheetWorker, buffers);
    },
    /** Also told of the faces that are written for others meanwhile. */
    make(order: SheetOrder, onFace: OnFace) {
      const left = new AbortController();
      const listen = ({ data }: MessageEvent) => data.type === 'face' && onFace(data.done, data.total);
      worker.addEventListener('message', listen, { signal: left.signal });
      return during(() => call('make', order)).finally(() => left.abort());
    },
    end,
  };
}
