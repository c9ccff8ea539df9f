import { t } from '../i18n';
import type { DocumentRights } from '../pdf/encryption/permissions';

/** Fails with a sentence where the author of a file forbids what is to be made of it. `rights` are null without restrictions. */
export function heedRights(rights: DocumentRights | null | undefined, toPdf: boolean) {
  if (!rights) return;
  if (toPdf && !rights.modifying) throw new Error(t('l’auteur de ce document interdit les modifications'));
  if (!toPdf && (!rights.copying || rights.printing === 'none'))
    throw new Error(t('l’auteur de ce document interdit d’en copier ou d’en imprimer le contenu'));
}
