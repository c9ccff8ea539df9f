// Parts of a page for which the user says what a recognition does there.

import { isRecord, parseJson } from '../../shared/json';
import type { DocumentExtras } from '../document/extras';
import {
  invertMatrix,
  isInRect,
  type Matrix,
  multiplyMatrices,
  normalizeRect,
  type Point,
  type Rect,
  transformRect,
} from '../document/geometry';
import type { Pages } from '../document/pageList';
import { displayTransform } from '../document/pageSize';
import { french } from '../i18n';
import type { Sheet } from '../placed/placeOnSheet';

export interface RecognitionZone {
  id: string;
  /** In page space. */
  rect: Rect;
  kind: RecognitionKind;
}

export const RECOGNITION_KINDS = [
  {
    id: 'text',
    label: french('Zone de texte'),
    hint: french('Seules les zones de texte et de tableau de la page sont lues (OCR, Word, Excel).'),
  },
  {
    id: 'table',
    label: french('Zone de tableau'),
    hint: french(
      'Lue comme un tableau (lignes et colonnes) ; seules les zones de texte et de tableau de la page sont lues.',
    ),
  },
  {
    id: 'graphic',
    label: french('Zone graphique'),
    hint: french('Gardée comme image dans Word, jamais lue comme du texte.'),
  },
  {
    id: 'ignore',
    label: french('Zone à ignorer'),
    hint: french('Ni lue par l’OCR, ni convertie vers Word ou Excel.'),
  },
] as const;
export type RecognitionKind = (typeof RECOGNITION_KINDS)[number]['id'];

/** In French. */
export const recognitionLabel = (kind: RecognitionKind) =>
  RECOGNITION_KINDS.find(({ id }) => id === kind)?.label ?? kind;

let lastZoneNumber = 0;

/** The corners may come in any order. */
export const newRecognitionZone = (rect: Rect, kind: RecognitionKind): RecognitionZone => ({
  id: `rz-${Date.now().toString(36)}${++lastZoneNumber}`,
  rect: normalizeRect(...rect),
  kind,
});

type Zones = readonly RecognitionZone[];
export type ZonesByPage = Readonly<Record<string, Zones>>;

/** What a recognition keeps of the things it has found on a page: each counts where its centre lies. */
export function keepForZones<Item>(items: readonly Item[], zones: Zones, centerOf: (item: Item) => Point): Item[] {
  const read = zones.filter(({ kind }) => kind === 'text' || kind === 'table');
  const dropped = zones.filter(({ kind }) => kind === 'graphic' || kind === 'ignore');
  return items.filter(item => {
    const isIn = ({ rect }: RecognitionZone) => isInRect(centerOf(item), rect);
    return !dropped.some(isIn) && (read.length === 0 || read.some(isIn));
  });
}

/** On a page that shows the same as theirs. */
export function zonesOnSheet(zones: Zones, from: Sheet, to: Sheet): Zones {
  const [seen, shown] = [from, to].map(({ size, rotation }) => displayTransform(size, rotation, 1)) as [Matrix, Matrix];
  const move = multiplyMatrices(seen, invertMatrix(shown));
  return zones.map(zone => ({ ...zone, rect: transformRect(move, zone.rect) }));
}

/** The settings of a document with other zones on these pages. */
export const withZones = (extras: DocumentExtras, zones: ZonesByPage = {}): DocumentExtras =>
  Object.keys(zones).length ? { ...extras, recognitionZones: { ...extras.recognitionZones, ...zones } } : extras;

/** Those that copies of pages have like their models. */
export const zonesOfCopies = ({ recognitionZones = {} }: DocumentExtras, models: Pages, copies: Pages) =>
  zonesFor(
    copies,
    models.map(({ id }) => recognitionZones[id] ?? []),
  );

/** A window takes no more with its pages. */
const MOST_ZONES = 1000;

/** Pages from another window come with theirs: a list of zones for each, as JSON. */
export function zonesFromNotes(notes: string, pages: Pages): ZonesByPage {
  const lists = parseJson(notes);
  const sound = (Array.isArray(lists) ? lists : []).map(list => (Array.isArray(list) ? list.filter(isZone) : []));
  return zonesFor(pages, sound.flat().length <= MOST_ZONES ? sound : []);
}

const isZone = (zone: unknown): zone is Pick<RecognitionZone, 'rect' | 'kind'> =>
  isRecord(zone) &&
  RECOGNITION_KINDS.some(({ id }) => id === zone.kind) &&
  Array.isArray(zone.rect) &&
  zone.rect.length === 4 &&
  zone.rect.every(Number.isFinite);

/** The same zones once more, one list for each page. */
const zonesFor = (pages: Pages, lists: readonly (readonly Pick<RecognitionZone, 'rect' | 'kind'>[])[]): ZonesByPage =>
  Object.fromEntries(
    pages.flatMap(({ id }, index) => {
      const zones = lists[index]?.map(({ rect, kind }) => newRecognitionZone(rect, kind)) ?? [];
      return zones.length ? [[id, zones]] : [];
    }),
  );
