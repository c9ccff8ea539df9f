// The bars around the pages, in a real browser: what needs a layout, a focus or true events.
import { describe, expect, test, vi } from 'vitest';
import { countRedraws } from '../viewerPage/countRedraws';
import { numberedPages, openViewer } from '../viewerPage/driveViewer';

/**
 * Opens a viewer on thirty numbered pages and tests the ribbon, the keyboard and the other bars
 * through what a user does: clicks, drags, key presses, window sizes. `open` adds to what
 * `openViewer` returns: locators by accessible name, and helpers that wait for `settled` after
 * keys and resizes. A test's own options override the defaults. What the bars request is read from
 * `window.probe.asked`, which `asked` empties, so a call tells only what came since the last one.
 * Preferences are read from local storage, and layout from the boxes of the elements.
 */
async function open(options: Parameters<typeof openViewer>[1] = {}) {
  const viewer = await openViewer(numberedPages(30), {
    query: '?frame&everything',
    width: 1360,
    height: 880,
    ...options,
  });
  const { page, settled } = viewer;
  // Prefers the accessible name, so that a button with only an icon can be compared too, and falls
  // back on the text where there is no label. It does not wait: with no match it gives an empty
  // list at once.
  const all = (selector: string) =>
    page.locator(selector).evaluateAll(found => found.map(element => element.ariaLabel ?? element.textContent));
  return {
    ...viewer,
    all,
    // `exact` keeps a name from also matching longer names that contain it. A click fails when two
    // buttons match, and `within` narrows the search for such names.
    button: (name: string, within = 'body') => page.locator(within).getByRole('button', { name, exact: true }),
    tab: (name: string) => page.getByRole('tab', { name, exact: true }),
    entry: (name: string) => page.getByRole('menu').getByText(name, { exact: true }),
    async keys(keys: string) {
      // Spaces part the presses and `+` joins the keys of one press, so 'Control+z Delete' is two
      // presses. The space bar has to be written as `Space`.
      for (const key of keys.split(' ')) await page.keyboard.press(key);
      // Waits once, after the last press: the presses of one call follow each other without a
      // pause for the page to settle.
      await settled();
    },
    // Undefined when no element has the focus.
    focused: async () => (await all(':focus'))[0],
    /** Since it was last asked. */
    asked: () => page.evaluate(() => window.probe.asked.splice(0)),
    // Null as long as nothing was stored under the key.
    stored: (key: string) => page.evaluate(key => localStorage.getItem(key), key),
    async resize(width: number, height = 600) {
      await page.setViewportSize({ width, height });
      await settled();
    },
    showTabs: (titles: string[]) =>
      page.evaluate(titles => {
        // The ids are the positions in the list, so the request ['closeTab', 2] is about the third
        // title. The first tab is the active one.
        const tabs = titles.map((title, id) => ({ id, title, active: id === 0, dirty: false, hasDoc: true }));
        window.probe.app.set(window.probe.slices.tabsState, { tabs });
      }, titles),
  };
}

describe('the ribbon', () => {
  test('a tab is folded before it is painted, at any width, and unfolds again', async () => {
    const { page, resize, all } = await open();
    for (const width of [1360, 1100, 1001, 900, 700]) {
      await resize(width);
      const moved = await page.evaluate(async () => {
        // The widths of all groups and tabs in one string: a part that folds, unfolds or changes
        // by a whole pixel makes it differ.
        const layout = () =>
          Array.from(
            document.querySelectorAll('.ribbon-group, .ribbon-tab'),
            part => (part as HTMLElement).offsetWidth,
          ).join();
        const moved = [];
        for (const tab of document.querySelectorAll<HTMLElement>('.ribbon-tab')) {
          tab.click();
          // Lets pending microtasks run but no frame, so the widths read next are those of the
          // first paint. If they differ three frames later, the user would have seen the groups
          // jump.
          await Promise.resolve();
          const first = layout();
          for (let frames = 0; frames < 3; frames++) await new Promise(requestAnimationFrame);
          const panel = document.querySelector('.ribbon-panel') as HTMLElement;
          // Content may be wider than the panel only if an arrow follows the panel to scroll it.
          // The one pixel of slack is for widths that are rounded to whole pixels.
          const isCutOff = panel.scrollWidth > panel.clientWidth + 1 && !panel.nextElementSibling;
          if (layout() !== first || isCutOff) moved.push(tab.textContent);
        }
        return moved;
      });
      // The width stands on both sides only so that a failure names it along with the tabs.
      expect([width, moved]).toEqual([width, []]);
    }
    // The loop ended at 700 pixels, where this tab cannot show all its groups. Back at 1360
    // neither a folded group nor an arrow may be left.
    await page.locator('[data-tab=pages]').click();
    expect(await all('.ribbon-group.collapsed')).toContain('Organiser');
    await resize(1360);
    expect([await all('.ribbon-group.collapsed'), await all('.ribbon .scroll-arrow')]).toEqual([[], []]);
  });

  test('arrows are there only while something is hidden, however the window changes', async () => {
    const { page, resize } = await open();
    const idle = [];
    // One viewer goes through all widths in turn, up and down, by 15 pixels (1345 to 1360) as well
    // as by 555 (1900 to 1345). 1359 is reached both from a wider and from a narrower window, as
    // what is shown must not depend on the width before.
    for (const width of [1359, 1340, 1900, 1345, 1360, 1100, 1359]) {
      await resize(width);
      const hidden = await page.evaluate(async () => {
        for (let frames = 0; frames < 3; frames++) await new Promise(requestAnimationFrame);
        const panel = document.querySelector('.ribbon-panel') as HTMLElement;
        // The reverse of the check above: here an arrow is present although the content fits.
        return !!panel.nextElementSibling && panel.scrollWidth <= panel.clientWidth + 1;
      });
      if (hidden) idle.push(width);
    }
    expect(idle).toEqual([]);
  });

  test('a folded group unfolds in its place and comes into view, with the focus if it had it', async () => {
    const { tab, button, keys, focused, all, page } = await open({ width: 800 });
    await tab('Affichage').click();
    await button('Thème').focus();
    await keys('Enter');
    // The button that had the focus stood for the folded group and is gone once it unfolds. The
    // focus must then be on a command inside the group, or the keyboard user would lose the place.
    expect([await focused(), (await all('.ribbon-group.collapsed')).includes('Thème')]).toEqual(['Automatique', false]);
    // 800 is the width of the window: the right edge of the button has to lie within it.
    expect(await button('Gris clair').evaluate(button => button.getBoundingClientRect().right)).toBeLessThan(800);
    await button('Sombre').click();
    expect(await page.locator('html').getAttribute('data-theme')).toBe('dark');
  });

  test('a double click on a folded group only unfolds it; the next click runs a command', async () => {
    const { page, tab, button } = await open({ width: 800 });
    const dialog = page.getByRole('dialog');
    await tab('Conversion').click();
    // The group unfolds in place on the first click, so the second one can land on a command that
    // has just appeared under the pointer. No dialog may open from it.
    await button('Convertir le PDF').dblclick();
    expect([await button('Excel').count(), await dialog.count()]).toEqual([1, 0]);
    await button('Excel').click();
    await dialog.getByText('Convertir en classeur Excel').waitFor();
  });

  test('after a click on a button the keys still go to the document', async () => {
    const { tab, button, keys, focused, current, page } = await open();
    await tab('Affichage').click();
    await button('Zoom avant', '.ribbon').click();
    await button('Page suivante').click();
    // Pages are counted from 1 here: one step on from the first page gives 2.
    expect([await focused(), await current()]).toEqual(['Document', 2]);
    // A click on the title, which is not a button, must not take the keys from the document
    // either.
    await page.locator('.title-bar h1').click();
    await keys('PageDown PageDown');
    await expect.poll(current).toBeGreaterThan(2);

    // Also when a field had them.
    await page.getByRole('combobox', { name: 'Rechercher une commande' }).click();
    // The search field has the focus before this click. The button must hand the keys to the
    // document and not back to the field.
    await button('Première page').click();
    await expect.poll(current).toBe(1);
    await keys('PageDown PageDown');
    await expect.poll(current).toBeGreaterThan(1);
  });

  test('collapsed, it shows a panel for one command; floating, it stays in the window and docks at its edges', async () => {
    const { page, tab, button, entry, keys, drag, resize, stored } = await open({ width: 1900 });
    const panel = page.locator('.ribbon-panel');
    await tab('Accueil').dblclick();
    // Taken while the ribbon is collapsed. The same box is expected while the panel is open, which
    // means that the panel lies over the document and does not push it down.
    const room = await page.locator('.viewer').boundingBox();
    await tab('Affichage').click();
    await button('Disposition').click();
    expect([await panel.count(), await page.locator('.viewer').boundingBox()]).toEqual([1, room]);
    await entry('Une page').click();
    // Choosing an entry closes the panel again, and the stored state stays collapsed: showing the
    // panel for one command does not count as unfolding the ribbon.
    expect([await panel.count(), await stored('ostrel.ruban')]).toEqual([0, 'collapsed']);
    await keys('F9');

    await button('Place du ruban : en haut, en bas ou détaché').click();
    await entry('Ruban détaché (à déplacer par sa barre)').click();
    await drag(300, 100, 900, 700);
    expect(await stored('ostrel.ruban.position')).toBe('{"x":680,"y":690}');
    // The height becomes 600 by default, so the stored top of 690 now lies below the window. The
    // ribbon has to be brought back until its right and bottom edges meet those of the window, at
    // 900 and 600.
    await resize(900);
    // A ribbon that is not visible has no box. The zeros then make the comparison fail with plain
    // numbers.
    const { x = 0, y = 0, width = 0, height = 0 } = (await page.locator('.ribbon').boundingBox()) ?? {};
    expect([x + width, y + height]).toEqual([900, 600]);
    // Grips the bar 10 pixels below its top and lets go 40 pixels above the bottom edge, which is
    // near enough to dock. The viewer then starts at 32, as the ribbon no longer takes room above
    // it.
    await drag(300, y + 10, 300, 560);
    expect([await stored('ostrel.ruban.place'), (await page.locator('.viewer').boundingBox())?.y]).toEqual([
      'bottom',
      32,
    ]);
  });

  test('a contextual tab comes with its tool, and gives way to the tab that was shown before', async () => {
    const { tab, button, keys, all } = await open();
    await tab('Édition').click();
    await button('Modifier le texte').click();
    expect(await all('.ribbon-tab.active')).toEqual(['Format du texte']);
    // Escape ends the tool and its tab goes with it. 'Édition' must be shown again because it was
    // the active tab before, not because it is the first.
    await keys('Escape');
    expect([await all('.ribbon-tab.active'), await all('.contextual')]).toEqual([['Édition'], []]);
  });

  test('a command is found by its words; one that is grey stays in the list', async () => {
    const { page, keys, asked, all } = await open();
    const search = page.getByRole('combobox', { name: 'Rechercher une commande' });
    await search.fill('dupliquer');
    await keys('Enter');
    // The command is found but grey: Enter requests nothing, and the typed words stay. A command
    // that runs empties the field and closes the list, as checked at the end.
    expect([await asked(), await search.inputValue()]).toEqual([[], 'dupliquer']);
    await search.fill('enregistrer');
    await keys('ArrowUp ArrowDown ArrowDown Enter');
    await search.fill('imprimer');
    await page.getByRole('option', { name: 'Imprimer…' }).click();
    expect([await asked(), await search.inputValue(), await all('.ribbon-search [role=option]')]).toEqual([
      [['saveAs'], ['print']],
      '',
      [],
    ]);
  });

  test('no gesture on a page draws it again, and the pointer alone draws nothing', async () => {
    const { page, box, drag, settled, zoomTo, showTabs } = await open({ before: countRedraws });
    await showTabs(['a.pdf', 'b.pdf']);
    await page.locator('[data-tab=edition]').click();
    await zoomTo(1);
    // `delete` gives true for these properties, so the filter keeps each name while it empties the
    // record. A call therefore tells which parts were drawn since the call before.
    const redraws = () => page.evaluate(() => Object.keys(window.redraws).filter(part => delete window.redraws[part]));
    const { x, y } = await box(1);
    await page.waitForSelector('.textLayer');
    await page.waitForSelector('.thumb [data-state=drawn]');
    // Shows that the counting works. Without this the empty lists expected below would prove
    // nothing.
    expect(await redraws()).toContain('ribbon');
    // What lies just beyond the view comes last.
    await vi.waitUntil(async () => (await redraws()).length === 0, { interval: 700 });

    // Five seconds of moves to and fro over the first page. With ten steps each, the page gets a
    // stream of pointer events and not just the two ends.
    for (const end = Date.now() + 5000; Date.now() < end; ) {
      await page.mouse.move(x + 10, y + 10, { steps: 10 });
      await page.mouse.move(x + 500, y + 500, { steps: 10 });
    }
    expect(await redraws()).toEqual([]);

    await drag(x + 10, y + 300, x + 200, y + 400);
    await page.mouse.wheel(0, 3000);
    // With Control held down, the wheel zooms instead of scrolling.
    await page.keyboard.down('Control');
    await page.mouse.wheel(0, -300);
    await settled();
    // Selecting, scrolling and zooming may redraw these three parts and 'elsewhere', which is left
    // out of the comparison. The list has to match exactly, so the ribbon or a page in it would
    // fail the test.
    expect((await redraws()).filter(part => part !== 'elsewhere').sort()).toEqual([
      'panel',
      'status-bar',
      'viewer-frame',
    ]);
  });
});

describe('the keyboard', () => {
  test('F6 goes round the parts of the window, and the arrows through each', async () => {
    const { keys, focused, all } = await open();
    // Each argument is one step and gives one name. A step may hold several presses, and then only
    // the place where the last one leads is kept.
    const after = async (...presses: string[]) => {
      const names = [];
      for (const press of presses) names.push(await keys(press).then(focused));
      return names;
    };
    // The left arrow leaves the focus in 'Page', a number field. Three steps back from 'Document'
    // pass the panel and the rail and end on the ribbon's tab, 'Accueil'.
    expect(await after('F6', 'ArrowLeft', 'F6', 'F6', 'ArrowDown', 'F6', 'F6', 'Shift+F6 Shift+F6 Shift+F6')).toEqual([
      'Page',
      'Page',
      'Accueil',
      'Pages',
      'Signets',
      'Vignettes plus petites',
      'Document',
      'Accueil',
    ]);
    // The tabs form a ring: left from 'Accueil' is 'Fichier', and left again is the last tab,
    // 'Aide'. Three steps right then pass 'Fichier' and 'Accueil' and end on 'Pages'.
    expect(await after('ArrowLeft', 'ArrowLeft', 'ArrowRight ArrowRight ArrowRight')).toEqual([
      'Fichier',
      'Aide',
      'Pages',
    ]);
    // Moving the focus to a tab also shows it, without Enter.
    expect(await all('.ribbon-tab.active')).toEqual(['Pages']);
    // "Remplacer" is grey.
    expect(
      await after('ArrowDown', 'ArrowUp', 'ArrowDown', 'ArrowRight '.repeat(6).trim(), 'Escape', 'Escape'),
    ).toEqual(['Combiner des PDF', 'Pages', 'Combiner des PDF', 'Recadrer', 'Pages', 'Document']);
  });

  test('key tips lead to a menu entry as fast as one types, step back, and take every key meanwhile', async () => {
    const { page, keys, all, asked, button } = await open({ width: 1900 });
    const tips = async () => (await all('.key-tips span')).join(' ');
    await keys('Alt');
    expect(await tips()).toBe('F A P C E O R V T H I 1');
    await keys('h z');
    // After `z` only tips that begin with Z are left, at least four of them, each with at most one
    // more character.
    expect(await tips()).toMatch(/^(Z\w? ?){4,}$/);
    await keys('Escape d');
    expect(await page.getByRole('menu').count()).toBe(1);
    // The first Escape closes the menu and the last one steps back to the tabs, whose tips begin
    // with 'F A'. Delete and Control+s in between must reach neither the pages nor the file, so
    // nothing is requested.
    await keys('Escape Delete Control+s Escape');
    expect([await page.getByRole('menu').count(), (await tips()).slice(0, 3), await asked()]).toEqual([0, 'F A', []]);
    await keys('Escape');

    // F10 starts the tips just as Alt does. All keys are sent without waiting in between, so each
    // level must be ready for the next key at once.
    await keys('F10 h d d c');
    expect([await tips(), await button('Pages côte à côte').getAttribute('aria-pressed')]).toEqual(['', 'true']);
    // The second button is grey, and the number is still its own.
    await keys('Alt 2 1 Alt f i');
    // `2` belongs to a grey button and requests nothing, yet the tips stay, so that `1` after it
    // still saves.
    expect(await asked()).toEqual([['save'], ['print']]);
    await keys('Escape');

    // Alt counts only when pressed alone, not with an arrow or after Shift. F10 did start the tips
    // earlier in this test; in the state that Control+m leaves, neither it nor Alt may.
    for (const press of ['Alt+ArrowLeft', 'Shift+Alt', 'Control+m Alt', 'F10'])
      expect(await keys(press).then(tips)).toBe('');
  });

  test('from a field, files are saved once it is left and tabs are changed; undo stays its own', async () => {
    const { page, keys, asked, button } = await open();
    await button('Commentaires').click();
    const field = page.getByPlaceholder('Rechercher dans les commentaires…');
    // Puts the loss of focus into the same list as the requests, so that their order can be
    // compared.
    await field.evaluate(input => input.addEventListener('blur', () => window.probe.asked.push(['left the field'])));
    await field.pressSequentially('abc');
    await keys('Control+z Control+Tab Control+Shift+Tab Delete');
    // Control+z emptied the field and requested no undo from the document, and Delete removed no
    // page. Only the two changes of tab got through.
    expect([await field.inputValue(), await asked()]).toEqual([
      '',
      [
        ['cycleTab', 1],
        ['cycleTab', -1],
      ],
    ]);
    await keys('Control+s');
    // Reads the list without emptying it, unlike `asked`. Otherwise a poll that came between the
    // two entries would take the first away, and the pair could never be seen together.
    await expect.poll(() => page.evaluate(() => window.probe.asked)).toEqual([['left the field'], ['save']]);
    await field.focus();
    await keys('Control+f');
    await page.getByLabel('Texte à rechercher').waitFor();
  });

  test('Ctrl+A selects the text of the page, but all pages in the thumbnails; Shift+F10 opens its menu', async () => {
    const { page, keys, status, button, entry } = await open();
    await page.waitForSelector('.textLayer');
    await keys('Control+a');
    await button('Copier').click();
    // Writing to the clipboard takes time, so the message has to be there before the clipboard is
    // read.
    await expect.poll(status).toContain('Texte copié.');
    // Only the text of the first page, not that of all thirty.
    expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('P1');
    await keys('Shift+F10');
    await entry('Copier (Ctrl+C)').waitFor();
    await keys('Escape');
    // The same keys mean something else here: with the focus in the thumbnails, Ctrl+A selects
    // pages and not text.
    await page.locator('.thumb-list').focus();
    await keys('Control+a');
    expect(await status()).toContain('30 page(s)');
  });

  test('in copied text, a bar takes the place of letters that are marked for redaction', async () => {
    const { page, keys, status, button } = await open();
    await page.evaluate(() => {
      // Lies over the `P` of 'P1' but not over the digit, which is why the copy ends in a readable
      // 1. Each page gets the same zone.
      const zone = [19, 140, 32, 175] as const;
      window.probe.app.doc.update(pages => pages.map(page => ({ ...page, redactions: [zone] })));
    });
    await page.waitForSelector('.textLayer');
    for (const copy of [() => keys('Control+c'), () => button('Copier').click()]) {
      // Replaces what the round before has copied. Otherwise the button could pass on the result
      // of the keys.
      await page.evaluate(() => navigator.clipboard.writeText('avant'));
      await keys('Control+a');
      await copy();
      await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('█████1');
      expect(await status()).toContain('Texte copié, sans ce qui est sous des zones à caviarder.');
      // The selection in the page still holds the whole text: only what goes to the clipboard is
      // changed.
      expect(await page.evaluate(() => getSelection()?.toString())).toBe('P1');
    }
  });

  test('text whose author forbids copying reaches the clipboard by no way', async () => {
    const { page, keys, status, button } = await open();
    // Until then the document is told of its sources again.
    await page.waitForFunction(() => window.probe.app.get(window.probe.slices.documentState).commentsRead);
    await page.evaluate(async () => {
      // A known text that has to survive all three attempts. An empty clipboard would fail the
      // test as well as a copied text.
      await navigator.clipboard.writeText('avant');
      const { app, slices } = window.probe;
      // New source objects with other rights take the place of the old ones, so no file with such
      // a restriction is needed.
      const sources = app
        .get(slices.documentState)
        .sources.map(source => ({ ...source, rights: { copying: false } as never }));
      app.set(slices.documentState, { sources });
    });
    await page.waitForSelector('.textLayer');
    // Cutting is tried too, since it would also put the text on the clipboard.
    for (const copy of [() => keys('Control+c'), () => button('Copier').click(), () => button('Couper').click()]) {
      await keys('Control+a');
      await copy();
      expect([await status(), await page.evaluate(() => navigator.clipboard.readText())]).toEqual([
        'L’auteur de ce document interdit la copie de son contenu.',
        'avant',
      ]);
    }
  });

  test('in full screen keys and clicks turn the pages; afterwards the view is as before, at the last one', async () => {
    const { page, keys, current, scale, zoomTo } = await open();
    await zoomTo(1.5);
    // From page 1, Space, ArrowRight and PageDown lead to 4 and ArrowUp back to 3. The two clicks
    // below go on to 5, and the right click returns to 4.
    await keys('Control+l Space ArrowRight PageDown ArrowUp');
    await page.mouse.click(600, 400);
    await page.mouse.click(600, 400);
    await page.mouse.click(600, 400, { button: 'right' });
    expect([await page.locator('.presentation-bar').innerText(), await page.locator('.ribbon').isVisible()]).toEqual([
      '4 / 30',
      false,
    ]);
    await keys('Escape');
    const thumbnails = page.locator('.thumb-list');
    // The page comes from the presentation and the zoom from before it. The clicks that turned the
    // pages must not have selected one.
    await expect
      .poll(async () => [await current(), await scale(), await page.locator('.selected').count()])
      .toEqual([4, 1.5, 0]);
    // The first thumbnails are at the top, so a list that has scrolled shows that it followed to
    // page 4.
    await expect.poll(() => thumbnails.evaluate(list => list.scrollTop)).toBeGreaterThan(0);
  });
});

describe('the bars', () => {
  test('the status bar takes a page and a zoom as they are typed, and never shows one that does not hold', async () => {
    const { page, keys, current, scale, entry } = await open();
    const [number, zoom] = [page.getByRole('spinbutton', { name: 'Page' }), page.locator('.zoom-percent')];
    await number.click();
    // Backspace removes the 1, and the view goes to page 25 before Enter is pressed.
    await keys('Backspace 2 5');
    expect(await current()).toBe(25);
    // The 0 makes it 250, beyond the thirty pages. The view stays where it is, and the field
    // returns to 25.
    await keys('0 Enter');
    expect([await current(), await number.inputValue()]).toEqual([25, '25']);

    // The four entries follow on each other. A comma is taken as the decimal sign and 150,5 is
    // rounded to 151; 'x' holds no number and leaves the zoom alone; 900 is held at the upper
    // limit of 400. From 'à 1,5' the number is picked out and raised to the lower limit of 10.
    for (const [typed, shown] of [
      ['150,5', '151 %'],
      ['x', '151 %'],
      ['900', '400 %'],
      ['à 1,5', '10 %'],
    ] as const) {
      await zoom.fill(typed);
      await keys('Enter');
      expect(await zoom.inputValue()).toBe(shown);
    }
    // Leaving the field without Enter drops what was typed: it shows the zoom that holds, still 10
    // %.
    await zoom.fill('80 %');
    await number.click();
    expect(await zoom.inputValue()).toBe('10 %');
    await zoom.click({ button: 'right' });
    await entry('200 %').click();
    expect(await scale()).toBe(2);
  });

  test('a ribbon button goes to the title bar by a right click; what does not fit there is in its menu', async () => {
    const { page, button, entry, all, resize, stored } = await open();
    await button('Extraire').click({ button: 'right' });
    await entry('Ajouter à la barre d’outils Accès rapide').click();
    await button('Personnaliser la barre d’outils Accès rapide').click();
    await entry('Autres commandes…').click();
    const dialog = page.getByRole('dialog');
    // Typed without accents and with words that are not in the name, and still 'Propriétés' is
    // found.
    await dialog.getByRole('textbox').fill('proprietes titre auteur');
    await dialog.getByRole('option', { name: 'Propriétés', exact: true }).dblclick();
    // The new command was added at the end, after 'Extraire'. One step up puts it before that one,
    // as the order of the buttons shows after OK.
    await button('Monter').click();
    // The dialog works on its own list: nothing is stored until OK.
    expect(await stored('ostrel.accesRapide')).not.toContain('properties');
    await button('OK').click();
    expect(await all('.qat-button')).toEqual(['Enregistrer', 'Annuler', 'Rétablir', 'Propriétés', 'Extraire']);

    // At this width the last button no longer fits. It has to be reachable from the menu and run
    // the same command from there.
    await resize(460);
    expect(await all('.qat-overflow')).toEqual(['Extraire']);
    await button('Personnaliser la barre d’outils Accès rapide').click();
    await entry('Extraire').click();
    await page.getByRole('dialog', { name: 'Extraire des pages' }).waitFor();
    await resize(900);
    expect(await all('.qat-overflow')).toEqual([]);
  });

  test('a panel opens from the rail or its menu, on the side and in the width that the user gives it', async () => {
    // The same height that `resize` uses by default, so that only the width changes later on.
    const { page, button, entry, drag, keys, resize } = await open({ height: 600 });
    const panel = () => page.locator('.panel').boundingBox();
    await button('Autres volets').click();
    await entry('Protection du document').click({ button: 'right' });
    await entry('Signets').click();
    await entry('Afficher ce volet à droite du document').click();
    expect(await button('Signets').count()).toBe(0);
    await button('Autres volets').click();
    await entry('Protection du document').click();
    // 1080 and 280 make 1360, the width of the window: the panel touches the right edge.
    expect(await panel()).toMatchObject({ x: 1080, width: 280 });
    // Pulls the panel's left edge 1000 pixels to the left, which would put it at 80. It is stopped
    // at 444, so that the document keeps some room.
    await drag(1081, 400, 81, 400);
    expect(await panel()).toMatchObject({ x: 444 });
    await resize(600);
    expect(await panel()).toMatchObject({ width: 200 });
    await button('Fermer le volet').click();
    await keys('F4');
    expect(await panel()).toMatchObject({ x: 44 });
  });

  test('tabs are told apart however narrow, and each gesture on one is one request', async () => {
    const { page, showTabs, asked, drag, all } = await open({ width: 900 });
    // The names run from 031 to 042 and differ only in these digits, in the middle. Cutting off
    // the end would make all tabs look alike, so the start, the number and the end of the word are
    // kept.
    await showTabs(Array.from({ length: 12 }, (_, at) => `rapport-2024-0${31 + at}-service-technique.pdf`));
    const tab = (at: number) => page.locator('.doc-tab').nth(at);
    expect([await tab(1).innerText(), await all('.doc-tabs .scroll-arrow')]).toEqual([
      'rapport-2024-\n032…hnique',
      ['Faire défiler les onglets vers la droite'],
    ]);
    // The first tab is already active, so this click requests nothing, and the list below begins
    // with the second tab.
    await tab(0).click();
    await tab(1).click();
    await tab(2).click({ button: 'middle' });
    // Still the tab with id 3: the requests are only recorded here, and no tab goes away after the
    // middle click.
    await tab(3).getByRole('button').click();
    expect(await asked()).toEqual([
      ['activateTab', 1],
      ['closeTab', 2],
      ['closeTab', 3],
    ]);

    // Let go at 230, the tab is attached at another place; 20 pixels lower it is detached. The
    // offsets in that request are the point where it was gripped.
    await drag(50, 195, 300, 230);
    await drag(50, 195, 300, 250);
    expect(await asked()).toEqual([
      ['attachTab', 0, 3],
      ['detachTab', 0, expect.objectContaining({ x: expect.any(Number), offsetX: 50, offsetY: 195 })],
    ]);
    // Let go over the desktop, which some systems report as a move.
    await tab(1).evaluate(tab => {
      // An own property hides the one that the browser provides, so whoever reads `dropEffect`
      // gets 'move'.
      const dataTransfer = Object.defineProperty(new DataTransfer(), 'dropEffect', { value: 'move' });
      for (const type of ['dragstart', 'dragend'])
        tab.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true }));
    });
    // The events made here carry no position, hence the zeros.
    expect(await asked()).toEqual([['detachTab', 1, { offsetX: 0, offsetY: 0 }]]);
  });

  test('a split view shows the current page in each part; only the first leads', async () => {
    const { page, command, current, inPage } = await open();
    // This call counts pages from 0, as `data-index` does, while `current` counts from 1: 9 here
    // is 10 below.
    await inPage(() => window.probe.viewer()?.scrollToPage(9));
    await command('splitQuad');
    expect([await current(), await page.locator('.viewer-page[data-index="9"]').count()]).toEqual([10, 4]);
    // Scrolls the fourth part to the top. The current page must stay 10, as it comes from the
    // first part alone.
    await inPage(() => document.querySelectorAll('.viewer')[3]?.scrollTo(0, 0));
    // The same command again takes the split back.
    await command('splitQuad');
    expect([await current(), await page.locator('.viewer').count()]).toEqual([10, 1]);
  });
});
