// A portfolio shows a document's attachments as a list with columns, an order and folders.
import { byText } from '../../shared/byText';
import { type FileFacts, FOLDER_FIELD } from '../document/attachment';
import { french, t } from '../i18n';
import { isoFromPdfDate } from '../pdf/dates';

export interface PortfolioLayout {
  fields: readonly PortfolioField[];
  /** The main key first. */
  sort: readonly { key: string; ascending: boolean }[];
  view: 'details' | 'tile' | 'hidden' | null;
  /** The `attachmentId` of the file shown first; absent, the document's own pages. */
  initial?: string;
  /** Files are placed in the folders of the standard. */
  tree: boolean;
  /** Paths that exist even when they are empty. */
  folders?: readonly string[];
}

/** A column. */
export interface PortfolioField {
  key: string;
  kind: FieldKind;
  label: string;
  shown: boolean;
}

export const STANDARD_FIELDS = {
  name: { key: 'FileName', label: french('Nom') },
  description: { key: 'Description', label: french('Description') },
  folder: { key: FOLDER_FIELD, label: french('Dossier') },
  size: { key: 'Size', label: french('Taille') },
  compressed: { key: 'CompressedSize', label: french('Taille compressée') },
  modified: { key: 'ModDate', label: french('Modifié') },
  created: { key: 'CreationDate', label: french('Créé') },
} as const;
type StandardKind = keyof typeof STANDARD_FIELDS;
export type FieldKind = StandardKind | 'text' | 'date' | 'number';

export const isStandard = (kind: FieldKind): kind is StandardKind => Object.hasOwn(STANDARD_FIELDS, kind);

export const standardLabel = (kind: FieldKind) => (isStandard(kind) ? t(STANDARD_FIELDS[kind].label) : t('Colonne'));

export const standardField = (kind: StandardKind): PortfolioField => ({
  key: STANDARD_FIELDS[kind].key,
  kind,
  label: standardLabel(kind),
  shown: true,
});

const standardFields = (...kinds: (StandardKind | false)[]) => kinds.flatMap(kind => (kind ? standardField(kind) : []));

export const defaultPortfolioLayout = (withFolders: boolean): PortfolioLayout => ({
  fields: standardFields('name', withFolders && 'folder', 'size', 'modified'),
  sort: standardFields(withFolders && 'folder', 'name').map(({ key }) => ({ key, ascending: true })),
  view: 'details',
  tree: false,
});

/** For a portfolio that names no columns. */
export function fallbackFields(attachments: readonly FileFacts[]): PortfolioField[] {
  const ifAny = (kind: 'folder' | 'modified') => attachments.some(attachment => attachment[kind]) && kind;
  return standardFields('name', ifAny('folder'), 'description', ifAny('modified'), 'size');
}

/** For keys that are made here: those of other programs are carried whatever they are. */
export const isFieldKey = (key: string) => /^[\w.-]{1,64}$/.test(key) && key !== 'Type';

export function newFieldKey(title: string, taken: Iterable<string>): string {
  const reserved = ['Type', ...Object.values(STANDARD_FIELDS).map(field => field.key), ...taken];
  const used = new Set(reserved.map(key => key.toLowerCase()));
  const letters = title
    .normalize('NFD')
    .replace(/[^a-z\d]/gi, '')
    .slice(0, 24);
  const stem = letters.replace(/^\d/, 'C$&') || 'Colonne';
  let key = stem;
  for (let number = 2; used.has(key.toLowerCase()); number++) key = `${stem}${number}`;
  return key;
}

/** Dates are ISO texts. */
export function fieldValue(attachment: FileFacts, { key, kind }: PortfolioField): string | number | undefined {
  if (kind === 'size') return attachment.size;
  if (kind === 'compressed') return attachment.compressedSize ?? attachment.size;
  if (isStandard(kind)) return attachment[kind];
  const value = attachment.values && Object.hasOwn(attachment.values, key) ? attachment.values[key] : undefined;
  return (kind === 'date' && typeof value === 'string' && isoFromPdfDate(value)) || value;
}

/** A number as it is typed: "1 234,5". */
export const typedNumber = (value: string | number) =>
  typeof value === 'number' ? value : Number(value.replace(/\s/g, '').replace(',', '.') || Number.NaN);

/** Empty cells come last. */
export function compareByField(a: FileFacts, b: FileFacts, field: PortfolioField): number {
  const [first = '', second = ''] = [fieldValue(a, field), fieldValue(b, field)];
  if (first === '' || second === '') return Number(first === '') - Number(second === '');
  const areNumbers = field.kind === 'number' || (typeof first === 'number' && typeof second === 'number');
  return areNumbers ? (typedNumber(first) || 0) - (typedNumber(second) || 0) : byText(`${first}`, `${second}`);
}

export function sortByLayout<File extends FileFacts>(
  attachments: readonly File[],
  sort: PortfolioLayout['sort'],
  fields: readonly PortfolioField[],
): File[] {
  const known = [...fields, ...standardFields(...(Object.keys(STANDARD_FIELDS) as StandardKind[]))];
  const keys = sort.flatMap(({ key, ascending }) => {
    const field = known.find(field => field.key === key);
    return field ? [{ field, direction: ascending ? 1 : -1 }] : [];
  });
  if (keys.length === 0) return [...attachments];
  return attachments.toSorted(
    (a, b) =>
      keys.reduce((order, { field, direction }) => order || direction * compareByField(a, b, field), 0) ||
      byText(a.name, b.name),
  );
}

/** The PDF date for "19/11/2026" or "2026-11-19"; null for a day that doesn't exist. */
export function pdfDateText(typed: string): string | null {
  const text = typed.trim();
  if (/^D:\d{4}/.test(text)) return text;
  const fields =
    /^(\d\d?)[/.-](\d\d?)[/.-](\d{4})$/.exec(text)?.slice(1).reverse() ?? /^(\d{4})-(\d\d)-(\d\d)/.exec(text)?.slice(1);
  const iso = fields?.map(field => field.padStart(2, '0')).join('-') ?? '';
  const exists = !iso.startsWith('0000') && new Date(iso).toJSON()?.startsWith(iso);
  return exists ? `D:${iso.replaceAll('-', '')}` : null;
}
