/*
 * Checks that selecting and moving a picture on the first page holds while the remaining pages of
 * a long document are still arriving.
 */
import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { pageObjects } from '../../pdf/editing/pageObjects';
import { selection, selectPlaced } from '../../state/selection';
import { moveObjects } from './editPageObjects';
import { pageObjectsFeature } from './feature';

test('a picture that is moved while a long document is still being read stays selected, to be copied', async () => {
  const { app, open, state } = playDocuments([pageObjectsFeature]);
  // Enough pages for the opening to be caught halfway, which the wait for `arriving` below depends
  // on.
  const pages = Array.from({ length: 200 }, (_, index) => `P${index + 1}`).join(' ');
  const picture = '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x';
  const logo = {
    picture,
    resources: '<</XObject<</Logo @picture>>>>',
    P1text: '<<>> stream 50 0 0 50 9 9 cm /Logo Do',
  };

  // Not awaited yet: the selection and the move have to happen before the opening ends.
  const opening = open('/a.pdf', handmade(pages, logo));
  await vi.waitFor(() => expect(state().arriving).toBe(true));
  const [{ id: pageId = '' } = {}] = state().pages;
  const [source] = state().sources;
  const objects = source ? await pageObjects(source, 0) : [];
  const ids = objects.map(({ key }) => key);
  selectPlaced(app, 'pageObjects', pageId, ids);
  moveObjects(app, { pageId, objects }, [10, 10]);
  await opening;
  // Both the edit and the selection must name the object by the same key once everything has
  // arrived.
  expect(state().pages[0]?.objectEdits).toMatchObject([{ id: 'Logo#0', offset: [10, 10] }]);
  expect(app.get(selection).pageObjects).toEqual({ pageId, ids: ['Logo#0'] });
});
