import { type EncryptionInfo, FOR_PEOPLE } from './encryptionInfo';
import { PasswordError } from './passwordError';
import { CertificateError } from './people/certificateError';

/** Why a file doesn't open. */
export const keyMissing = ({ filter }: Pick<EncryptionInfo, 'filter'>, tried?: string) =>
  filter === FOR_PEOPLE ? new CertificateError() : new PasswordError(tried);
