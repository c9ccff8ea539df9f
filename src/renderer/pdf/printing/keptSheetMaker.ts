import { handOver } from '../workers/handOver';
import type { PageSide } from '../workers/workerMessages';
import { drawerOf } from './drawUnread';
import { createSheetMaker, type PrintedFile, type SheetMaker, type SheetOrder } from './sheetMaker';

export interface SheetPage {
  onFace(done: number, total: number): Promise<void>;
}

/** For a worker: it keeps one built document, and lays it out for printing. */
export function createKeptSheetMaker({ ask }: PageSide<SheetPage>) {
  let maker: SheetMaker;
  return {
    async take(file: PrintedFile) {
      const onFace = (done: number, total: number) => void ask('onFace', done, total);
      maker = createSheetMaker(file, onFace, file.unread && drawerOf(file.unread));
    },
    make: async (order: SheetOrder) => handOver(await maker.make(order)),
  };
}
