export type FlattenGroup = 'notes' | 'markup' | 'shapes' | 'text' | 'stamps' | 'attachments';

/** What a flattened copy shows as part of its pages. The rest stays as it is. */
export interface FlattenChoice {
  comments: readonly FlattenGroup[];
  /** The form's, with their answers. */
  fields: boolean;
  layers: boolean;
}

export const DEFAULT_FLATTEN: FlattenChoice = {
  comments: ['notes', 'markup', 'shapes', 'text', 'stamps', 'attachments'],
  fields: true,
  layers: false,
};
