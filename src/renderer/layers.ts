import type { PageRef } from '../core/document/pageRef';
import type { DocumentSource } from './pdf/opening/source';

export interface LayerProps {
  /** The page as it is shown: its rotation includes that of the view. */
  page: PageRef;
  source: DocumentSource;
  /** Pixels per point. */
  scale: number;
  /** A thumbnail: nothing on it can be reached. */
  minor?: boolean;
}

/** What lies over the picture of each page, from the bottom to the top. */
export const PAGE_LAYERS = [
  'searchHighlight',
  'compareHighlight',
  'tagHighlight',
  // Twice: for the tool "select" under all that can be clicked, for the tools of text above it.
  'textSelectBelow',
  'link',
  // What was added to the page lies over its own objects.
  'objectEdit',
  'letterhead',
  'objects',
  // Over the photos that were added, too.
  'watermark',
  'headerFooter',
  'content',
  'answers',
  // Below the controls: those that are there can be filled in while one draws more of them.
  'fields',
  'form',
  // Over the fields: what one takes of a comment is never out of reach.
  'annotation',
  'textEdit',
  'textSelectAbove',
  'cropVeil',
  'ocrText',
  'zone',
  'newLink',
  'recognitionZones',
  'readingZones',
  'viewAids',
  'loupeFrame',
  'reviewCursors',
  'zonePick',
] as const;

export type LayerId = (typeof PAGE_LAYERS)[number];

/** What a page keeps far from the view, for a screen reader or a long selection. */
export const TEXT_LAYERS: readonly LayerId[] = ['textSelectBelow', 'textSelectAbove'];

/** What is also shown on a thumbnail, where nothing of it can be reached. */
export const THUMBNAIL_LAYERS: readonly LayerId[] = [
  'letterhead',
  'objects',
  'watermark',
  'headerFooter',
  'content',
  'answers',
  'annotation',
  'cropVeil',
];
