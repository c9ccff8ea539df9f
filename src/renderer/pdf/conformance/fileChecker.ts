import { openedEncryption, openPdf } from '../../../core/pdf/openPdf';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { type Inspection, inspect } from '../../../core/standards/inspection/inspection';
import { checkConformanceLevel } from '../../../core/standards/reports/checkConformanceLevel';
import type { ConformanceTarget } from '../../../core/standards/reports/conformance';
import { nowAndThen } from '../workers/nowAndThen';
import type { PageSide } from '../workers/workerMessages';

export interface CheckPage {
  onPage(done: number, total: number): Promise<void>;
}

/** For a worker: it checks the one file that it is sent, by as many standards as the user asks for. */
export function createFileChecker({ ask, files }: PageSide<CheckPage>) {
  let seen: Inspection | undefined;
  return {
    /** With the first password that fits. */
    async open(passwords: readonly string[]) {
      const [file = new Uint8Array()] = files.values();
      const doc = await openWithOne(file, passwords);
      const onPage = nowAndThen((done, total) => void ask('onPage', done, total));
      seen = inspect(doc, { file, isEncrypted: openedEncryption(doc) !== null, onPage });
    },
    async check(target: ConformanceTarget) {
      if (!seen) throw new Error('no file was opened');
      return checkConformanceLevel(seen, target);
    },
  };
}

/** The last one fails in the words of a user. */
async function openWithOne(file: Uint8Array, [password, ...others]: readonly string[]): Promise<PDFDocument> {
  if (others.length === 0) return openPdf(file, password);
  return openPdf(file, password).catch(() => openWithOne(file, others));
}
