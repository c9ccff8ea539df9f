/*
 * Opens a tagged PDF, walks its tag tree by keyboard, makes a heading tag from selected text and
 * saves. Three things are compared along the way: the tree in the panel, the highlights laid over
 * the page, and the structure that pdfinfo reads from the saved file. The steps build on each
 * other, since the new tag takes its content from the paragraph that was highlighted before.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/**
 * Each line is marked content with its own MCID, by which the structure tree refers to it.
 */
const line = (mcid: number, words: string, y: number) =>
  `/P<</MCID ${mcid}>>BDC BT /F 20 Tf 20 ${y} Td(${words})Tj ET EMC `;

test('tags are gone through by the keys, selected text gets one of its own, and the saved file has them', async () => {
  const path = join(temporaryFolder(), 'compte.pdf');
  // One P tag holds all three lines, MCID 0 to 2. The page is turned by 90 degrees, so the
  // highlights have to follow the rotation to lie on the words.
  writeFileSync(
    path,
    handmade('A', {
      catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @tags',
      A: '/StructParents 0/Rotate 90',
      Atext: `<<>> stream ${line(0, 'Bilan', 150)}${line(1, 'Recettes', 100)}${line(2, 'Loyers', 50)}`,
      tags: '<</Type/StructTreeRoot/K @document/ParentTree<</Nums[0[@all @all @all]]>>>>',
      document: '<</S/Document/P @tags/K @all>>',
      all: '<</S/P/P @document/Pg @A/K[0 1 2]>>',
    }),
  );
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : compte.pdf');
  await page.getByRole('button', { name: /^Balises/ }).click();
  const panel = page.getByRole('region', { name: 'Balises' });
  const status = panel.getByRole('status');
  const tree = panel.getByRole('tree');
  const tags = () => tree.getByRole('treeitem').allInnerTexts();
  await expect.poll(tags).toEqual(['<Document> document', '<P> paragraphe']);
  await tree.focus();
  await page.keyboard.press('End');
  await expect.poll(() => status.innerText()).toBe('3 contenu(s) surligné(s) dans la page.');

  const word = page.locator('.textLayer span:not(.markedContent)', { hasText: 'Recettes' });
  // Counts the highlights that cover the centre of the word. One means that the highlight of this
  // line lies on it and those of the two other lines do not.
  const marksOnWord = () =>
    word.evaluate(run => {
      const { x, y, width, height } = run.getBoundingClientRect();
      const isInside = (box: DOMRect) =>
        box.left < x + width / 2 &&
        box.right > x + width / 2 &&
        box.top < y + height / 2 &&
        box.bottom > y + height / 2;
      const marks = [...document.querySelectorAll('.tag-highlight > div')];
      return marks.filter(mark => isInside(mark.getBoundingClientRect())).length;
    });
  await expect.poll(marksOnWord).toBe(1);
  await word.evaluate(run => getSelection()?.selectAllChildren(run));
  await panel.getByLabel('Type de balise').selectOption('H1 — titre 1');
  await panel.getByRole('button', { name: 'Depuis la sélection' }).click();
  await expect.poll(tags).toEqual(['<Document> document', '<P> paragraphe', '<H1> titre 1']);

  await page.keyboard.press('Control+s');
  await page.getByText(`Enregistré : ${path}`).waitFor();
  // Recettes has moved from P to H1, so P keeps Bilan and Loyers. Runs of white space become one
  // space, which leaves the indentation out of the comparison.
  const read = execFileSync('pdfinfo', ['-struct-text', path], { encoding: 'utf8' });
  expect(read.replace(/\s+/g, ' ')).toBe('Document P (block) "Bilan" "Loyers" H1 (block) "Recettes" ');
});
