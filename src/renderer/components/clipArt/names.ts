import type { ClipArtItem } from '../../../bridge/clipArt';
import { t } from '../../i18n';

/** The type of what is dragged: a `ClipArtItem` as JSON. */
export const CLIP_ART_DRAG = 'application/x-ostrel-clipart';

/** The folder of the pictures that come with the program, in every language. */
export const PROVIDED = 'Images fournies';

export const categoryLabel = (category: string) => (category === PROVIDED ? t('Images fournies') : category);

/** Without its extension. */
export const nameOf = ({ name }: Pick<ClipArtItem, 'name'>) => name.replace(/\.[^.]*$/, '');
