import { isCfb } from '../compoundFiles/readCfb';
import { customFieldName } from '../document/customFieldName';
import { latin1 } from '../pdf/strings';
import { entriesByName } from '../zip/zipEntries';
import { readOpenDocument, readOpenXml } from './packageProperties';
import { readPropertySets } from './propertySets';
import { readRtfProperties } from './rtfProperties';

/** Takes a property of the document. */
export type PutProperty = (name: string, value: string) => void;

const LONGEST_VALUE = 2000;
/** In bytes: they stand before the text. */
const RTF_HEAD = 4 * 1024 * 1024;
/** A file can bring a million. */
const MOST = 1000;

/**
 * The category, the company, the manager and the document's own properties, by the names that they get in a PDF. What can't
 * be read is left out.
 */
export async function officeProperties(name: string, bytes: Uint8Array): Promise<Record<string, string>> {
  const found = new Map<string, string>();
  const put: PutProperty = (given, value) => {
    const [field, text] = [customFieldName(given), value.replace(/\s+/g, ' ').trim()];
    if (field && text && !found.has(field) && found.size < MOST) found.set(field, text.slice(0, LONGEST_VALUE));
  };
  const parts = entriesByName(bytes);
  if (['core', 'app', 'custom'].some(part => parts.has(`docProps/${part}.xml`))) await readOpenXml(parts, put);
  else if (parts.has('meta.xml')) await readOpenDocument(parts, put);
  else if (isCfb(bytes)) readPropertySets(bytes, put);
  else if (/\.rtf$/i.test(name) || latin1(bytes.subarray(0, 5)) === '{\\rtf')
    readRtfProperties(latin1(bytes.subarray(0, RTF_HEAD)), put);
  return Object.fromEntries(found);
}
