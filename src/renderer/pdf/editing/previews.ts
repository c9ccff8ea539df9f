// A page whose own content is edited is drawn from a preview: the page alone in a small PDF, as it will be saved.
import type { PageRef } from '../../../core/document/pageRef';
import { type ContentEdits, contentEdits, editPictures, editsContent } from '../../../core/pageObjects/contentEdits';
import type { ObjectsAlone } from '../../../core/pageObjects/leaveObjects';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import { isScanEdit } from '../../../core/text/scans/erasedAreas';
import { compact } from '../../../shared/compact';
import { type Off, Signal } from '../../../shared/signal';
import { binaries } from '../../state/comments/comments';
import { type EngineDocument, onDocumentEnded, startPdf } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { asOneFile } from '../workers/filePieces';
import { askReader } from './askReader';
import { contentConfigOf } from './contentConfig';
import type { PageView } from './pageView';

/** What a preview shows. The lists of a record never change in place. */
type Edited = ContentEdits & Pick<PageRef, 'pageIndex' | 'size' | 'takenLayer'>;

interface Preview extends Edited {
  source: DocumentSource;
  ready: Promise<PageView>;
  view?: PageView;
  failed?: boolean;
  /** How many draw from it. */
  holders: number;
  end(): void;
}

/** How many previews stay although nobody draws from them: undo and redo go back to them. Each takes about 2 MB. */
const MOST_UNUSED = 30;

/** The one that was asked for last comes last. */
const previews = new Set<Preview>();
/** Of the texts of its page, what each preview shows, also once it has ended: its picture may still be there. */
const shownEdits = new WeakMap<EngineDocument, readonly TextEdit[]>();
const changed = new Signal();
export const onPreviews = changed.on;

const editedPart = ({ pageIndex, size, takenLayer, ...page }: Edited): Edited =>
  compact({ ...contentEdits(page), pageIndex, size, takenLayer });

/** What is being typed joins the document in another list. */
const isSame = (list: readonly unknown[] = [], other: readonly unknown[] = []) =>
  list.length === other.length && list.every((item, index) => item === other[index]);

const find = (page: Edited, source: DocumentSource) =>
  [...previews].find(
    preview =>
      preview.source === source &&
      preview.pageIndex === page.pageIndex &&
      preview.hiddenTextGone === page.hiddenTextGone &&
      preview.takenLayer === page.takenLayer &&
      String(preview.size?.view) === String(page.size?.view) &&
      isSame(preview.textEdits, page.textEdits) &&
      isSame(preview.objectEdits, page.objectEdits) &&
      isSame(preview.erasedZones, page.erasedZones) &&
      isSame(preview.movedRules, page.movedRules),
  );

/** The preview of a page; nothing until it is ready. */
export const readyPreview = (page: Edited, source: DocumentSource) => find(page, source)?.view;

/** Why an edited page is still shown as it was before. */
export function lackedPreview(page: PageRef, source: DocumentSource): 'awaited' | 'failed' | undefined {
  if (!editsContent(page)) return undefined;
  const { view, failed } = find(page, source) ?? {};
  return view ? undefined : failed ? 'failed' : 'awaited';
}

/** The edited texts in a picture that was drawn from this file. */
export const editsInPicture = (pdf: EngineDocument) => shownEdits.get(pdf) ?? [];

/** Of several changes of a page in a row, only the last needs a preview: it waits for the one that is being made. */
export const previewsMade = (source: DocumentSource, pageIndex: number) =>
  Promise.allSettled(
    Array.from(previews, preview => preview.source === source && preview.pageIndex === pageIndex && preview.ready),
  );

/** Whoever goes on drawing from it holds it. */
export function previewOf(page: Edited, source: DocumentSource): Promise<PageView> {
  const preview = find(page, source) ?? begin(page, source);
  previews.delete(preview);
  previews.add(preview);
  return preview.ready;
}

function begin(edited: Edited, source: DocumentSource): Preview {
  const page = editedPart(edited);
  const loading = load(source, page);
  const preview: Preview = {
    ...page,
    source,
    ready: loading.then(({ view }) => view),
    holders: 0,
    end() {
      previews.delete(preview);
      loading.then(
        ({ destroy }) => destroy(),
        () => {},
      );
    },
  };
  preview.ready.then(
    view => {
      preview.view = view;
      shownEdits.set(view.pdf, page.textEdits);
      changed.emit();
      endUnused();
    },
    // A preview that fails stays: nobody tries again before the page has changed.
    () => {
      preview.failed = true;
      changed.emit();
    },
  );
  return preview;
}

async function load(source: DocumentSource, page: Edited, alone?: ObjectsAlone, corrected: readonly TextEdit[] = []) {
  const pictures = binaries.bytesOf(editPictures([page]));
  const parts = await askReader(source, page.pageIndex, async (ask, name, { start, begun }) => [
    ...start,
    await ask('preview', name, contentEdits(page), begun, { box: page.size?.view, alone, pictures, corrected }),
  ]);
  const { pdf, destroy } = await startPdf(asOneFile(parts), undefined, { shared: true });
  // The objects have the numbers of the file, so its layers are shown here as there.
  const view: PageView = { pdf, pageIndex: 0, contentConfig: contentConfigOf(page, source) };
  return { view, destroy };
}

/** Nothing but some objects of a page, as they are edited. Whoever asks for this view ends it. */
export const viewOfObjects = (page: Edited, source: DocumentSource, alone: ObjectsAlone) =>
  load(
    source,
    { ...editedPart(page), textEdits: [], objectEdits: page.objectEdits.filter(({ id }) => alone.keys.includes(id)) },
    alone,
    page.textEdits.filter(isScanEdit),
  );

/** Makes a preview that nobody sees, unless there is one: the first takes several times as long as all others. */
export function tryOut(page: Edited, source: DocumentSource) {
  if (previews.size) return;
  previewOf(page, source)
    .then(async view => (await import('../drawing/readAhead')).readAhead(view))
    .catch(() => {});
}

function endUnused() {
  const unused = [...previews].filter(({ view, holders }) => view && holders === 0);
  for (const preview of unused.slice(0, -MOST_UNUSED)) preview.end();
}

/** As long as it is held, a preview is not ended. Any other view needs no holding. */
export function holdPreview(view: PageView): Off {
  const preview = [...previews].find(preview => preview.view === view);
  if (!preview) return () => {};
  preview.holders++;
  return () => {
    preview.holders--;
    endUnused();
  };
}

/** Unless somebody draws from it. */
export function dropPreview(view: PageView) {
  for (const preview of previews) if (preview.view === view && preview.holders === 0) preview.end();
}

onDocumentEnded(pdf => {
  for (const preview of previews) if (preview.source.pdf === pdf) preview.end();
});
