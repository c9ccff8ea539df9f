import { event, given, message, request } from './member';
import { officeOptions } from './officeOptions';

export const conversionMembers = {
  /** → the Office converter available */
  officeConverter: request().answers<unknown>(),
  /** files (name, bytes), options → converted PDFs with the styles and properties found */
  convertOffice: request(given(), officeOptions).answers<unknown>(),
  /** bytes, target → bytes of the .doc or .xls file */
  convertLegacyOffice: request(given(), given()).answers<unknown>(),
  /** bytes, protection settings, linearise → protected PDF bytes */
  protectCreatedPdf: request(given(), given(), given()).answers<unknown>(),
  /** name, bytes → PDF bytes */
  postscriptToPdf: request(given(), given()).answers<unknown>(),
  /** source, options → PDF bytes */
  webToPdf: request(given(), given()).answers<unknown>(),
  /** source, options → converted pages and whether stopped */
  webSiteToPdf: request(given(), given()).answers<unknown>(),
  webStop: message(),
  /** done, found */
  onWebProgress: event(given(), given()),
  /** bytes, password → linearised PDF bytes */
  linearizePdf: request(given(), given()).answers<unknown>(),
  /** pixels, width, height, components, ratio → JPEG 2000 bytes */
  encodeJpx: request(given(), given(), given(), given(), given()).answers<unknown>(),
  /** → PDF search filter of Windows Search, or null */
  windowsSearchStatus: request().answers<unknown>(),
};
