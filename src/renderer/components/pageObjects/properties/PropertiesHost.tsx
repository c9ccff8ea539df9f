import { lazy } from 'react';
import type { PageObject } from '../../../../core/pageObjects/pageObject';
import { sizeIn } from '../../../pdf/source';
import { documentState, sourceLookup } from '../../../state/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { defineSlice } from '../../../window/slices';
import { editsOf, storeEdits } from '../editPageObjects';

const ObjectProperties = lazy(() => import('./ObjectProperties'));

/** The object whose properties are shown, with its page. */
export const objectProperties = defineSlice({ shown: null as { pageId: string; object: PageObject } | null });

export function PropertiesHost() {
  const app = useAppWindow();
  const { shown } = useSlice(objectProperties);
  const page = useSlice(documentState, ({ pages }) => pages.find(({ id }) => id === shown?.pageId));
  const source = page && app.get(sourceLookup)(page.sourceId);
  const size = page && sizeIn(source, page);
  if (!shown || !source || !size) return null;

  const { object } = shown;
  const close = () => app.set(objectProperties, { shown: null });
  return (
    <ObjectProperties
      source={source}
      pageIndex={page.pageIndex}
      view={size.view}
      object={object}
      edit={editsOf(page)(object)}
      onApply={edit => {
        storeEdits(app, page.id, [edit]);
        close();
      }}
      onClose={close}
    />
  );
}
