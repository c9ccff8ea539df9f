/*
 * Copies pictures out of a page, sends them through a stand-by editor and changes them by their
 * properties, then compares pixels, bytes or the edits kept in the document's state. The pictures
 * are named by keys such as Im#0, the name of the resource and a count of its uses from 0. Most of
 * the work runs inside the browser page through window.probe, and comes back as plain arrays that
 * compare by value. The clipboard and the replaced editImageExternal are shared within a page, so
 * the steps run one after the other.
 */
import { expect, test } from 'vitest';
import { latin1 } from '../../src/core/pdf/strings';
import { withoutNotes } from '../../src/core/pictures/withoutNotes';
import { handmade } from '../fixtures/handmade';
import { photograph } from '../fixtures/photograph';
import { openViewer as open } from '../viewerPage/driveViewer';

/**
 * Pages with a picture of four colours, 100 points wide and 50 high. A black comment covers its lower left quarter, and a
 * black box of the page all of it.
 */
function withPicture(...pages: string[]) {
  const names = pages.map((_, index) => `P${index + 1}`);
  // The black box comes last and outside of q and Q, so it is painted over Im in the page's own
  // coordinates. A copy that simply cut out the drawn page would be black.
  const content = '<<>> stream q 100 0 0 50 200 300 cm /Im Do Q q 144 0 0 10 200 500 cm /Fine Do Q 200 300 100 50 re f';
  return handmade(names.join(' '), {
    ...Object.fromEntries(names.map((name, index) => [name, `/MediaBox[0 0 600 800]/Annots[@note]${pages[index]}`])),
    ...Object.fromEntries(names.map(name => [`${name}text`, content])),
    resources: '<</XObject<</Im @picture/Fine @fine>>>>',
    picture:
      '<</Subtype/Image/Width 2/Height 2/BitsPerComponent 8/ColorSpace/DeviceRGB/Filter/ASCIIHexDecode>> stream FF000000FF000000FFFFFF00>',
    fine: '<</Subtype/Image/Width 600/Height 1/BitsPerComponent 1/ColorSpace/DeviceGray>> stream '.padEnd(165, 'UUU'),
    note: '<</Type/Annot/Subtype/Square/Rect[200 300 250 325]/AP<</N @look>>>>',
    look: '<</Subtype/Form/BBox[0 0 50 25]>> stream 0 0 50 25 re f',
  });
}
const [RED, GREEN, BLUE, YELLOW] = ['255,0,0', '0,255,0', '0,0,255', '255,255,0'];

test('an image is copied as it is seen, with its own resolution and without what lies over it', async () => {
  const { page } = await open(withPicture('', '/Rotate 90', '/CropBox[220 250 400 400]', '/UserUnit 2'));
  const copies = await page.evaluate(async () => {
    const { app, slices, pageObjectImage } = window.probe;
    async function copy(pageIndex: number, key: string, ...rect: [number, number, number, number]) {
      const page = app.get(slices.documentState).pages[pageIndex];
      // A refusal has to end here: the clipboard would still hold the image of the call before.
      if (!page || !(await pageObjectImage(page, rect, 'copy', [key]))) return null;
      const [item] = await navigator.clipboard.read();
      const image = await createImageBitmap((await item?.getType('image/png')) ?? new Blob());
      const { width, height } = image;
      const pen = new OffscreenCanvas(width, height).getContext('2d') as OffscreenCanvasRenderingContext2D;
      pen.drawImage(image, 0, 0);
      // Gives the colour without its alpha, as text like 255,0,0. The samples lie 9 pixels inside
      // the corners, away from the edges where colours blend.
      const at = (x: number, y: number) => pen.getImageData(x, y, 1, 1).data.subarray(0, 3).join();
      return [width, height, at(9, 9), at(width - 9, 9), at(9, height - 9), at(width - 9, height - 9)];
    }
    const copies = [];
    // One at a time, since each copy overwrites the clipboard that the one before has read.
    for (const pageIndex of [0, 1, 2, 3]) copies.push(await copy(pageIndex, 'Im#0', 200, 300, 300, 350));
    return [
      ...copies,
      (await copy(0, 'Fine#0', 200, 500, 344, 510))?.slice(0, 2),
      await copy(0, '', 200, 300, 201, 350),
    ];
  });
  // Im has 2 pixels over 100 points and comes out at 3 pixels a point: 300 × 150. On the page
  // turned clockwise, blue moves from the lower left to the upper left. The crop box hides 20 of
  // the 100 points, which leaves 80 × 3 = 240. Fine has 600 pixels over 144 points, or 300 an
  // inch, and keeps them; its 10 points of height give 41.7, rounded up to 42.
  expect(copies).toEqual([
    [300, 150, RED, GREEN, BLUE, YELLOW],
    [150, 300, BLUE, RED, YELLOW, GREEN],
    [240, 150, RED, GREEN, BLUE, YELLOW],
    [300, 150, RED, GREEN, BLUE, YELLOW],
    [600, 42],
    null,
  ]);
});

test('a photograph is copied as the file that it was, but for its place, unless it looks different on the page', async () => {
  const photo = `<</Subtype/Image/Width 16/Height 8/BitsPerComponent 8/ColorSpace/DeviceGray/Filter/DCTDecode>> stream ${latin1(photograph(1))}`;
  // The photograph has 16 × 8 pixels. The first place keeps these proportions, the second squeezes
  // them into a square, the third turns them by a quarter, and the fourth is half transparent. A
  // file handed over as it was would look wrong for the last three.
  const drawn = ['160 0 0 80 20 20', '80 0 0 80 20 120', '0 160 -80 0 280 20', '160 0 0 80 20 220']
    .map((place, at) => `q ${at === 3 ? '/Half gs' : ''} ${place} cm /Photo Do Q`)
    .join(' ');
  const resources = '<</XObject<</Photo @photo>>/ExtGState<</Half<</ca .5>>>>>>';
  const { page } = await open(
    handmade('A', { A: '/MediaBox[0 0 300 400]', Atext: `<<>> stream ${drawn}`, photo, resources }),
  );
  const copies = await page.evaluate(async () => {
    const { app, slices, pageObjectImage } = window.probe;
    const copies: (number[] | undefined)[] = [];
    const [first] = app.get(slices.documentState).pages;
    const rects = [
      [20, 20, 180, 100],
      [20, 120, 100, 200],
      [200, 20, 280, 180],
      [20, 220, 180, 300],
    ] as const;
    for (const [at, rect] of rects.entries()) {
      if (first) await pageObjectImage(first, rect, 'copy', [`Photo#${at}`]);
      const [item] = await navigator.clipboard.read();
      // The prefix "web " marks a custom format of the browser's clipboard, whose bytes aren't
      // encoded anew as those of a PNG would be.
      const file = item?.types.includes('web image/jpeg') ? await item.getType('web image/jpeg') : undefined;
      copies.push(file && [...new Uint8Array(await file.arrayBuffer())]);
    }
    return copies;
  });
  expect(copies).toEqual([[...(withoutNotes(photograph(1)) as Uint8Array)], undefined, undefined, undefined]);
});

test('a changed image comes back in one step to where its object is by then, and not at all once that is gone', async () => {
  const { page } = await open(withPicture('/Rotate 90', ''));
  const states = await page.evaluate(async () => {
    const { app, slices, pageObjectImage } = window.probe;
    const pages = () => app.get(slices.documentState).pages;
    // For each page, the number of added objects and the edits of its own ones: the offset, then
    // the rectangle and rotation of a new picture if there is one.
    const state = () =>
      pages().map(({ objects, objectEdits }) => [
        objects.length,
        objectEdits.map(({ offset, picture }) => [...offset, ...(picture ? [...picture.rect, picture.rotation] : [])]),
      ]);
    const [first] = pages();
    if (!first) throw new Error('no page');
    /** What the user does while the picture is open in another program. */
    const editMeanwhile = (act: () => unknown) => {
      // Takes the place of the other program: the act runs while the image is out, and the bytes
      // come back unchanged.
      Object.assign(app.platform, {
        editImageExternal: async (_name: string, bytes: Uint8Array) => {
          await act();
          return bytes;
        },
      });
      // The page handed over is the one from the start, although the document holds copies of it,
      // or a reopened page, by the time the image returns.
      return pageObjectImage(first, [200, 300, 300, 350], 'edit', ['Im#0']);
    };
    // Swaps the two pages as well as editing the image, so a result put at the old page number
    // would land on the wrong page.
    const move = (deleted: boolean) => () =>
      app.doc.update(([first, second]) =>
        first && second
          ? [{ ...second }, { ...first, objectEdits: [{ id: 'Im#0', offset: [10, 20], scale: 2, deleted }] }]
          : [],
      );
    const done = [await editMeanwhile(move(false))];
    const states = [state()];
    // Takes back the picture alone and leaves the move, which shows that the return is a step of
    // its own. The second undo takes back the move.
    app.doc.undo();
    states.push(state());
    app.doc.undo();
    done.push(await editMeanwhile(move(true)));
    // One undo is enough here: the image was deleted meanwhile, so its return made no step.
    app.doc.undo();
    // As a protected document is, when it is saved.
    const reopen = async () => {
      const { bytes } = await app.doc.build(pages(), { isWhole: true });
      await app.doc.reopen({ name: 'a.pdf', bytes }, app.get(slices.documentState).snapshot);
    };
    done.push(await editMeanwhile(reopen));
    states.push(state());
    return { done, states };
  });
  expect(states).toEqual({
    done: [true, false, true],
    states: [
      [
        [0, []],
        [0, [[10, 20, 200, 300, 300, 350, 90]]],
      ],
      [
        [0, []],
        [0, [[10, 20]]],
      ],
      [
        [0, [[0, 0, 200, 300, 300, 350, 90]]],
        [0, []],
      ],
    ],
  });
});

test('a cropped image comes back with its own proportions, also when it is changed once more', async () => {
  const { page } = await open(withPicture('/Rotate 90'));
  const states = await page.evaluate(async () => {
    const { app, slices, pageObjectImage } = window.probe;
    const states: number[][] = [];
    Object.assign(app.platform, {
      // Keeps the upper half of what it gets, as cropping in another program would.
      editImageExternal: async (_name: string, bytes: Uint8Array<ArrayBuffer>) => {
        const image = await createImageBitmap(new Blob([bytes]));
        const canvas = new OffscreenCanvas(image.width, image.height / 2);
        canvas.getContext('2d')?.drawImage(image, 0, 0);
        return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
      },
    });
    for (let time = 0; time < 2; time++) {
      // Fetched anew each time, since the second round has to start from the page that already
      // bears the cropped picture.
      const [first] = app.get(slices.documentState).pages;
      if (first) await pageObjectImage(first, [200, 300, 300, 350], 'edit', ['Im#0']);
      states.push([...(app.get(slices.documentState).pages[0]?.objectEdits[0]?.picture?.rect ?? [])]);
    }
    // Height on the screen is width in the turned page. The first crop leaves 50 of 100 points
    // around the middle at 250, so 225 to 275; the second leaves 25, so 237.5 to 262.5.
    return states;
  });
  // It is seen upright, 50 points wide and 100 high.
  expect(states).toEqual([
    [225, 300, 275, 350],
    [237.5, 300, 262.5, 350],
  ]);
});

test('the properties tell what an image is, and bring it to a typed place', async () => {
  const { page, command } = await open(withPicture('/CropBox[30 40 600 800]'));
  await page.evaluate(() => window.probe.chooseTool('editObject'));
  const dialog = page.getByRole('dialog', { name: 'Propriétés de l’image' });
  async function openProperties() {
    await page.locator('.page-object[data-key="Fine#0"]').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Propriétés de l’image…' }).click();
    // The paragraphs are read once the line about tags is there, so that the list isn't taken from
    // a dialog still being filled.
    await dialog.getByText('Balise : aucune (document sans balises).').waitFor();
    return dialog.locator('p').allInnerTexts();
  }
  const edits = () =>
    page.evaluate(() => window.probe.app.get(window.probe.slices.documentState).pages[0]?.objectEdits);

  expect((await openProperties()).slice(0, 2)).toEqual([
    'Image « Fine » — 600 × 1 px — 300 ppp — Gray — 1 bits',
    'Taille sur la page : 5,08 × 0,35 cm.',
  ]);
  // Nothing was typed, so applying must not leave an edit, not even one from the rounding of the
  // centimetres shown.
  await dialog.getByRole('button', { name: 'Appliquer' }).click();
  expect(await edits()).toEqual([]);

  await openProperties();
  for (const [label, typed] of [
    ['Gauche', '0'],
    ['Haut', '0'],
    ['Largeur', '10,16'],
  ] as const)
    await dialog.getByRole('spinbutton', { name: label }).fill(typed);
  await dialog.getByRole('button', { name: 'Appliquer' }).click();
  const near = (value: number) => expect.closeTo(value, 5);
  // 10,16 cm are 288 points, twice the 144 there were. The middle was at 272, 505. With its left
  // edge at the crop box's 30 and its top at 800, the image of 288 × 20 has its middle at 174,
  // 790: an offset of -98, 285. The 600 pixels now cover 4 inches, hence 150 ppp below.
  expect(await edits()).toEqual([{ id: 'Fine#0', offset: [near(-98), near(285)], scale: near(2), deleted: false }]);
  expect((await openProperties())[0]).toContain('150 ppp');
  await page.keyboard.press('Escape');
  await command('undo');
  expect(await edits()).toEqual([]);
});
