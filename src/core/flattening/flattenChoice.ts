import { parseJson, readFields } from '../../shared/json';
import { french } from '../i18n';

/** The groups of comments, with their French labels, in the order in which they are listed. */
export const FLATTEN_GROUPS = {
  notes: french('Notes et insertions de texte'),
  markup: french('Surlignages, soulignements, textes barrés'),
  shapes: french('Formes, lignes, flèches et dessins'),
  text: french('Zones de texte et légendes'),
  stamps: french('Tampons'),
  attachments: french('Pièces jointes en commentaire : l’icône reste, le fichier est retiré'),
} as const;
export type FlattenGroup = keyof typeof FLATTEN_GROUPS;

/** What a flattened copy shows as part of its pages. The rest stays as it is. */
export interface FlattenChoice {
  comments: readonly FlattenGroup[];
  /** The form's, with their answers. */
  fields: boolean;
  layers: boolean;
}

export const DEFAULT_FLATTEN: FlattenChoice = {
  comments: Object.keys(FLATTEN_GROUPS) as FlattenGroup[],
  fields: true,
  layers: false,
};

/** From the text in which it is stored. What that doesn't say, or says badly, is as in `DEFAULT_FLATTEN`. */
export function parseFlattenChoice(raw: string | null): FlattenChoice {
  const choice = readFields(parseJson(raw ?? undefined), DEFAULT_FLATTEN, { comments: Array.isArray });
  return { ...choice, comments: choice.comments.filter(id => Object.hasOwn(FLATTEN_GROUPS, id)) };
}

const SUBTYPES: Readonly<Record<FlattenGroup, string>> = {
  notes: 'Text Caret',
  markup: 'Highlight Underline StrikeOut Squiggly',
  shapes: 'Square Circle Line Ink Polygon PolyLine',
  text: 'FreeText',
  stamps: 'Stamp',
  attachments: 'FileAttachment Sound',
};
const GROUPS = new Map(
  Object.entries(SUBTYPES).flatMap(([group, names]) => names.split(' ').map(name => [name, group as FlattenGroup])),
);

/** Of an annotation, by its /Subtype; none for those that are never flattened, such as links. */
export const groupOfSubtype = (subtype: string): FlattenGroup | null => GROUPS.get(subtype) ?? null;
