import type { PageObject } from '../../../core/pageObjects/pageObject';
import { t } from '../../i18n';
import { oncePerIndex } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { askReader } from './askReader';
import { tellTrouble } from './pageTrouble';

/** The own images and drawings of a page of a file, as that has them. A page that can't be read has none. */
export const pageObjects = oncePerIndex(readObjects);

async function readObjects(source: DocumentSource, pageIndex: number): Promise<readonly PageObject[]> {
  try {
    return await askReader(source, pageIndex, (ask, page) => ask('objects', page));
  } catch (error) {
    tellTrouble(error, source.id, pageIndex, page =>
      t('Les images de la page {page} ne peuvent pas être lues.', { page }),
    );
    return [];
  }
}
