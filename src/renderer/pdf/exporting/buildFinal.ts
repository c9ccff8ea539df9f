import type { BuildOptions } from '../../../core/build/build';
import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import { withUnsureFigures } from '../../../core/ocr/pageReading';
import { adoptForeignRedactions } from '../../../core/redaction/zones';
import { type BuildChoices, buildDocument } from '../building/buildDocument';
import type { DocumentSource } from '../opening/source';
import { drawUnreadPages } from './drawUnreadPages';
import type { ExportWatch } from './inExportWorker';

/** Hidden layers don't leave a document that becomes a file of another format, and answers are text like any other. */
export const FINAL = {
  plain: true,
  isPrint: true,
  flatten: { comments: [], fields: true, layers: true },
  keepLayerState: true,
} satisfies BuildChoices & BuildOptions;

interface Opened {
  sources: readonly DocumentSource[];
  pages: Pages;
  extras: DocumentExtras;
}

interface FinalChoice extends ExportWatch {
  title: string;
  /** The form's fields stay fields. */
  keepFields?: boolean | undefined;
}

/**
 * The finished PDF of a file that no window shows. `isDrawn` tells of pages that only the rendering engine can read: they
 * are pictures.
 */
export async function buildFinal({ sources, pages, extras }: Opened, { title, keepFields, ...watch }: FinalChoice) {
  const marked = withUnsureFigures(await withMarks(sources, pages));
  const { bytes } = await buildDocument(sources, marked, extras, {
    ...FINAL,
    flatten: { ...FINAL.flatten, fields: !keepFields },
    title,
    ...watch,
  });
  const drawn = await drawUnreadPages(bytes, marked, sources, watch);
  return { bytes: drawn ?? bytes, isDrawn: !!drawn };
}

/** With zones where another program has marked something for redaction. */
async function withMarks(sources: readonly DocumentSource[], pages: Pages) {
  const { readForeignRedactions } = await import('../../../core/redaction/readForeignRedactions');
  const marked: (typeof pages)[number][] = [];
  for (const page of pages) {
    const source = sources.find(({ id }) => id === page.sourceId);
    if (!source || source.damaged) marked.push(page);
    else {
      const doc = await source.editable;
      marked.push({ ...page, foreignRedactions: readForeignRedactions(doc.getPage(page.pageIndex)) });
    }
  }
  return adoptForeignRedactions(marked);
}
