import { type DocFacts, type FontFact, formatBytes, readDocFacts } from '../../../core/opening/docFacts';
import { openPdf } from '../../../core/pdf/openPdf';
import type { ScreenFont } from '../../../core/systemFonts/screenFont';
import { units } from '../../i18n';
import { editableDoc, sizeInPoints } from '../../pdf/opening/source';
import { screenFonts } from '../../pdf/reading/screenFonts';
import { documentState } from '../../state/document/document';
import { openedBy } from '../../state/document/encryption';
import { listFonts, textStyles } from '../../state/typing/textStyles';
import type { AppWindow } from '../../window/appWindow';
import { describeSizes } from './describeSizes';

/** What the dialog tells of the file. Where it says nothing, a member is absent or empty. */
export interface DocumentFacts extends Omit<DocFacts, 'baseUrl'> {
  location?: string;
  fileSize: string;
  pageSizes: string;
}

/** Tells fonts apart. */
export const fontFactKey = ({ name, type, embedded }: FontFact) => `${name}|${type}|${embedded}`;

export async function readDocumentFacts(app: AppWindow): Promise<DocumentFacts | null> {
  const { sources, file, pages } = app.get(documentState);
  const saved = await readSaved(app);
  const all = saved
    ? [saved.facts]
    : await Promise.all(sources.map(async source => readDocFacts(await editableDoc(source), source.bytes)));
  const [first] = all;
  const bytes = saved?.bytes ?? sources[0]?.bytes;
  if (!first || !bytes) return null;

  const fonts = new Map(all.flatMap(facts => facts.fonts.map(font => [fontFactKey(font), font])));
  const sizes = pages.flatMap(page => sizeInPoints(app.doc.source(page.sourceId), page) ?? []);
  return {
    ...first,
    ...(file?.location && { location: file.location }),
    fileSize: units(formatBytes(bytes.length)),
    pageSizes: describeSizes(sizes),
    fonts: [...fonts.values()].sort((a, b) => a.name.localeCompare(b.name, 'fr')),
  };
}

/** After a save the document's file is no longer the one that was opened. */
async function readSaved(app: AppWindow) {
  const { sources, file, extras } = app.get(documentState);
  const location = file?.location;
  if (!location) return undefined;
  try {
    const [onDisk] = await app.platform.fileInfo([location]);
    if (!onDisk || onDisk.size === sources[0]?.bytes.length) return undefined;
    const { bytes } = await app.platform.readFile(location);
    const facts = readDocFacts(await openPdf(bytes, await openedBy(app, extras)), bytes);
    return { bytes, facts };
  } catch {
    // What was opened still tells most of it.
    return undefined;
  }
}

/** For fonts that are not embedded, by their keys. */
export async function loadScreenFonts(app: AppWindow, fonts: readonly FontFact[], signal: AbortSignal) {
  await listFonts(app).catch(() => {}); // then only those that the browser finds by name count as installed
  const { installed } = app.get(textStyles);
  const shown = new Map<string, ScreenFont>();
  for (const { pdf } of app.get(documentState).sources) {
    const rest = fonts.filter(font => !shown.has(fontFactKey(font)));
    for (const [key, font] of await screenFonts(pdf, rest, installed, fontFactKey, signal)) shown.set(key, font);
  }
  return shown;
}
