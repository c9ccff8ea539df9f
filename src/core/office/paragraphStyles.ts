import { entriesByName } from '../zip/zipEntries';
import { namedStyles, wordStyles } from './readStyles';
import { styleLabel } from './styleNames';

export interface ParagraphStyle {
  name: string;
  label: string;
}

/** The styles that a Word or OpenDocument text defines, each once. None for any other file. */
export async function paragraphStyles(bytes: Uint8Array): Promise<ParagraphStyle[]> {
  const parts = entriesByName(bytes);
  const styles = parts.has('word/document.xml') ? await wordStyles(parts) : await namedStyles(parts);
  const names = new Map<string, string>();
  for (const name of styles.values()) {
    const key = name.toLowerCase();
    if (!names.has(key)) names.set(key, name);
  }
  return Array.from(names.values(), name => ({ name, label: styleLabel(name) }));
}
