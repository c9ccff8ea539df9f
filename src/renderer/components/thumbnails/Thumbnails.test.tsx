/*
 * Draws the panel with two pages, the first selected, and notes the calls of its listeners as
 * text, so that their order counts as well as their arguments.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow, showPages } from '../../../../test/playWindow';
import { sourceLookup } from '../../state/document/document';
import { displaySizes } from '../../state/viewer/viewer';
import { Thumbnails } from './Thumbnails';

// There is no canvas here.
vi.mock('./ThumbnailPicture', () => ({ ThumbnailPicture: () => null }));

test('a right click keeps a selection that it falls into; the button to delete selects nothing', () => {
  const { app } = playWindow();
  const pages = showPages(app, 2);
  const calls: string[] = [];
  // Keeps the first argument alone; the keys that onSelect also gets don't show.
  const noting = (name: string) => (what: unknown) => void calls.push(`${name} ${what}`);
  const host = draw(
    app,
    <Thumbnails
      pages={pages}
      sizes={app.get(displaySizes)}
      source={app.get(sourceLookup)}
      selection={new Set([pages[0]?.id ?? ''])}
      currentIndex={0}
      viewArea={{ index: 0, area: [0, 0, 1, 0.5], others: [] }}
      onPan={noting('pan')}
      labels={['i', '2']}
      width={180}
      thumbWidth={130}
      badges={false}
      menuItems={index => [{ label: 'Pivoter', run: () => noting('rotate')(index) }]}
      onSelect={noting('select')}
      onActivate={noting('go')}
      onDelete={noting('delete')}
      onMove={noting('move')}
      onWidth={noting('width')}
      onThumbWidth={noting('size')}
    />,
  );
  const thumbs = [...host.querySelectorAll('.thumb')];
  // A label that equals the page's number stands without it.
  expect(thumbs.map(thumb => thumb.textContent)).toEqual(['i (1)', '2']);

  // Flushed, so that a menu is drawn before the next line looks for it.
  const click = (element: Element | null, type = 'click', shiftKey = false) =>
    flushSync(() => element?.dispatchEvent(new MouseEvent(type, { bubbles: true, shiftKey })));
  for (const thumb of thumbs) {
    click(thumb, 'contextmenu');
    click(document.querySelector('[role=menuitem]'));
  }
  click(host.querySelector('[aria-label="Supprimer la page 2"]'));
  const [first, second] = pages.map(({ id }) => id);
  // The first page is selected already, so its menu opens without a call; the second is selected
  // and gone to first. The splice empties the list for the clicks below.
  expect(calls.splice(0)).toEqual(['rotate 0', `select ${second}`, 'go 1', 'rotate 1', `delete ${second}`]);

  // The frame around what is in view takes a click, but not one that selects several pages.
  const frame = host.querySelector('.view-frame');
  click(frame);
  click(frame, 'click', true);
  // The plain click stops at the frame. The one with Shift reaches the first thumbnail, which
  // selects but doesn't go there.
  expect(calls).toEqual([`select ${first}`]);
});
