import { expect, test } from 'vitest';
import { playWindow, showPages } from '../../../../test/playWindow';
import { FEATURES } from '../../features';
import { placedGuides, snapDisplayPoint } from '../../state/viewer/viewAids';
import { viewSettings } from '../../state/viewer/viewer';

function play() {
  const window = playWindow(FEATURES);
  showPages(window.app, 2);
  return window;
}

test('the view turns in quarters, and says where it stands', () => {
  const { app, said } = play();
  app.command('rotateViewLeft');
  expect(said()).toBe('Affichage pivoté de 270° (le document n’est pas modifié).');
  app.command('rotateViewRight');
  expect([app.get(viewSettings).viewRotation, said()]).toEqual([0, 'Affichage remis à l’endroit.']);
});

test('points snap to what is shown, and the user hears when nothing is', () => {
  const { app, said } = play();
  const snapped = () => Object.values(snapDisplayPoint(app, 207, 207, 2)).map(Math.round);
  app.command('snapToGrid');
  expect([snapped(), said()]).toEqual([[207, 207], expect.stringContaining('affichez la grille')]);

  app.set(placedGuides, {
    guides: [
      { id: 'a', axis: 'v', pos: 100 },
      { id: 'b', axis: 'h', pos: 99 },
    ],
  });
  expect(snapped()).toEqual([200, 207]);
  app.command('toggleGrid');
  expect(snapped()).toEqual([200, 213]);
  app.command('toggleGuides');
  expect(snapped()).toEqual([213, 213]);
  app.command('snapToGrid');
  expect(snapped()).toEqual([207, 207]);
});
