import { t } from '../../i18n';

// Errors are told by their names: the engine is loaded only when it is needed, and a worker's errors lose their class.

/** Of the rendering engine, or of our own reader. */
export const isPasswordError = (error: unknown): error is Error =>
  error instanceof Error && ['PasswordException', 'PasswordError', 'CertificateError'].includes(error.name);

/** Whether the file takes a certificate in place of a password. */
export const isCertificateError = (error: unknown) => error instanceof Error && error.name === 'CertificateError';

/** Any failure, as the end of a sentence for the user. */
export function describeLoadError(error: unknown): string {
  if (isPasswordError(error) && !isCertificateError(error)) return t('mot de passe requis ou incorrect');
  if (!(error instanceof Error)) {
    // Some errors of the engine come as plain objects.
    const { message } = Object(error) as { message?: unknown };
    return typeof error === 'object' ? String(message || t('erreur inconnue')) : String(error);
  }
  return error.name === 'InvalidPDFException' ? t("ce fichier n'est pas un PDF valide") : error.message || error.name;
}
