import { defineSlice } from '../../window/slices';

export type PageDialog =
  | 'combine'
  | 'split'
  | 'extract'
  | 'rotatePages'
  | 'pageRange'
  | 'movePages'
  | 'numberAll'
  | 'numberSelection'
  | 'flatten'
  | 'optimize'
  | 'commentExport'
  | 'commentSummary'
  | 'properties'
  | 'distribute'
  | 'sendMail'
  | 'sendFax'
  | 'calculationOrder'
  | 'protectCertificates'
  | 'visualCompare'
  | 'batesFiles';

/** The dialogs that need nothing but the document to open. One is open at a time. */
export const pageDialogs = defineSlice({
  open: null as PageDialog | null,
  /** With which part the properties open. */
  propertiesTab: 'description' as 'description' | 'custom',
});
