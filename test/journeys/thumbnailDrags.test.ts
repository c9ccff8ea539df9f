/*
 * Drags a comment between thumbnails with the real pointer of a screen: within a window, to
 * another window, and to a document that forbids it. Places are therefore needed in screen
 * coordinates and are measured anew for each drag. The drags form a chain, each starting where the
 * last one left the comment.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { protectedByQpdf } from '../pdfReaders';
import { startProgram } from '../program';
import { startScreen } from '../screen';
import { temporaryFolder } from '../temporaryFolder';

/**
 * The comment is centred at 150, 100, the middle of the page, because a drag grips a thumbnail at
 * its middle.
 */
const commented = handmade('A B', {
  A: '/Annots[@clip]',
  clip: '<</Type/Annot/Subtype/FileAttachment/F 4/T(Anne)/Contents(Plan)/Rect[140 90 160 110]/FS @plan>>',
  plan: '<</Type/Filespec/F(plan.txt)/UF(plan.txt)/EF<</F @file>>>>',
  file: '<</Type/EmbeddedFile>> stream Le plan',
});

type Thumbnail = readonly [page: Page, index: number];

/** The middle of an element, on the screen. */
const placeOf = (page: Page, selector: string, index = 0) =>
  page
    .locator(selector)
    .nth(index)
    .evaluate((element): [number, number] => {
      const { left, top, width, height } = element.getBoundingClientRect();
      // The frame is taken to be equally wide at the left, right and bottom; what is left of the
      // height lies above the page. With 1000 outside and 980 inside the edge is 10, and with
      // heights of 800 and 750 the page begins 40 below the top.
      const edge = (outerWidth - innerWidth) / 2;
      const above = outerHeight - innerHeight - edge;
      return [Math.round(screenX + edge + left + width / 2), Math.round(screenY + above + top + height / 2)];
    });

test.runIf(process.platform === 'linux')(
  'a comment is dragged to another window, and stays if that refuses it',
  async () => {
    const screen = await startScreen();
    const folder = temporaryFolder();
    writeFileSync(join(folder, 'a.pdf'), commented);
    writeFileSync(join(folder, 'b.pdf'), handmade('C D'));
    // This file does not allow changes to comments, so its window has to refuse the drop.
    writeFileSync(join(folder, 'c.pdf'), protectedByQpdf(handmade('E F'), '', ['256', '--annotate=n']));
    const program = await startProgram({ args: ['a.pdf'], folder, display: screen.display });
    const a = await program.pageShowing('1 commentaire(s)');
    program.launch(['b.pdf']);
    const b = await program.pageShowing('Ouvert : b.pdf');
    await b.evaluate(async () => {
      const { tabs = [] } = (await window.desktop?.tabsList()) ?? {};
      window.desktop?.tabSideBySide(tabs.find(({ active }) => active)?.id ?? 0);
    });
    await expect.poll(screen.windows).toHaveLength(2);
    // The places of b are of use only once its window stands in the right part of the screen.
    await expect.poll(async () => (await placeOf(b, '.thumb-page'))[0]).toBeGreaterThan(960);

    /** The comment in the middle of one thumbnail goes to the middle of another. */
    async function drag([from, index]: Thumbnail, [to, target]: Thumbnail, isTaken = true) {
      screen.click('left', ...(await placeOf(from, '.thumb-tools .hint')));
      screen.drag(await placeOf(from, '.thumb-page', index), await placeOf(to, '.thumb-page', target));
      // The pointer is moved a little at each poll, and the mark has to be right three times
      // running, so one that merely flickers does not pass. A refused drag expects 0 marks.
      for (let times = 0; times < 3; times++) {
        await expect
          .poll(() => {
            screen.tremble();
            return to.locator('.thumb-elements.target').count();
          })
          .toBe(Number(isTaken));
      }
      screen.drop();
    }

    await drag([a, 0], [a, 1]);
    await program.pageShowing('Commentaire déplacé sur la page 2');
    await drag([a, 1], [b, 1]);
    // The message appears in the window that the comment came from.
    expect(await program.pageShowing('Commentaire déplacé vers l’autre document.')).toBe(a);
    await b.getByText('1 commentaire(s)').waitFor();

    screen.click('left', ...(await placeOf(a, '.thumb-tools .hint')));
    program.launch(['c.pdf']);
    const c = await program.pageShowing('L’auteur interdit : commentaires.');
    await drag([b, 1], [c, 1], false);
    // This drag starts from the same page of b, so it works only if the refused comment has stayed
    // there.
    await drag([b, 1], [b, 0]);
    await program.pageShowing('Commentaire déplacé sur la page 1');
  },
);
