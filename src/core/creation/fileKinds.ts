/** What makes a PDF of a file. */
export type FileKind = 'pdf' | 'image' | 'office' | 'mail' | 'web' | 'xps' | 'postscript';

const extensions = (list: string): readonly string[] => list.split(/\s+/);

export const IMAGE_EXTENSIONS = extensions(
  'png jpg jpeg tif tiff bmp gif webp jp2 jpx jpf j2k j2c tga pcx wbmp psd pcd',
);
export const IMPORT_OFFICE = extensions('doc docx docm rtf odt txt xls xlsx xlsm ods csv ppt pptx pptm odp');
export const IMPORT_WEB = extensions('eml msg htm html shtml');
export const IMPORT_XPS = extensions('xps oxps');
export const IMPORT_PS = extensions('ps eps');

/** Of all files that the program takes, without their dot. */
export const IMPORT_EXTENSIONS: readonly string[] = [
  'pdf',
  ...IMAGE_EXTENSIONS,
  ...IMPORT_OFFICE,
  ...IMPORT_WEB,
  ...IMPORT_XPS,
  ...IMPORT_PS,
];

/** Of those that batches take. */
export const BATCH_EXTENSIONS: readonly string[] = [
  'pdf',
  ...IMAGE_EXTENSIONS,
  ...IMPORT_OFFICE,
  ...IMPORT_XPS,
  ...IMPORT_PS,
];

const KINDS: ReadonlyMap<string, FileKind> = new Map(
  Object.entries({
    pdf: ['pdf'],
    image: IMAGE_EXTENSIONS,
    office: IMPORT_OFFICE,
    mail: ['eml', 'msg'],
    web: ['htm', 'html', 'shtm', 'shtml'],
    xps: IMPORT_XPS,
    postscript: IMPORT_PS,
  } satisfies Record<FileKind, readonly string[]>).flatMap(([kind, types]) =>
    types.map(type => [type, kind as FileKind] as const),
  ),
);

/** Of an extension in lower case. Undefined for one that the program doesn't know. */
export const kindOfType = (type: string) => KINDS.get(type);
