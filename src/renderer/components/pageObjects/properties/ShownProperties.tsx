/*
 * Gathers from the document's state what the properties dialog needs for an object, and stores the
 * edit it gives back before closing.
 */
import type { PageObject } from '../../../../core/pageObjects/pageObject';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { editsOf, storeEdits } from '../editPageObjects';
import ObjectProperties from './ObjectProperties';

interface ShownProps {
  pageId: string;
  object: PageObject;
  onClose(): void;
}

export default function ShownProperties({ pageId, object, onClose }: ShownProps) {
  const app = useAppWindow();
  // Found again by id at each change of the state, so the dialog works with the page's present
  // edits and not with those of when it was opened.
  const page = useSlice(documentState, ({ pages }) => pages.find(({ id }) => id === pageId));
  const source = page && app.get(sourceLookup)(page.sourceId);
  const size = page && sizeIn(source, page);
  // The page may have been removed while the dialog was open; nothing is shown then.
  if (!source || !size) return null;

  return (
    <ObjectProperties
      source={source}
      pageIndex={page.pageIndex}
      view={size.view}
      object={object}
      edit={editsOf(page)(object)}
      onApply={edit => {
        storeEdits(app, page.id, [edit]);
        onClose();
      }}
      onClose={onClose}
    />
  );
}
