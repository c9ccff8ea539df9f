import { webOptions } from '../../bridge/webOptions';
import { WEB_SHEET_DEFAULTS, type WebPdfOptions } from '../../core/creation/webPages';
import { webMargins } from '../../core/creation/webSheet';
import { defineSlice } from '../window/slices';
import { readStoredJson, writeStoredJson } from './storage/storage';

const KEY = 'quorvin-pdf.webPdf';

export const webPdfUi = defineSlice({ open: false });

/** The options of the last creation. */
export const loadWebOptions = (): WebPdfOptions => ({ ...WEB_SHEET_DEFAULTS, ...webOptions(readStoredJson(KEY)) });

export const saveWebOptions = (options: WebPdfOptions) => writeStoredJson(KEY, options);

/** The four sides are named only where they differ. */
export function storedOptions(options: WebPdfOptions): WebPdfOptions {
  const { marginTop: _top, marginBottom: _bottom, marginLeft: _left, marginRight: _right, ...rest } = options;
  const { top, bottom, left, right } = webMargins(options);
  const common = { ...rest, margins: top };
  if ([bottom, left, right].every(side => side === top)) return common;
  return { ...common, marginTop: top, marginBottom: bottom, marginLeft: left, marginRight: right };
}
