import { IMAGE_EXTENSIONS, IMPORT_EXTENSIONS, IMPORT_OFFICE, IMPORT_PS, IMPORT_XPS } from '../creation/fileKinds';
import { french } from '../i18n';

interface Source {
  label: string;
  extensions: readonly string[];
}

const WEB = ['htm', 'html', 'shtml'];
const EMAIL = ['eml', 'msg'];

/** Which files of a watched folder are taken, in the order of its list. */
export const WATCH_SOURCES = {
  all: {
    label: french('Images, documents Office, pages web et e-mails'),
    extensions: [...IMAGE_EXTENSIONS, ...IMPORT_OFFICE, ...EMAIL, ...WEB],
  },
  every: { label: french('Tous les fichiers convertibles, et les PDF'), extensions: IMPORT_EXTENSIONS },
  pdf: { label: french('PDF seulement'), extensions: ['pdf'] },
  images: { label: french('Images seulement'), extensions: IMAGE_EXTENSIONS },
  office: { label: french('Documents Office seulement'), extensions: IMPORT_OFFICE },
  web: { label: french('Pages web (HTML) seulement'), extensions: WEB },
  email: { label: french('E-mails (.eml, .msg) seulement'), extensions: EMAIL },
  xps: { label: french('XPS et PostScript seulement'), extensions: [...IMPORT_XPS, ...IMPORT_PS] },
} as const satisfies Record<string, Source>;

export type WatchSource = keyof typeof WATCH_SOURCES;

/** Without dots, in lower case. */
export const watchExtensions = (source: WatchSource = 'all'): readonly string[] => WATCH_SOURCES[source].extensions;
