// What may be typed into a field and how it is shown. In a file this is three scripts, which call the form functions
// that PDF readers provide. They are only recognised here, never run.
import { french } from '../../i18n';

export interface NumberFormat {
  decimals: number;
  /** 0 "1,234.56", 1 "1234.56", 2 "1.234,56", 3 "1234,56", 4 "1'234.56". */
  separators: number;
  /** Negative numbers stand in brackets, in red, or both. */
  parentheses: boolean;
  red?: true;
  currency: string;
  currencyBefore: boolean;
}

/** Of the plain answer. */
export interface Bounds {
  min?: number;
  max?: number;
}

export type InputFormat =
  | { kind: 'date' | 'time'; pattern: string }
  /** French, but for the address. */
  | { kind: 'phone' | 'zip' | 'nir' | 'email' }
  /** Of the United States. Their answers are digits alone, which are shown grouped. */
  | { kind: 'usPhone' | 'usZip' | 'zip4' | 'ssn' }
  | { kind: 'mask'; mask: string }
  | ({ kind: 'number'; format: NumberFormat } & Bounds)
  /** The answer is "0.2" where "20%" is shown. */
  | ({ kind: 'percent'; decimals: number; separators: number; signBefore?: true } & Bounds);

export type FormatKind = InputFormat['kind'];

export const PHONE_MASK = '99 99 99 99 99';
export const ZIP_MASK = '99999';
export const NIR_MASK = '9 99 99 OO 999 999 99';

/** In the order in which they are offered. */
export const FORMAT_LABELS: Readonly<Record<FormatKind, string>> = {
  date: french('Date'),
  time: french('Heure'),
  phone: french('Téléphone'),
  zip: french('Code postal'),
  nir: french('N° de sécurité sociale'),
  usPhone: french('Téléphone (États-Unis)'),
  usZip: french('Code postal (États-Unis)'),
  zip4: french('Code ZIP+4 (États-Unis)'),
  ssn: french('N° de sécurité sociale (États-Unis)'),
  email: french('Adresse e-mail'),
  number: french('Nombre'),
  percent: french('Pourcentage'),
  mask: french('Masque personnalisé'),
};

/** Formats that are offered only to a field that has one. */
export const FOREIGN_FORMATS: readonly FormatKind[] = ['usPhone', 'usZip', 'zip4', 'ssn', 'percent'];

export const DEFAULT_NUMBER_FORMAT: NumberFormat = {
  decimals: 2,
  separators: 3,
  parentheses: false,
  currency: '',
  currencyBefore: false,
};
