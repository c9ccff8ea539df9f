import { t } from '../../i18n';
import { handOver } from '../workers/handOver';
import { startWorker } from '../workers/startWorker';
import { whileNeeded } from '../workers/whileNeeded';
import type { OnFace, PrintedFile, SheetOrder, Sheets } from './sheetMaker';

export interface PrintedSheets extends Sheets {
  /** What redactions have taken out of the printed pages. */
  removedTexts: readonly string[];
}

/**
 * `createSheetMaker` for a page. Its worker starts while the file is still on the way. `gone` is called when it has ended.
 */
export function startSheetMaker(gone: () => void) {
  const told = new Set<OnFace>();
  const { call, end } = startWorker('sheets', {
    gone,
    brokenOff: () => t('La construction du PDF s’est interrompue.'),
    page: {
      async onFace(done, total) {
        for (const tell of told) tell(done, total);
      },
    },
  });
  const during = whileNeeded(end);
  let taken: Promise<unknown> | undefined;
  let removedTexts: readonly string[] = [];
  return {
    /** The worker takes it over. Whoever has sheets made hears of a failure. */
    take({ bytes, password, layers, unread, removedTexts: removed = [] }: PrintedFile) {
      removedTexts = removed;
      const file = handOver({ bytes, password, layers, unread }, [bytes, unread?.files]);
      taken = call('take', file);
      taken.catch(() => {});
    },
    /** Also told of the faces that are written for others meanwhile. */
    make(order: SheetOrder, onFace: OnFace): Promise<PrintedSheets> {
      told.add(onFace);
      const made = during(async () => (await Promise.all([call('make', order), taken]))[0]);
      return made.then(sheets => ({ ...sheets, removedTexts })).finally(() => told.delete(onFace));
    },
    end,
  };
}
