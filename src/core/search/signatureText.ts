import { t } from '../i18n';
import { dateAsWritten } from '../pdf/dates';
import { asName, asText, dictAt, objectAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';

/** What a signature says, to be searched. */
export function signatureText(name: string, field: PDFDict): string {
  const signature = dictAt(field, 'V');
  const text = (key: string) => {
    const value = objectAt(signature, key);
    return asText(value) ?? asName(value);
  };
  const who = text('Name');
  const date = dateAsWritten(text('M'))?.toLocaleDateString('fr-FR', {
    day: '2-digit',
    month: '2-digit',
    year: 'numeric',
  });
  return [name, who && t('signé par {who}', { who }), text('Reason'), text('Location'), date]
    .filter(Boolean)
    .join(' — ');
}
