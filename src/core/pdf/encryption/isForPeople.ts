import type { EncryptionInfo } from './encryptionInfo';

/** The security handler of files that are encrypted for people. */
export const FOR_PEOPLE = 'Adobe.PubSec';

/** Whether a certificate opens the file, and no password. */
export const isForPeople = (encryption: Pick<EncryptionInfo, 'filter'> | null | undefined) =>
  encryption?.filter === FOR_PEOPLE;
