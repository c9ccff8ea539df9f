/** What only makes a document larger for who reads it. */
export interface CleanOptions {
  comments: boolean;
  bookmarks: boolean;
  tags: boolean;
  thumbnails: boolean;
  metadata: boolean;
  attachments: boolean;
  scripts: boolean;
  invalidLinks: boolean;
  commonFonts: boolean;
  alternates: boolean;
  /** Names of fonts, as the user has typed them: their programs leave the file. */
  neverEmbed?: string;
}

export const NO_CLEAN: CleanOptions = {
  comments: false,
  bookmarks: false,
  tags: false,
  thumbnails: false,
  metadata: false,
  attachments: false,
  scripts: false,
  invalidLinks: false,
  commonFonts: false,
  alternates: false,
};

/** What of it has gone. */
export interface CleanReport {
  comments: number;
  bookmarks: boolean;
  tags: boolean;
  thumbnails: number;
  metadata: boolean;
  attachments: number;
  scripts: number;
  invalidLinks: number;
  commonFonts: number;
  neverFonts: number;
  alternates: number;
}
