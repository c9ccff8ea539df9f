// The forms data format (ISO 32000-1, 12.7.7).
import { latin1Bytes, toHex } from '../../pdf/strings';
import type { DataKind, FieldKinds, FormValue, FormValues } from '../formValue';
import { answerTexts } from './answerText';

export function exportFdf(values: FormValues, fileName: string, kinds: FieldKinds): Uint8Array<ArrayBuffer> {
  const fields = Object.entries(values).map(
    ([name, value]) => `<< /T ${pdfString(name)} /V ${pdfValue(value, kinds[name])} >>`,
  );
  const lines = [
    '%FDF-1.2',
    '%\xe2\xe3\xcf\xd3',
    '1 0 obj',
    `<< /FDF << ${fileName ? `/F ${pdfString(fileName)} ` : ''}/Fields [`,
    fields.join('\n'),
    '] >> >>',
    'endobj',
    'trailer',
    '<< /Root 1 0 R >>',
    '%%EOF',
    '',
  ];
  return latin1Bytes(lines.join('\n'));
}

function pdfValue(value: FormValue, kind?: DataKind): string {
  if (Array.isArray(value)) return `[${value.map(pdfString).join(' ')}]`;
  const [text = ''] = answerTexts(value);
  const isState = typeof value === 'boolean' || kind === 'radio' || kind === 'checkbox';
  // A name holds bytes.
  return isState && /^[ -\xff]+$/.test(text) ? pdfName(text) : pdfString(text);
}

const pdfName = (text: string) =>
  `/${text.replace(/[^!-~]|[#()<>[\]{}/%]/g, character => `#${toHex([character.charCodeAt(0)])}`)}`;

function pdfString(text: string): string {
  if (/^[ -~]*$/.test(text)) return `(${text.replace(/[\\()]/g, '\\$&')})`;
  const units = text.replace(/[\s\S]/g, unit => unit.charCodeAt(0).toString(16).padStart(4, '0'));
  return `<FEFF${units.toUpperCase()}>`;
}
