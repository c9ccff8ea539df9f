/*
 * Draws reading zones with the mouse on a page that its file turns by 90 degrees, then changes
 * them by mouse and keyboard. Each step starts from the rectangles the former one left, so the
 * numbers have to be followed from top to bottom. Positions are pixels from the corner of the
 * sheet on screen, and the expected lists are read back from the boxes on show.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('zones are drawn on a turned page, grow by parts, and are moved, resized and removed; a table has its columns', async () => {
  const path = join(temporaryFolder(), 'plan.pdf');
  writeFileSync(path, handmade('A B', { A: '/Rotate 90' }));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : plan.pdf');
  await page.getByRole('button', { name: 'Ordre de lecture' }).click();
  const panel = page.getByRole('region', { name: 'Ordre de lecture' });
  await page.locator('.reading-zones').first().waitFor({ state: 'attached' });
  const sheet = await page.locator('.viewer-page').first().boundingBox();
  // Measured once and used by both helpers, so the sheet must not move or change its scale during
  // the test.
  const [left, top] = [Math.round(sheet?.x ?? 0), Math.round(sheet?.y ?? 0)];
  /** From the corner of the page. */
  async function drag(x: number, y: number, dx: number, dy: number, key?: 'Shift' | 'Control') {
    if (key) await page.keyboard.down(key);
    await page.mouse.move(left + x, top + y);
    await page.mouse.down();
    // Several steps give the page moves between press and release, as a real drag does.
    await page.mouse.move(left + x + dx, top + y + dy, { steps: 4 });
    await page.mouse.up();
    if (key) await page.keyboard.up(key);
  }
  /** What is seen of each zone, then of its parts. */
  const zones = () =>
    page.locator('.reading-zone, .zone-part').evaluateAll(
      (boxes, [left = 0, top = 0]) =>
        boxes.map(box => {
          const { x, y, width, height } = box.getBoundingClientRect();
          return [x - left, y - top, width, height].map(Math.round).join(' ');
        }),
      [left, top],
    );

  const draw = panel.getByRole('button', { name: 'Tracer une zone' });
  await draw.click();
  await drag(20, 30, 60, 40);
  await drag(20, 100, 50, 20, 'Shift');
  // A drag of two pixels each way leaves no rectangle: the list below still has the two drawn
  // before.
  await drag(20, 140, 2, 2);
  await expect.poll(zones).toEqual(['20 30 60 40', '20 100 50 20']);
  // A click on the first rectangle: the other one is the zone by now.
  await drag(40, 40, 0, 0, 'Control');
  await expect.poll(zones).toEqual(['20 100 50 20']);
  // Pressed again, the button ends the drawing, so the next drags act on the zone instead of
  // adding one.
  await draw.click();
  // From inside the zone it moves by 10 and 20, from 20 100 to 30 120. Its lower right corner is
  // then at 30+50 and 120+20, so the drag that starts at 80 140 resizes it by 30 and 20, to 80 by
  // 40.
  await drag(30, 110, 10, 20);
  await drag(80, 140, 30, 20);
  await expect.poll(zones).toEqual(['30 120 80 40']);

  const type = panel.getByRole('combobox', { name: 'Type de la zone 1' });
  await page.keyboard.press('Enter');
  // Enter on the zone takes the focus to the list of its type, perhaps not at once, hence the
  // poll.
  await expect.poll(() => type.evaluate(list => list === document.activeElement)).toBe(true);
  await type.selectOption('Tableau');
  // Its file has the columns one above the other.
  await drag(50, 140, 0, 10);
  // The zone spans 120 to 160 from the top. The edge was caught at its middle, 140, and pulled
  // down by 10.
  const edge = page.locator('.zone-edge').first();
  await expect.poll(async () => Math.round(((await edge.boundingBox())?.y ?? 0) - top)).toBe(150);

  // Delete acts on the zone that has the focus, which choosing in the list had taken away.
  await page.locator('.reading-zone').focus();
  await page.keyboard.press('Delete');
  await expect.poll(zones).toEqual([]);
  await page.keyboard.press('Control+z');
  await expect.poll(zones).toEqual(['30 120 80 40']);
});
