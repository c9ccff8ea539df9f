import { targetIn } from '../folders/targetIn';
import { t } from '../i18n';

const LONGEST_STEM = 120;

/** The name under which a document is attached, without what some systems refuse in names. */
export function attachmentName(name: string, extension = 'pdf') {
  const stem = name
    .replace(/\.(pdf|tiff?)$/i, '')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what a name may not have
    .replace(/[<>:/\\|?*"\x00-\x1f]/g, '_')
    .replace(/[. ]+$/, '')
    .trim();
  return targetIn('', `${[...stem].slice(0, LONGEST_STEM).join('') || t('Document')}.${extension}`);
}

/** Names for the files of one message. Each keeps its extension, or gets that of a PDF. */
export function uniqueAttachmentNames(names: readonly string[]) {
  const taken = new Set<string>();
  return names.map(given => {
    const [, stem = given.trim(), extension = 'pdf'] = /^(.*)\.([a-z\d]{1,5})$/is.exec(given.trim()) ?? [];
    const ending = `.${extension.toLowerCase()}`;
    const base = attachmentName(stem).slice(0, -'.pdf'.length);
    let name = base + ending;
    for (let count = 2; taken.has(name.toLowerCase()); count++) name = `${base} (${count})${ending}`;
    taken.add(name.toLowerCase());
    return name;
  });
}
