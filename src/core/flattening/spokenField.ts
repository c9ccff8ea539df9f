import { fieldType } from '../forms/file/fieldType';
import { type LiteralDict, nameAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';

/** As readers for the blind call them (ISO 32000-1, table 348). */
const ROLES = { text: 'tv', choice: 'tv', checkbox: 'cb', radio: 'rb', button: 'pb', signature: undefined } as const;

/** What a tag is to say of a field that is only drawn. */
export function spokenField(annotation: PDFDict): LiteralDict | undefined {
  const Role = nameAt(annotation, 'Subtype') === 'Widget' ? ROLES[fieldType(annotation)] : undefined;
  if (!Role) return undefined;
  const isBox = Role === 'cb' || Role === 'rb';
  const isOn = (nameAt(annotation, 'AS') ?? 'Off') !== 'Off';
  return { O: 'PrintField', Role, checked: isBox ? (isOn ? 'on' : 'off') : undefined };
}
