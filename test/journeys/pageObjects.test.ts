/*
 * Selects, moves, groups, turns, resizes and cuts the objects that a page's own content draws,
 * with the mouse and the keyboard. The tests share one small document and mostly start through
 * openLogos, which sets zoom 1, so that a pixel on the screen is a point on the page, and chooses
 * the tool for objects. They act on frames seen in the viewer, then read the edits from the
 * document's state. Screen coordinates run downwards and those of a page upwards, which is why
 * signs change between the two.
 */
import { expect, test } from 'vitest';
import { handmade, widget } from '../fixtures/handmade';
import { openViewer as open } from '../viewerPage/driveViewer';

const picture = (color: string) =>
  `<</Type/XObject/Subtype/Image/Width 1/Height 1/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/ASCIIHexDecode>> stream ${color}>`;

/** Two logos side by side, the left one with a field on it, and a drawing below them; a logo on a turned page. */
const LOGOS = handmade('P1 P2', {
  P1: '/MediaBox[0 0 600 800]/Annots[@field]',
  field: widget('/FT/Tx/T(Nom)/Rect[170 595 200 615]'),
  catalog: '/AcroForm<</Fields[@field]>>',
  P2: '/MediaBox[0 0 600 800]/Rotate 90',
  red: picture('FF0000'),
  blue: picture('0000FF'),
  drawing: '<</Type/XObject/Subtype/Form/BBox[0 0 600 800]>> stream 0 0.5 0 rg 100 400 200 50 re f',
  resources: '<</XObject<</Red @red/Blue @blue/Drawing @drawing>>>>',
  P1text: '<<>> stream q 100 0 0 50 100 600 cm /Red Do Q q 100 0 0 50 300 600 cm /Blue Do Q /Drawing Do',
  P2text: '<<>> stream q 100 0 0 50 100 600 cm /Red Do Q',
});

async function openLogos() {
  const viewer = await open(LOGOS);
  const { page, sheet } = viewer;
  await viewer.zoomTo(1);
  await page.evaluate(() => window.probe.chooseTool('editObject'));
  // Frames are looked up within one sheet, because Red#0 is a key on both pages.
  const frame = (number: number, key: string) => sheet(number).locator(`.page-object[data-key="${key}"]`);
  const pages = () => page.evaluate(() => window.probe.app.get(window.probe.slices.documentState).pages);
  return {
    ...viewer,
    keyboard: page.keyboard,
    frame,
    // Sorted, so that the order of the frames in the page doesn't matter.
    chosen: () => page.locator('.page-object.chosen').evaluateAll(all => all.map(({ dataset }) => dataset.key).sort()),
    middle: async (number: number, key: string) => {
      const { x = 0, y = 0, width = 0, height = 0 } = (await frame(number, key).boundingBox()) ?? {};
      return [x + width / 2, y + height / 2] as const;
    },
    added: async (number: number) => (await pages())[number - 1]?.objects,
    // Keyed by the object's id, which leaves just the changes to compare. A page without edits
    // gives an empty object.
    edits: async (number: number) =>
      Object.fromEntries((await pages())[number - 1]?.objectEdits.map(({ id, ...edit }) => [id, edit]) ?? []),
  };
}

test('an image is selected by a press that comes before its frame is there', async () => {
  const { page, box, zoomTo } = await open(LOGOS);
  await zoomTo(1);
  const { x, y } = await box(1);
  await page.evaluate(() => window.probe.chooseTool('editObject'));
  // Red covers 100 to 200 across and, counted from the top, 150 to 200 down, so 120, 175 lies on
  // it. The click follows the choice of the tool with no wait for a frame.
  await page.mouse.click(x + 120, y + 175);
  await page.locator('.page-object.chosen[data-key="Red#0"]').waitFor();
});

test('what a frame is drawn around moves, turns and goes together; each is one step of undo', async () => {
  const { page, frame, drag, middle, edits, chosen, keyboard, command } = await openLogos();
  await frame(1, 'Red#0').waitFor();
  // The field has to be there before the drag that ends over it; otherwise the drag would pass
  // without meeting it.
  await page.locator('.field-control').waitFor();
  const [[x, y], [x2]] = [await middle(1, 'Red#0'), await middle(1, 'Blue#0')];
  // The rectangle begins outside of both logos and ends in the middle of the blue one, so touching
  // an object is enough to choose it. The drawing, from 350 down, stays out.
  await drag(x - 70, y - 40, x2, y);
  expect(await chosen()).toEqual(['Blue#0', 'Red#0']);

  // It ends over the field, which has no part in it.
  await drag(x, y, x + 30, y + 20);
  expect(await chosen()).toEqual(['Blue#0', 'Red#0']);
  // Down by 20 on the screen is -20 in the page. The drag began on the red logo, and the blue one
  // came along because both were chosen.
  expect(await edits(1)).toEqual({
    'Red#0': { offset: [30, -20], deleted: false },
    'Blue#0': { offset: [30, -20], deleted: false },
  });
  await keyboard.press('Control+g');
  // An empty place between the logos and the drawing: the click there ends the selection, so that
  // the next one shows what the group does.
  await page.mouse.click(x, y + 100);
  expect(await chosen()).toEqual([]);

  // One of a group stands for all.
  await frame(1, 'Blue#0').click();
  expect(await chosen()).toEqual(['Blue#0', 'Red#0']);
  await page.getByRole('toolbar', { name: 'Objet sélectionné' }).getByTitle('Pivoter à droite (90°)').click();
  // About the middle of both: the left one is above the right one now.
  expect(await edits(1)).toMatchObject({
    'Red#0': { offset: [130, 80], rotation: 90 },
    'Blue#0': { offset: [-70, -120], rotation: 90 },
  });
  await keyboard.press('Delete');
  expect(await edits(1)).toMatchObject({ 'Red#0': { deleted: true }, 'Blue#0': { deleted: true } });
  // A deleted object still has its frame, and a double click there brings back this one alone,
  // although it belongs to a group.
  await frame(1, 'Red#0').dblclick();
  expect(await edits(1)).toMatchObject({ 'Red#0': { deleted: false, rotation: 90 }, 'Blue#0': { deleted: true } });

  // Five acts to take back: the move, the grouping, the turn, the deletion and the return of the
  // red logo.
  for (let step = 0; step < 5; step++) await command('undo');
  expect(await edits(1)).toEqual({});
});

test('on a turned page, handles and arrow keys do what one sees', async () => {
  const { page, command, frame, middle, edits, keyboard, sheet } = await openLogos();
  await command('nextPage');
  await frame(2, 'Red#0').click();
  // An arrow key moves by 1 point, and by 10 with Shift.
  await keyboard.press('ArrowRight');
  await keyboard.press('Shift+ArrowDown');
  // What is to the right on the screen is upwards in the page.
  expect(await edits(2)).toEqual({ 'Red#0': { offset: [10, 1], deleted: false } });

  const [x, y] = await middle(2, 'Red#0');
  const grip = async (name: string) => {
    const box = await sheet(2).locator(name).boundingBox();
    return [(box?.x ?? 0) + (box?.width ?? 0) / 2, (box?.y ?? 0) + (box?.height ?? 0) / 2] as const;
  };
  const dragGrip = async (name: string, toX: number, toY: number) => {
    await page.mouse.move(...(await grip(name)));
    await page.mouse.down();
    await page.mouse.move(toX, toY, { steps: 3 });
    await page.mouse.up();
  };
  // The pointer ends 60 to the right of the middle and 50 above it, about 50 degrees from upright;
  // with Shift held the angle snaps to 45.
  await keyboard.down('Shift');
  await dragGrip('.rotate-handle', x + 60, y - 50);
  await keyboard.up('Shift');
  expect(await edits(2)).toMatchObject({ 'Red#0': { rotation: 45 } });
  const { width = 0 } = (await frame(2, 'Red#0').boundingBox()) ?? {};
  const [right, bottom] = await grip('.resize-handle');
  // Half a width further out makes one and a half widths, hence a scale near 1.5. The check allows
  // for the rounding of mouse positions.
  await dragGrip('.resize-handle', right + width / 2, bottom);
  expect((await edits(2))['Red#0']?.scale).toBeCloseTo(1.5, 1);
  // Below a tenth it would hardly be found again.
  for (let times = 0; times < 2; times++) await dragGrip('.resize-handle', 0, bottom);
  expect((await edits(2))['Red#0']?.scale).toBe(0.1);
});

test('a logo that is cut comes to another page as a picture of its size; what may not be copied stays', async () => {
  const { page, command, frame, edits, added, keyboard, status, chosen } = await openLogos();
  await page.evaluate(() => {
    const { app, slices } = window.probe;
    const { sources } = app.get(slices.documentState);
    Object.assign(sources[0] ?? {}, { rights: { copying: false, modifying: true } });
    // A new array makes the store see a change; the sources themselves were altered in place.
    app.set(slices.documentState, { sources: [...sources] });
  });
  await frame(1, 'Red#0').click();
  await keyboard.press('Control+x');
  expect(await status()).toBe('L’auteur de ce document interdit la copie de son contenu.');
  await frame(1, 'Red#0').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Couper' }).click();
  // The edits are still empty after both ways of cutting, so a refused copy doesn't delete the
  // original either.
  expect([await status(), await edits(1)]).toEqual(['L’auteur de ce document interdit la copie de son contenu.', {}]);

  await page.evaluate(() => {
    const { app, slices } = window.probe;
    const { sources } = app.get(slices.documentState);
    Object.assign(sources[0] ?? {}, { rights: undefined });
    app.set(slices.documentState, { sources: [...sources] });
  });
  await frame(1, 'Red#0').click();
  await keyboard.press('Control+x');
  // Polled, since the logo disappears some time after the key is pressed.
  await expect.poll(() => edits(1)).toMatchObject({ 'Red#0': { deleted: true } });
  await command('nextPage');
  await keyboard.press('Control+v');
  await expect.poll(() => added(2)).toMatchObject([{ kind: 'image', rotation: 90 }]);
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = (await added(2))?.[0]?.rect ?? [];
  // The logo is 100 × 50 as seen, and stays so on the page turned by 90: there its rectangle is 50
  // × 100, with a rotation that sets it upright.
  expect([x2 - x1, y2 - y1].map(Math.round)).toEqual([50, 100]);

  // It lies over the page's own objects, and is hit first.
  await page.evaluate(() => window.probe.chooseTool('editObject'));
  await page.locator('.object-grip').click();
  expect(await chosen()).toEqual([]);
});
