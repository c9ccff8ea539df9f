// What nobody sees of a document, but its file still tells.

/** What is to leave a copy. Whatever is absent stays. */
export interface SanitizeOptions {
  /** With what the programs that made the document keep in it for themselves. */
  metadata?: boolean;
  javascript?: boolean;
  attachments?: boolean;
  /** Links that lead outside. */
  links?: boolean;
  /** With `links`: those within the document too. */
  allLinks?: boolean;
  comments?: boolean;
  bookmarks?: boolean;
  destinations?: boolean;
  formFields?: 'flatten' | 'remove';
  hiddenLayers?: boolean;
  searchIndex?: boolean;
  croppedContent?: boolean;
  alternates?: boolean;
  /** Opens the file. */
  password?: string;
}

export interface SanitizeReport {
  metadataRemoved: boolean;
  scriptsRemoved: number;
  attachmentsRemoved: number;
  linksRemoved: number;
  commentsRemoved: number;
  bookmarksRemoved: number;
  destinationsRemoved: number;
  fieldsRemoved: number;
  /** The full names of those that stay, answers and all: their pages could not show these. */
  keptFields?: string[];
  hiddenLayersRemoved: number;
  objectsRemoved: number;
  croppedPagesCleaned?: number;
  /** Of so many others, what they draw outside the visible area could not be removed. */
  croppedPagesLeft?: number;
  alternatesRemoved?: number;
}

/** What of all this a document has. */
export interface SanitizeInventory {
  metadata: boolean;
  scripts: number;
  attachments: number;
  links: number;
  internalLinks: number;
  comments: number;
  bookmarks: number;
  destinations: number;
  fields: number;
  hiddenLayers: number;
  croppedPages: number;
  searchIndex: boolean;
  alternates: number;
}
