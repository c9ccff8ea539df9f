// What a document says of itself and how it wants to be opened: its information and the entries of its catalogue.

import { compact } from '../../shared/compact';
import type { DocumentInfo, PageLayout, PageMode } from '../document/extras';
import { t } from '../i18n';
import { dateString } from '../pdf/dates';
import {
  asDict,
  asName,
  asNumber,
  asRef,
  asText,
  deleteEntries,
  dictAt,
  ensureDict,
  entriesOf,
  entryAt,
  flagAt,
  infoOf,
  type Literal,
  nameAt,
  objectAt,
  setEntries,
  setEntry,
  textAt,
} from '../pdf/objects';
import { PDFArray, type PDFDocument } from '../pdf/pdflib';
import { latin1 } from '../pdf/strings';
import { decodeNameText, textString } from '../pdf/textString';
import { DEFAULT_PDF_VERSION, headerVersion } from '../pdf/version';
import { zoomFromPdf } from '../viewer/openingView';
import { CLAIM_KEYS, isOwnKey, LABEL_KEY, TEXTS } from './infoKeys';
import { xmpTitle } from './readXmp';

const PREFERENCES = {
  displayTitle: 'DisplayDocTitle',
  pickTray: 'PickTrayByPDFSize',
  fitWindow: 'FitWindow',
  centerWindow: 'CenterWindow',
  hideMenubar: 'HideMenubar',
  hideToolbar: 'HideToolbar',
  hideWindowUI: 'HideWindowUI',
} as const;

const pairs = <Table extends object>(table: Table) => Object.entries(table) as [keyof Table, Table[keyof Table]][];

export const producer = () => t('Ostrel PDF (VEXA Duzavevirare)');

export const splitKeywords = (keywords: string) =>
  keywords
    .split(/[;,]/)
    .map(word => word.trim())
    .filter(Boolean);

export function readInfo(doc: PDFDocument, bytes: Uint8Array): DocumentInfo {
  const { catalog } = doc;
  const info = infoOf(doc);
  const preferences = dictAt(catalog, 'ViewerPreferences');
  const custom = entriesOf(info).flatMap(([key, value]) => {
    const text = isOwnKey(key) ? undefined : asText(value);
    return text === undefined ? [] : [[decodeNameText(key), text]];
  });
  const version = headerVersion(bytes);
  const text = (key: string) => textAt(info, key) ?? '';

  return compact({
    title: text(TEXTS.title) || xmpTitle(doc),
    author: text(TEXTS.author),
    subject: text(TEXTS.subject),
    keywords: text(TEXTS.keywords),
    custom: custom.length ? Object.fromEntries(custom) : undefined,
    language: textAt(catalog, 'Lang')?.trim() || undefined,
    baseUrl: textAt(dictAt(catalog, 'URI'), 'Base'),
    pdfVersion: version === DEFAULT_PDF_VERSION ? undefined : version,
    pageLayout: nameAt(catalog, 'PageLayout') as PageLayout | undefined,
    pageMode: nameAt(catalog, 'PageMode') as PageMode | undefined,
    nonFullScreenPageMode: nameAt(preferences, 'NonFullScreenPageMode') as PageMode | undefined,
    direction: nameAt(preferences, 'Direction') === 'R2L' ? 'R2L' : undefined,
    ...Object.fromEntries(pairs(PREFERENCES).map(([field, key]) => [field, flagAt(preferences, key) || undefined])),
    ...readOpening(doc),
  });
}

function readOpening(doc: PDFDocument): Pick<DocumentInfo, 'openZoom' | 'openPage'> {
  const dest = objectAt(doc.catalog, 'OpenAction');
  if (!(dest instanceof PDFArray) || dest.size() < 2) return {};
  const fit = asName(dest.lookup(1));
  const index = asNumber(dest.lookup(0)) ?? doc.getPages().findIndex(page => page.ref === asRef(dest.get(0)));
  return {
    openZoom: zoomFromPdf(fit, asNumber(dest.lookup(4))),
    openPage: index > 0 ? index + 1 : undefined,
  };
}

/** Writes what differs from `before`, which the document holds already: all else stays exactly as it is stored. */
export function writeInfo(out: PDFDocument, before: DocumentInfo, after: DocumentInfo, date: Date) {
  const { catalog, context } = out;
  const info = infoOf(out) ?? context.obj({});
  context.trailerInfo.Info ??= context.register(info);
  const changed = (field: keyof DocumentInfo) => after[field] !== before[field];
  const text = (value: string | undefined) => (value ? textString(value) : undefined);

  const texts = { ...after, keywords: splitKeywords(after.keywords).join(', ') };
  for (const [field, key] of pairs(TEXTS)) if (changed(field)) setEntry(info, key, text(texts[field]));
  setEntries(info, { Producer: textString(producer()), ModDate: dateString(date) });
  deleteEntries(info, LABEL_KEY, ...CLAIM_KEYS);
  for (const [key, value] of changedCustom(before, after)) {
    const stored = entriesOf(info).find(([stored]) => decodeNameText(stored) === key)?.[0];
    setEntry(info, stored ?? latin1(new TextEncoder().encode(key)), text(value));
  }

  if (changed('language')) setEntry(catalog, 'Lang', text(after.language));
  if (changed('pageLayout')) setEntry(catalog, 'PageLayout', after.pageLayout);
  if (changed('pageMode')) setEntry(catalog, 'PageMode', after.pageMode);
  if (changed('baseUrl')) {
    setEntry(catalog, 'URI', /^https?:\/\//i.test(after.baseUrl ?? '') ? { Base: text(after.baseUrl) } : undefined);
  }

  function prefer(key: string, value: Literal) {
    const preferences = ensureDict(catalog, 'ViewerPreferences');
    setEntry(preferences, key, value);
    if (preferences.keys().length === 0) deleteEntries(catalog, 'ViewerPreferences');
  }
  for (const [field, key] of pairs(PREFERENCES)) if (changed(field)) prefer(key, after[field] || undefined);
  if (changed('direction')) prefer('Direction', after.direction);
  if (changed('nonFullScreenPageMode') || changed('pageMode')) {
    prefer('NonFullScreenPageMode', after.pageMode === 'FullScreen' ? after.nonFullScreenPageMode : undefined);
  }

  if (changed('openZoom') || changed('openPage')) writeOpening(out, after);
  // The page at which the document was to open was left out.
  else if (!entryAt(catalog, 'OpenAction')) writeOpening(out, { openZoom: after.openZoom });
}

/** With their new values; empty for one that was removed. */
export function changedCustom(before: DocumentInfo, after: DocumentInfo): [key: string, value: string][] {
  const [old, now] = [new Map(Object.entries(before.custom ?? {})), new Map(Object.entries(after.custom ?? {}))];
  const keys = [...new Set([...old.keys(), ...now.keys()])];
  return keys.filter(key => key && old.get(key) !== now.get(key)).map(key => [key, now.get(key) ?? '']);
}

function writeOpening(out: PDFDocument, { openZoom, openPage }: Pick<DocumentInfo, 'openZoom' | 'openPage'>) {
  const old = objectAt(out.catalog, 'OpenAction');
  // An action is not among the settings: it stays, and runs after the jump.
  const action = asDict(old);
  if (!openZoom && !openPage) return void (action ?? deleteEntries(out.catalog, 'OpenAction'));

  const page = out.getPage(Math.min(Math.max(Math.floor(openPage || 1), 1), out.getPageCount()) - 1).ref;
  const views = { page: ['Fit'], width: ['FitH', null], height: ['FitV', null] };
  const D = [page, ...(typeof openZoom === 'string' ? views[openZoom] : ['XYZ', null, null, openZoom ?? null])];
  const Next = nameAt(action, 'S') === 'GoTo' ? entryAt(action, 'Next') : action;
  setEntry(out.catalog, 'OpenAction', Next ? { S: 'GoTo', D, Next } : D);
}
