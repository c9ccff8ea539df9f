/*
 * The first test draws a signature with the mouse in the viewer page, places and drags it, then
 * has another cut out of a photograph, and finally decodes the pictures kept in `localStorage` to
 * measure them. The second signs a file in the running program and lets `pdfsig` and `pdftotext`
 * judge the result from outside. Both depend on order: a signature must be kept before it can be
 * placed, and the settings must be stored before the signing dialog opens.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { modernPfx } from '../fixtures/certificateFiles';
import { handmade, widget } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

test('a signature is drawn, placed and moved, and one is cut out of a photograph', async () => {
  const { page, command } = await open(numberedPages(1), { deviceScaleFactor: 2 });
  await command('manageSignatures');
  const surface = page.locator('.ink-surface');
  const { x, y, width } = (await surface.boundingBox()) as DOMRect;
  // Positions are given as if the surface were 600 wide, whatever its size on the screen. The
  // stroke from 100, 50 to 300, 150 thus covers 200 × 100 of these units.
  const unit = width / 600;
  await page.mouse.move(x + 100 * unit, y + 50 * unit);
  await page.mouse.down();
  await page.mouse.move(x + 300 * unit, y + 150 * unit, { steps: 8 });
  await page.mouse.up();
  await page.getByText('Enregistrer cette signature').click();
  await surface.waitFor({ state: 'detached' });

  const sheet = page.locator('.placing-surface');
  const at = (await sheet.boundingBox()) as DOMRect;
  const [left, top] = [at.x + at.width / 2, at.y + at.height / 2];
  await page.mouse.click(left, top);
  const placed = page.locator('.added-object.chosen');
  const before = (await placed.boundingBox()) as DOMRect;
  await page.mouse.move(left, top);
  await page.mouse.down();
  await page.mouse.move(left, top + 40, { steps: 4 });
  await page.mouse.up();
  // The object follows the mouse with some delay, so its place is polled. A precision of 0 allows
  // less than half a pixel of difference from the 40 that it was dragged.
  await expect.poll(async () => (await placed.boundingBox())?.y).toBeCloseTo(before.y + 40, 0);
  await sheet.waitFor({ state: 'detached' });

  await command('manageSignatures');
  await page.locator('.kept-signatures li').waitFor();

  await page.evaluate(async () => {
    // Grey paper that gets darker to the right, with a blue line.
    const pen = new OffscreenCanvas(900, 600).getContext('2d') as OffscreenCanvasRenderingContext2D;
    const paper = pen.createLinearGradient(0, 0, 900, 0);
    paper.addColorStop(0, '#d8d4c8');
    paper.addColorStop(1, '#8a8780');
    pen.fillStyle = paper;
    pen.fillRect(0, 0, 900, 600);
    pen.fillStyle = '#102080';
    pen.fillRect(200, 300, 400, 10);
    const photograph = await pen.canvas.convertToBlob({ type: 'image/jpeg' });
    const bytes = new Uint8Array(await photograph.arrayBuffer());
    // The picture is handed over by a replaced `pickImages`, so no file dialog opens. The ending
    // in capitals has to go from the label, which is expected to be "Maire 2026".
    Object.assign(window.probe.app.platform, { pickImages: async () => [{ name: 'Maire 2026.JPG', bytes }] });
  });
  await page.getByRole('radio', { name: 'Image' }).click();
  await page.getByText('Choisir une image (PNG').click();
  await sheet.waitFor();

  const kept = await page.evaluate(async () => {
    const signatures: { label: string; base64: string }[] = JSON.parse(localStorage['quorvin-pdf.signatures']);
    return Promise.all(
      signatures.map(async ({ label, base64 }) => {
        const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64}`)).blob());
        const { width, height } = image;
        const pen = new OffscreenCanvas(width, height).getContext('2d') as OffscreenCanvasRenderingContext2D;
        pen.drawImage(image, 0, 0);
        // The fourth byte of a pixel is its opacity: 0 in the corner shows that the paper is gone,
        // and a high value in the middle that the ink is still there.
        const opacity = (x: number, y: number) => pen.getImageData(x, y, 1, 1).data[3];
        return { label, width, height, corner: opacity(0, 0), middle: opacity(width >> 1, height >> 1) };
      }),
    );
  });
  // A precision of -1 accepts less than 5 of difference. The blue line of 400 × 10 is kept at
  // about 412 × 22, so some 6 pixels stay around it on each side. The drawn stroke is 400 × 200 at
  // double sharpness and comes to about 418 × 218.
  const about = (size: number) => expect.closeTo(size, -1);
  expect(kept).toEqual([
    // Twice as sharp as the surface.
    { label: 'Signature dessinée', width: about(418), height: about(218), corner: 0, middle: 255 },
    { label: 'Maire 2026', width: about(412), height: about(22), corner: 0, middle: about(230) },
  ]);
});

test('a document is signed with a certificate file, and its window goes on with it', async () => {
  const folder = temporaryFolder();
  const [document, certificate] = [join(folder, 'acte.pdf'), join(folder, 'maire.pfx')];
  writeFileSync(document, handmade('Acte', FIELD));
  writeFileSync(certificate, modernPfx());
  const program = await shareProgram(document);
  const page = await program.pageShowing('Ouvert : acte.pdf');
  // These entries are written before the dialog is opened, so that it finds a certificate file to
  // use, saves over the same document and has no time server to ask.
  await page.evaluate(location => {
    localStorage.setItem('ostrel.identites', JSON.stringify([{ location, name: 'Élodie Martin' }]));
    localStorage.setItem('ostrel.signature.enregistrer', 'same');
    localStorage.setItem('quorvin-pdf.signature.choix', JSON.stringify({ source: 'file', visible: true }));
    localStorage.setItem('ostrel.horodatage.serveurs', JSON.stringify({ servers: [], enabled: false }));
  }, certificate);
  await page.getByRole('tab', { name: 'Protection' }).click();
  await page.getByRole('button', { name: 'Signature numérique' }).click();
  // Ł and ź are not in the Latin-1 set, so this place needs more than the simplest encoding of a
  // PDF font. `pdftotext` must find it again below.
  await page.getByLabel('Lieu').fill('Łódź');
  await page.getByLabel('Mot de passe du certificat').fill('clé');
  await page.getByRole('button', { name: 'Signer et enregistrer' }).click();
  await page.getByText('Signé numériquement par Élodie Martin').waitFor();

  const signed = readFileSync(document);
  // `-nocert` leaves the certificate itself unchecked, since the one here comes from a fixture;
  // what is judged is the signature over the bytes. A tool that is absent or ends with an error
  // makes `execFileSync` throw.
  expect(execFileSync('pdfsig', ['-nocert', document], { encoding: 'utf8' })).toContain('Signature is Valid');
  // The program has brought all that it needs to write a name of Poland.
  expect(execFileSync('pdftotext', [document, '-'], { encoding: 'utf8' })).toContain('Łódź');
  // Saving again with no change must leave the file the same byte for byte, since a rewrite of the
  // signed bytes would break the signature.
  await page.keyboard.press('Control+s');
  await page.getByText('Enregistré :').waitFor();
  expect(readFileSync(document).equals(signed)).toBe(true);
});

/**
 * The signature field has to be named twice, by the page as an annotation and by the form as a
 * field. `replace` enlarges its box to 200 × 100 points, and would change nothing, without a word,
 * if `widget` wrote its rectangle in another way.
 */
const FIELD = {
  Acte: '/Annots[@field]',
  field: widget('/FT/Sig/T(Maire)').replace('[0 0 9 9]', '[20 20 220 120]'),
  catalog: '/AcroForm<</Fields[@field]>>',
};
