/** The entries of the document information (ISO 32000-1, 14.3.3) that have fields of their own. */
export const TEXTS = { title: 'Title', author: 'Author', subject: 'Subject', keywords: 'Keywords' } as const;

/** Keys that claim PDF/X or PDF/E, which a rewritten file may no longer be. */
export const CLAIM_KEYS = ['GTS_PDFXVersion', 'GTS_PDFXConformance', 'GTS_PDFVTVersion', 'ISO_PDFEVersion'];
const NO_FREE_TEXTS = ['CreationDate', 'ModDate', 'Trapped', ...CLAIM_KEYS];
/** What the user has called this version of the file. It says nothing of a later one. */
export const LABEL_KEY = 'OstrelRevision';
const OWN_KEYS: readonly string[] = [...Object.values(TEXTS), 'Creator', 'Producer', LABEL_KEY, ...NO_FREE_TEXTS];

/** Whether an entry may hold what someone has typed. */
export const takesAnyText = (key: string) => !NO_FREE_TEXTS.includes(key);

/** The format gives it a meaning, so it is no property that a user could name. */
export const isOwnKey = (key: string) => OWN_KEYS.includes(key);
