// The thread in which documents are signed and checked.
import { answerCore } from '../../threads/threadSide';
import type { CoreServices } from './coreServices';
import { createOperations, type SigningOperations } from './operations';

answerCore<SigningOperations, CoreServices>(call =>
  createOperations({
    certificateChain: thumbprint => call('certificateChain', thumbprint),
    signDigest: (...values) => call('signDigest', ...values),
    readFont: (...values) => call('readFont', ...values),
    readFontsFor: (...values) => call('readFontsFor', ...values),
  }),
);
