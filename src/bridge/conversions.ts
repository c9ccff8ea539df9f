import type { WebPdf, WebSiteResult } from '../core/creation/webPages';
import type { OfficeConversionResult, OfficeFailure } from '../core/office/officeResult';
import { isRecord } from '../shared/json';
import { type Argument, bytes, event, listOf, message, number, request, text } from './member';
import { officeOptions } from './officeOptions';
import { webOptions, webSource } from './webOptions';

export type OfficeConverter = 'libreoffice' | 'microsoft';

const namedFile: Argument<{ name: string; bytes: Uint8Array }> = value => {
  const file = isRecord(value) ? value : {};
  return { name: text()(file.name), bytes: bytes(file.bytes) };
};

export const conversionMembers = {
  /** Null when none is installed. */
  officeConverter: request().answers<OfficeConverter | null>(),
  /** In the order of the documents. One that fails keeps no other back. */
  convertOffice: request(listOf(namedFile), officeOptions).answers<(OfficeConversionResult | OfficeFailure)[]>(),
  /** A .docx document becomes a "doc", an .xlsx workbook an "xls". */
  convertLegacyOffice: request(bytes, text()).answers<Uint8Array>(),
  /** Its name and bytes. Fails with "NOGS" when no interpreter is installed. */
  postscriptToPdf: request(text(), bytes).answers<Uint8Array>(),
  webToPdf: request(webSource, webOptions).answers<WebPdf>(),
  webSiteToPdf: request(webSource, webOptions).answers<WebSiteResult>(),
  /** Ends the site of this page with what is converted. */
  webStop: message(),
  /** How many pages are converted, and how many found. */
  onWebProgress: event(number, number),
};
