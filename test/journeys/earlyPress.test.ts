import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';
import { numberedPages } from '../viewerPage/driveViewer';

test('a tool that is chosen and used as soon as the page is drawn does its work', async () => {
  const path = join(temporaryFolder(), 'plan.pdf');
  writeFileSync(path, numberedPages(2));
  const program = await shareProgram();
  const page = program.firstPage();
  await page.getByRole('tab', { name: 'Commentaire', exact: true }).first().click();
  const drawn = page.evaluate(
    () =>
      new Promise<number[]>(done => {
        const look = () => {
          const canvas = document.querySelector('.viewer-page canvas');
          if (!canvas) return void requestAnimationFrame(look);
          (document.querySelector('[title^="Rectangle\u00a0:"]') as HTMLElement)?.click();
          const { x, y } = canvas.getBoundingClientRect();
          done([x, y]);
        };
        look();
      }),
  );
  program.launch([path]);
  const [x = 0, y = 0] = await drawn;
  await page.mouse.move(x + 100, y + 100);
  await page.mouse.down();
  await page.mouse.move(x + 200, y + 150, { steps: 3 });
  await page.mouse.up();
  await expect.poll(() => page.locator('.comments svg rect, .comments svg path').count()).toBeGreaterThan(0);
});

test('Escape closes a file dialog that is still loading', async () => {
  const program = await shareProgram();
  const page = program.firstPage();
  let load = () => {};
  const mayLoad = new Promise<void>(resolve => {
    load = resolve;
  });
  const context = page.context();
  await context.route(/\/files-[^/]+\.js$/, async route => {
    await mayLoad;
    await route.continue();
  });
  onTestFinished(() => context.unrouteAll());

  await page.keyboard.press('Control+o');
  const dialog = await program.fileDialog();
  const closed = dialog.waitForEvent('close');
  await dialog.waitForFunction('window.wasEscapePressed');
  await dialog.keyboard.press('Escape');
  load();
  await closed;
});
