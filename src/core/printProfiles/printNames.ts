import { decoded } from '../../shared/decoded';
import { fileName } from '../../shared/fileName';

/** What the name of a printed file is made of. */
export interface PrintNames {
  /** Of the printed document. */
  name: string;
  profile: string;
  date: Date;
}

/** In letters, without the extension. */
const LONGEST_NAME = 150;

/** The name that a template such as "Facture {date} {nom}" gives, with its extension. */
export function printFileName(template: string, { name, profile, date }: PrintNames): string {
  const two = (number: number) => String(number).padStart(2, '0');
  const day = [date.getFullYear(), two(date.getMonth() + 1), two(date.getDate())].join('-');
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map(two).join('-');
  const wanted = (template || '{nom}')
    .replaceAll('{nom}', () => name)
    .replaceAll('{profil}', () => profile)
    .replaceAll('{date}', day)
    .replaceAll('{heure}', time)
    .replace(/\.pdf$/i, '')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: no system takes them in a name
    .replace(/[<>:"/\\|?*\x00-\x1f]/g, '-')
    .replace(/\s+/g, ' ')
    .trim();
  // Never half of an emoji.
  const kept = wanted.slice(0, LONGEST_NAME).replace(/[\ud800-\udbff]$/, '');
  return `${kept.replace(/[. ]+$/, '') || 'Document'}.pdf`;
}

/** "Microsoft Word - Devis.docx": the name of the program comes first. A document's own name may hold dashes, too. */
const PROGRAM = /^Microsoft®? (?:Office )?[\p{L}\d]+\s+[-–]\s+/u;
/** "notes - Bloc-notes": the title of its window, in each of our languages. Others may be called « Editor », too. */
const NOTEPAD = / - (?:Bloc-notes|Notepad|Bloc de notas|(?<=\.\w{2,4} - )Editor)$/;
/** A document's own name may hold slashes: "Tarifs 2024/2025". */
const isPath = (name: string) => /^(?:[a-z]:[\\/]|[\\/])/i.test(name);
const isAddress = (name: string) => /^\w+:\/\//.test(name);
/**
 * Word says after it how a file is open: "Bilan.doc [Mode de compatibilité]". LibreOffice counts the prints of a document
 * whose sheets differ: "Plans.odt 1".
 */
const EXTENSION =
  /\.(?:docx?|docm|dotx?|xlsx?|xlsm|xlsb|pptx?|pptm|ppsx?|f?od[tspg]|rtf|txt|csv|pdf|xps|html?|eml|msg|vsdx?|dwg|dxf|jpe?g|png|gif|bmp|tiff?|heic|webp|svg)(?: \[[^\]]+\])*(?=(?: \d+)?$)/i;

/** The name of a document, from that under which a program has sent its print. */
export function jobDocumentName(jobName: string): string {
  // A star stands before what is not saved.
  const name = jobName.trim().replace(/^\*/, '').replace(PROGRAM, '').replace(NOTEPAD, '');
  return lastPart(name).trim().replace(EXTENSION, '').trim() || 'Document';
}

/** Pages without a title, and files shown by a browser, are sent under their address. */
function lastPart(name: string): string {
  if (isPath(name)) return fileName(name);
  return isAddress(name) ? decoded(fileName(name.replace(/[?#].*$/, ''))) : name;
}
