/*
 * Shows the PDF version to save with and the base address for links, followed by whatever children
 * the parent adds. It keeps no state: each edit goes to onChange as the one field that changed,
 * and the new info comes back through the props.
 */
import type { ReactNode } from 'react';
import type { DocumentInfo } from '../../../core/document/extras';
import { t } from '../../i18n';
import { Field, Select } from '../kit/controls/fields';

interface AdvancedTabProps {
  info: DocumentInfo;
  onChange(change: Partial<DocumentInfo>): void;
  children: ReactNode;
}

/** With the years in which they appeared: who asks for a version has readers of a certain age. */
const VERSIONS = [
  { value: undefined, label: t('celle d’Ostrel PDF (1.7)') },
  { value: '1.3', label: 'PDF 1.3 (2000)' },
  { value: '1.4', label: 'PDF 1.4 (2001)' },
  { value: '1.5', label: 'PDF 1.5 (2003)' },
  { value: '1.6', label: 'PDF 1.6 (2004)' },
  { value: '1.7', label: 'PDF 1.7 (2006)' },
  { value: '2.0', label: `PDF 2.0${t(' (norme ISO 32000-2)')}` },
];

export function AdvancedTab({ info, onChange, children }: AdvancedTabProps) {
  // An info without a base address gives '', which keeps the input controlled.
  const { baseUrl = '', pdfVersion } = info;
  const isIncomplete = baseUrl !== '' && !/^https?:\/\//i.test(baseUrl);
  return (
    <>
      <Field label={t('Version PDF à l’enregistrement')}>
        <Select value={pdfVersion} options={VERSIONS} onChange={pdfVersion => onChange({ pdfVersion })} />
      </Field>
      <Field
        label={t('URL de base des liens')}
        error={isIncomplete ? t('Adresse à compléter : elle commence par https://.') : null}
      >
        <input
          value={baseUrl}
          placeholder="https://www.example.org/documents/"
          onChange={({ target }) => onChange({ baseUrl: target.value.trim() || undefined })}
        />
      </Field>
      {children}
    </>
  );
}
