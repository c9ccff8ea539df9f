import { t } from '../i18n';
import { ToolError, toolUserError } from '../tools/toolError';

/** Only the helper program reaches scanners. */
export const scanError = (error: unknown) =>
  error instanceof ToolError && error.reason === 'absent'
    ? new Error(
        t(
          'Ostrel PDF n’a pas accès aux scanners de ce poste : numérisez avec le programme de votre scanner, puis ouvrez le fichier obtenu.',
        ),
        { cause: error },
      )
    : toolUserError(error);
