import type { EncryptionInfo } from './encryptionInfo';

/** The security handler of files that are encrypted for people. */
export const FOR_PEOPLE = 'Adobe.PubSec';

/** It opens with the certificate of one of them. Others open with a password. */
export const isForPeople = (encryption: Pick<EncryptionInfo, 'filter'> | null | undefined) =>
  encryption?.filter === FOR_PEOPLE;
