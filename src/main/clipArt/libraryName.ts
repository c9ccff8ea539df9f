import { CLIP_ART_EXTENSIONS } from '../../bridge/clipArt';
import { passes } from '../../shared/extensions';
import { safeRelativePath } from '../folders/targetIn';
import { t } from '../i18n';

/** Windows gives a whole path 260 characters. */
const LONGEST_NAME = 120;

export const isPicture = (name: string) => passes(name, { extensions: CLIP_ART_EXTENSIONS });

/** A name as every system takes it, and never a path. That of a picture keeps its extension, however long it is. */
export function libraryName(name: string): string {
  const [extension] = (isPicture(name) && /\.\w+$/.exec(name)) || [''];
  const possible = name
    .slice(0, name.length - extension.length)
    .replace(/[<>:"/\\|?*\p{Cc}]/gu, '_')
    .replace(/^[.\s]+/, '');
  const short = Array.from(possible)
    .slice(0, LONGEST_NAME - extension.length)
    .join('');
  const made = short && safeRelativePath(short + extension);
  if (!made) throw new Error(t('Nom invalide'));
  return made;
}
