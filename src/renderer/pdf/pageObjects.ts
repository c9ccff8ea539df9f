import type { PageObject } from '../../core/pageObjects/pageObject';
import { t } from '../i18n';
import { askReader } from './editing/askReader';
import { tellTrouble } from './editing/pageTrouble';
import type { DocumentSource } from './source';

const objects = new WeakMap<DocumentSource, Map<number, Promise<readonly PageObject[]>>>();

/** The own images and drawings of a page of a file, as that has them. Read once; a page that can't be read has none. */
export function pageObjects(source: DocumentSource, pageIndex: number): Promise<readonly PageObject[]> {
  const ofSource = objects.get(source) ?? new Map<number, Promise<readonly PageObject[]>>();
  const reading = ofSource.get(pageIndex) ?? readObjects(source, pageIndex);
  objects.set(source, ofSource.set(pageIndex, reading));
  return reading;
}

async function readObjects(source: DocumentSource, pageIndex: number) {
  try {
    return await askReader(source, pageIndex, (ask, page) => ask('objects', page));
  } catch (error) {
    tellTrouble(error, source.id, pageIndex, page =>
      t('Les images de la page {page} ne peuvent pas être lues.', { page }),
    );
    return [];
  }
}
