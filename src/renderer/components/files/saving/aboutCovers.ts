import type { Pages } from '../../../../core/document/pageList';
import { isWithin } from '../../../../core/geometry/boxes';
import { t } from '../../../i18n';

/** Who has covered something in white may take it for gone. After a word for what was done; empty where no page has a cover. */
export function aboutCovers(pages: Pages, done: string) {
  const covers = pages.flatMap(({ objects, redactions }) =>
    objects.filter(
      object => object.kind === 'image' && object.isCover && !redactions.some(zone => isWithin(object.rect, zone)),
    ),
  );
  return covers.length
    ? t(
        '{done}, mais ce que {count} {count|cache blanc recouvre|caches blancs recouvrent} reste dans le fichier : s’il est confidentiel, caviardez-le.',
        { done, count: covers.length },
      )
    : '';
}
