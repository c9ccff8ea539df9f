/*
 * Walks through the dialogs for a letterhead and for a layer on the page, and leaves pictures and
 * saved PDFs in the folder its input comes from. It compares nothing: it fails only where a step
 * throws or waits in vain. Before a file is asked for, the picker of the program is replaced by
 * one that returns a file at once. After a dialog has been applied and has gone, the pages are
 * photographed and the built document is written out. The dialog is one locator, used again
 * whenever it opens.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { test } from 'vitest';
import { serveViewer } from '../viewerPage/driveViewer';
const F = '/tmp/letterview/f/';
const open = serveViewer();

test('show', async () => {
  const v = await open(readFileSync(`${F}doc5.pdf`), { width: 1400, height: 1000, query: '?frame' });
  const { page } = v;
  // Must run before the click that asks for a file. The replacement stays in force until the next
  // call, and the bytes travel to the page as base64 text.
  const pick = (name: string) =>
    page.evaluate(([name, bytes]) => {
      Object.assign(window.probe.app.platform, { pickImages: async () => [{ name, bytes: Uint8Array.from(atob(bytes as string), c => c.charCodeAt(0)) }] });
    }, [name, readFileSync(F + name).toString('base64')]);
  const save = async (name: string) => {
    const text = await page.evaluate(async () => {
      const { bytes } = await window.probe.app.doc.build();
      // One character for each byte, since btoa takes no code above 255. Adding them singly avoids
      // a call with as many arguments as the file has bytes.
      let s = ''; for (const b of bytes as Uint8Array) s += String.fromCharCode(b);
      return btoa(s);
    });
    writeFileSync(`${F}out-${name}.pdf`, Buffer.from(text, 'base64'));
  };
  const shots = async (name: string) => {
    await v.zoomTo(1);
    // Pages count from 1 here and from 0 in data-index. The pause after settling gives the sheet
    // time to be drawn before its picture is taken.
    for (const n of [1, 2, 3]) { const at = await v.page.evaluate(n => { document.querySelector(`.viewer-page[data-index="${n - 1}"]`)?.scrollIntoView(); }, n); void at; await v.settled(); await page.waitForTimeout(400); await v.sheet(n).screenshot({ path: `${F}win-${name}-${n}.png` }); }
    await page.screenshot({ path: `${F}win-${name}-all.png` });
  };
  await v.command('overlay');
  const dialog = page.getByRole('dialog');
  await dialog.waitFor();
  await page.screenshot({ path: `${F}dialog0.png` });
  await pick('lh-protected.pdf');
  await dialog.getByText('Choisir le modèle').click();
  await dialog.getByText('Changer de modèle').waitFor();
  await dialog.getByText('Page à page').click();
  await page.waitForTimeout(500);
  await page.screenshot({ path: `${F}dialog1.png` });
  await dialog.getByText('Appliquer').click();
  // The dialog has to be gone first, or it would stand in the pictures.
  await dialog.waitFor({ state: 'detached' });
  await shots('protected');
  await save('protected');

  await v.command('overlay');
  await page.waitForTimeout(200);
  await page.screenshot({ path: `${F}list.png` });
  await dialog.getByText('Retirer').click();
  // Each turn begins with the dialog open and nothing chosen, which the click on "Retirer" before
  // it has seen to.
  for (const name of ['lh-rot90.pdf', 'photo.jpg']) {
    await pick(name);
    await dialog.getByText(/de modèle|le modèle \(/).first().click();
    await dialog.getByText(name).waitFor();
    await dialog.getByText('Par-dessus').click();
    if (name === 'photo.jpg') await dialog.getByRole('button', { name: 'En bas à droite' }).click();
    await page.waitForTimeout(500);
    await page.screenshot({ path: `${F}dialog-${name}.png` });
    await dialog.getByText('Appliquer').click();
    await dialog.waitFor({ state: 'detached' });
    await shots(name);
    await save(name);
    await v.command('overlay');
    await dialog.getByText('Retirer').click();
  }
  // The last turn has left the dialog open; it is closed before another command opens its own.
  await dialog.getByText('Annuler').click();
  await v.command('importPageLayer');
  await pick('lh.pdf');
  await dialog.getByText('Choisir le PDF').click();
  await dialog.getByText('lh.pdf').waitFor();
  await dialog.getByRole('spinbutton', { name: 'Taille' }).fill('50');
  await dialog.getByRole('spinbutton', { name: 'Décalage horizontal' }).fill('10');
  await dialog.getByRole('spinbutton', { name: 'Rotation' }).fill('15');
  await dialog.getByRole('spinbutton', { name: 'Opacité' }).fill('60');
  await dialog.getByText('Par-dessus').click();
  await page.waitForTimeout(500);
  await page.screenshot({ path: `${F}dialog-layer.png` });
  await dialog.getByText('Appliquer').click();
  await dialog.waitFor({ state: 'detached' });
  await shots('layer');
  await save('layer');
}, 120000);
