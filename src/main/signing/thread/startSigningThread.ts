import { t } from '../../i18n';
import { type CallThread, createThread } from '../../threads/createThread';
import type { Speaking } from '../../threads/threadSide';
import type { CoreServices } from './coreServices';
import type { SigningOperations } from './operations';

const HUNG_MS = 180_000;

export type CallOperation = CallThread<SigningOperations>;

export const createSigningThread = (core: CoreServices): CallOperation =>
  createThread<SigningOperations & Speaking, CoreServices>({
    file: new URL('./signingThread.js', import.meta.url),
    core,
    brokenOff: () => t('La signature a été interrompue : réessayez.'),
    patience: HUNG_MS,
  });
