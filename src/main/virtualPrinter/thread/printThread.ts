// The thread in which received prints become finished PDFs.
import { answerCore } from '../../threads/threadSide';
import { createOperations, type PrintOperations, type PrintThreadNeeds } from './operations';

answerCore<PrintOperations, PrintThreadNeeds>(call =>
  createOperations({
    readFont: (...values) => call('readFont', ...values),
    readFontsFor: (...values) => call('readFontsFor', ...values),
  }),
);
