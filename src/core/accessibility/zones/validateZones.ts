import { intersect, type Rect } from '../../geometry/geometry';
import { t } from '../../i18n';
import type { ReadingZone, TableGrid } from './readingZone';
import { ALT_TYPES, zoneRects } from './readingZones';

/** What is wrong with the zones of a page, one sentence for each fault. The pictures of `described` ones say what they show. */
export function validateZones(zones: readonly ReadingZone[], described: ReadonlySet<string> = new Set()): string[] {
  return zones.flatMap((zone, index) => {
    const n = index + 1;
    const crossed = zones.flatMap((other, later) =>
      later > index && doCross(zone, other) ? t('Les zones {a} et {b} se chevauchent.', { a: n, b: later + 1 }) : [],
    );
    return [
      ...crossed,
      ...faultsOf(zone).map(p => t('Zone {n} : {p}', { n, p })),
      ...(described.has(zone.id) ? [] : missingAlt(zone, n)),
    ];
  });
}

const doCross = (a: ReadingZone, b: ReadingZone) =>
  zoneRects(a).some(one => zoneRects(b).some(other => cross(one, other)));

const cross = (a: Rect, b: Rect) => intersect(a, b) !== null && !contains(a, b) && !contains(b, a);

const contains = (outer: Rect, inner: Rect) =>
  inner[0] >= outer[0] && inner[1] >= outer[1] && inner[2] <= outer[2] && inner[3] <= outer[3];

function faultsOf({ type, table }: ReadingZone) {
  if (type !== 'Table') return [];
  return table ? validateTable(table) : [t('Grille absente.')];
}

function missingAlt({ type, alt }: ReadingZone, n: number) {
  if (!ALT_TYPES.has(type) || alt?.trim()) return [];
  return type === 'Formula'
    ? [t('Zone {n} : formule sans texte de remplacement.', { n })]
    : [t('Zone {n} : figure sans texte de remplacement.', { n })];
}

/** What is wrong with a grid, each kind of fault once. */
export function validateTable({ rows, cols, cells }: TableGrid): string[] {
  const faults = new Set<string>();
  const taken = new Set<number>();
  let doOverlap = false;
  for (const { row, col, rowSpan, colSpan } of cells) {
    const [bottom, right] = [row + rowSpan, col + colSpan];
    if (row < 0 || col < 0 || rowSpan < 1 || colSpan < 1 || bottom > rows || right > cols) {
      faults.add(t('Une cellule dépasse de la grille.'));
    }
    for (let r = Math.max(row, 0); r < Math.min(bottom, rows); r += 1) {
      for (let c = Math.max(col, 0); c < Math.min(right, cols); c += 1) {
        doOverlap ||= taken.has(r * cols + c);
        taken.add(r * cols + c);
      }
    }
  }
  if (doOverlap) faults.add(t('Des cellules se chevauchent.'));
  if (taken.size < rows * cols) faults.add(t('Des cases de la grille n’ont pas de cellule.'));

  const ids = cells.flatMap(({ id }) => id ?? []);
  const known = new Set(ids);
  if (known.size < ids.length) faults.add(t('Deux cellules ont le même identifiant.'));
  if (cells.some(({ headers = [] }) => headers.some(id => !known.has(id)))) {
    faults.add(t('Une cellule cite un en-tête dont l’identifiant n’existe pas.'));
  }
  return [...faults];
}
