import { groupBy } from '../../shared/groupBy';
import { french, t } from '../i18n';
import type { FileHit, HitKind } from './fileHits';

const KIND_LABEL: Readonly<Record<HitKind, string>> = {
  text: french('Texte'),
  bookmark: french('Signet'),
  comment: french('Commentaire'),
  file: french('Propriétés'),
  attachment: french('Pièce jointe'),
  signature: french('Signature'),
  field: french('Champ'),
  property: french('Propriété'),
};

export const kindLabel = (kind: HitKind) => t(KIND_LABEL[kind]);

/** The hits of one file. */
export interface HitGroup {
  name: string;
  location: string;
  hits: FileHit[];
}

/** In the order of their first hits, or those with the most hits first. */
export function groupHits(hits: readonly FileHit[], order: 'files' | 'best'): HitGroup[] {
  const groups = Array.from(
    groupBy(hits, ({ location }) => location),
    ([location, own]) => ({
      name: own[0]?.name ?? '',
      location,
      hits: own,
    }),
  );
  return order === 'best' ? groups.sort((a, b) => b.hits.length - a.hits.length) : groups;
}
