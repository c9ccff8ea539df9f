// The thread in which received prints become finished PDFs.

import type { ThreadFonts } from '../../systemFonts/threadFonts';
import { answerCore } from '../../threads/threadSide';
import { createOperations, type PrintOperations } from './operations';

answerCore<PrintOperations, ThreadFonts>(call =>
  createOperations({
    readFont: (...values) => call('readFont', ...values),
    readFontsFor: (...values) => call('readFontsFor', ...values),
  }),
);
