// Parts of a page for which the user says what a recognition does there.

import { isRecord, parseJson } from '../../shared/json';
import type { Pages } from '../document/pageList';
import { isInRect, normalizeRect, type Point, type Rect } from '../geometry/geometry';
import { french } from '../i18n';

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

export const copyRecognitionZone = ({ rect, kind }: Pick<RecognitionZone, 'rect' | 'kind'>) =>
  newRecognitionZone(rect, kind);

/** A window takes no more with its pages. */
const MOST_ZONES = 1000;

/** Pages from another window come with theirs: a list of zones for each, as JSON. */
export function zonesFromNotes(notes: string, pages: Pages): ZonesByPage {
  const lists = parseJson(notes);
  const sound = (Array.isArray(lists) ? lists : []).map(list => (Array.isArray(list) ? list.filter(isZone) : []));
  if (sound.flat().length > MOST_ZONES) return {};
  return Object.fromEntries(
    pages.flatMap(({ id }, index) => (sound[index]?.length ? [[id, sound[index].map(copyRecognitionZone)]] : [])),
  );
}

const isZone = (zone: unknown): zone is Pick<RecognitionZone, 'rect' | 'kind'> =>
  isRecord(zone) &&
  RECOGNITION_KINDS.some(({ id }) => id === zone.kind) &&
  Array.isArray(zone.rect) &&
  zone.rect.length === 4 &&
  zone.rect.every(Number.isFinite);
