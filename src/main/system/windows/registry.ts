import { t } from '../../i18n';
import { registryText } from './registryText';

const ERROR_FILE_NOT_FOUND = 2;

/** The default value of a key below the classes of the machine; nothing when it is not there. */
export function readMachineClass(key: string): string | undefined {
  const { error, text } = registryText('machine', `SOFTWARE\\Classes\\${key}`);
  if (error && error !== ERROR_FILE_NOT_FOUND)
    throw new Error(t('Windows n’a pas laissé lire sa configuration de la recherche (erreur {error}).', { error }));
  return text || undefined;
}
