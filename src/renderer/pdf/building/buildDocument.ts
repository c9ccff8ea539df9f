import { picturesBeside } from '../../../core/addedObjects/takenLayer';
import type { BuildOptions, BuildResult } from '../../../core/build/build';
import type { Part } from '../../../core/build/buildParts';
import { binariesOf } from '../../../core/comments/file/binariesOf';
import { addedContents } from '../../../core/document/attachment';
import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { sourceIdsOf } from '../../../core/document/pageRef';
import { iconsOf } from '../../../core/forms/fields/iconsOf';
import type { Rect } from '../../../core/geometry/geometry';
import { editPictures } from '../../../core/pageObjects/contentEdits';
import { compact } from '../../../shared/compact';
import { binaries } from '../../state/comments/comments';
import { redactionStyleOf } from '../../state/redaction/redactionStyle';
import type { DocumentSource } from '../opening/source';
import { askInWorker, buildInWorker, buildPartsInWorker, type TakePart } from './buildInWorker';
import type { AboutBuilt, Subject } from './buildMessages';
import { damagedNotice } from './joinable';

export interface BuildChoices {
  /** Without its password protection: for the program's own use, never for what leaves as the user's document. */
  plain?: boolean;
  /** The layers are written as they are shown now. */
  keepLayerState?: boolean;
  signal?: AbortSignal;
}

/** Of the sources, only those count that make these pages. */
export async function buildDocument(
  sources: readonly DocumentSource[],
  pages: Pages,
  extras: DocumentExtras,
  choices: BuildChoices & BuildOptions,
): Promise<BuildResult> {
  const { files, options, signal, drawPage } = await prepareBuild(sources, pages, extras, choices);
  return buildInWorker(files, pages, options, signal, drawPage);
}

/** Builds many files of a document, of which `take` is given one after the other. */
export async function buildDocumentParts(
  sources: readonly DocumentSource[],
  parts: readonly Part[],
  extras: DocumentExtras,
  take: TakePart,
  choices: BuildChoices & BuildOptions,
): Promise<void> {
  const pages = parts.flatMap(part => part.pages);
  const { files, options, signal, drawPage } = await prepareBuild(sources, pages, extras, choices);
  await buildPartsInWorker(files, parts, take, options, signal, drawPage);
}

/** Builds the document without writing it: that only answers a question. */
export async function askBuilt<About extends Subject>(
  sources: readonly DocumentSource[],
  pages: Pages,
  extras: DocumentExtras,
  about: About,
  question: AboutBuilt[About]['question'],
  choices: BuildChoices & BuildOptions,
): Promise<AboutBuilt[About]['answer']> {
  const { files, options, signal, drawPage } = await prepareBuild(sources, pages, extras, choices);
  return askInWorker(files, pages, about, question, options, signal, drawPage);
}

/** What the worker is to get for these pages. */
export async function prepareBuild(
  sources: readonly DocumentSource[],
  pages: Pages,
  extras: DocumentExtras,
  { plain, keepLayerState, signal, onStep = () => {}, ...options }: BuildChoices & BuildOptions,
) {
  onStep(`préparation (${pages.length} page(s))`);

  const ids = sourceIdsOf(
    pages,
    sources.map(({ id }) => id),
  );
  const used = sources.filter(({ id }) => ids.includes(id));
  const damaged = used.find(source => source.damaged);
  if (damaged && !options.isPrint) throw new Error(damagedNotice(damaged));

  // Nobody sees attachments on paper.
  const attachments = options.isPrint ? undefined : extras.attachments;
  return {
    files: new Map(await Promise.all(used.map(async source => [source.id, await readableFile(source)] as const))),
    options: {
      onStep,
      // The build tells of those that can't be read.
      binaries: binaries.bytesOf([
        ...binariesOf(pages),
        ...editPictures(pages),
        ...picturesBeside(pages),
        ...iconsOf(pages),
        ...addedContents(attachments),
      ]),
      ...options,
      ...(keepLayerState && { layerStates: await layerStatesOf(used) }),
      extras: compact({
        ...extras,
        attachments,
        redactionStyle: redactionStyleOf(extras),
        ...(plain && { security: null }),
      }),
      passwords: passwordsOf(used),
      names: new Map(used.map(({ id, name }) => [id, name])),
      formGroups: new Map(used.flatMap(({ id, formGroup }) => (formGroup ? [[id, formGroup]] : []))),
    },
    signal,
    async drawPage(page: PageRef, zones: readonly Rect[]) {
      const source = used.find(({ id }) => id === page.sourceId) as DocumentSource;
      return (await import('./redactionPictures')).drawWithoutZones(source, page, zones);
    },
  };
}

/** Of a damaged one, only the engine can read the pages: blank ones take their place, see `completePages`. */
async function readableFile({ damaged, bytes, sizes }: DocumentSource) {
  return damaged ? (await import('../../../core/pages/createBlankPdf')).createBlankPages(sizes) : bytes;
}

/** By source id, for those that are encrypted. */
export const passwordsOf = (sources: readonly DocumentSource[]) =>
  new Map(
    sources.flatMap(({ id, password, ownerPassword, encryption }) =>
      encryption ? [[id, password || ownerPassword || ''] as const] : [],
    ),
  );

/** By source id, then by layer: whether the screen shows it. */
export async function layerStatesOf(sources: readonly DocumentSource[]) {
  const states = new Map<string, Map<string, boolean>>();
  for (const { id, contentConfig, editorLayerIds } of sources) {
    const groups = [...(await contentConfig.catch(() => []))].filter(([key]) => !editorLayerIds.includes(key));
    if (groups.length) states.set(id, new Map(groups.map(([key, group]) => [key, group.visible])));
  }
  return states;
}
