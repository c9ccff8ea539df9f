/*
 * Drives a page of interface samples in a browser by keyboard, mouse, touch and wheel, and
 * compares what it shows with what is expected. Every test calls openKit anew, usually opens a
 * sample through the button that bears its name, acts on it, and then reads the titles of the open
 * dialogs, the name of the focused element, the output of a sample or the status line. Keys go to
 * whatever has the focus, so the order of the steps is part of each check. Where the page answers
 * with a delay, the tests poll instead of reading once.
 */
import type { Locator, Page } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import { windowFor } from '../journeyBrowser';

async function openKit(hasTouch = false) {
  // The size is fixed because several tests use bare coordinates: in a window 1400 wide, x 700
  // lies within a centred dialog and x 10 on the veil beside it.
  const { page, address } = await windowFor('kitPage', { viewport: { width: 1400, height: 900 }, hasTouch });
  const session = await page.context().newCDPSession(page);
  // Scroll bars that take no room keep the measured boxes free of their width.
  await session.send('Emulation.setScrollbarsHidden', { hidden: true });
  await page.goto(address);
  // Names can occur twice, once on the page and once in a dialog. The last in document order is
  // taken, which is the one of the dialog when that is drawn after the page.
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  return {
    page,
    button,
    press,
    /** As one does without a mouse. */
    async enter(name: string) {
      // Shift triggers no control, but it lets the page see a key before locator.press puts the
      // focus on the button by script.
      await press('Shift');
      await button(name).press('Enter');
    },
    // The titles come in document order, which the tests read as from the lowest dialog to the
    // topmost.
    dialogs: () => page.locator('.dialog > h2').allInnerTexts(),
    focused: () => focusedName(page),
    output: (sample: string) => page.getByRole('region', { name: sample }).locator('output').first().innerText(),
    status: () => page.locator('.status-message > p').innerText(),
  };
}

/**
 * Gives the focused element a name to compare: its aria-label, else the text of its first label,
 * else its own text. A button without a label has an empty list of labels, so the last case
 * applies to it. With no focus the active element is the body, which counts as 'nothing'.
 */
const focusedName = (page: Page) =>
  page.evaluate(() => {
    const focused = document.activeElement as HTMLInputElement;
    if (focused === document.body) return 'nothing';
    if (focused.role === 'dialog') return 'the box';
    return focused.ariaLabel ?? (focused.labels?.[0] ?? focused).textContent;
  });

/**
 * An element that is not visible has no box. The test then fails right here, and callers need not
 * deal with null.
 */
const boxOf = async (element: Locator) => (await element.boundingBox()) ?? expect.unreachable();

describe('dialogs', () => {
  test('Escape closes the topmost alone, whichever root has drawn it, and the focus goes back', async () => {
    const { page, enter, press, dialogs, focused } = await openKit();
    await enter('Dialog');
    await enter('Paramètres…');
    expect([await dialogs(), await focused()]).toEqual([['Propriétés', 'Réglages'], 'Nom']);
    await press('Escape');
    expect([await dialogs(), await focused()]).toEqual([['Propriétés'], 'Paramètres…']);

    await enter('Supprimer');
    // With the focus on the body, Escape no longer comes from inside the dialog and must close it
    // all the same. The focus must then return to the button that opened the dialog, not to where
    // the blur left it.
    await page.evaluate(() => (document.activeElement as HTMLElement).blur());
    await press('Escape');
    expect([await dialogs(), await focused()]).toEqual([['Propriétés'], 'Supprimer']);
    await press('Escape');
    expect([await dialogs(), await focused()]).toEqual([[], 'Dialog']);
  });

  test('a key that is held answers no further question', async () => {
    const { page, button, enter, dialogs } = await openKit();
    await enter('Dialog');
    await button('Supprimer').focus();
    // Further downs without an up arrive as repeats of a held key. The first opens the question,
    // and the three repeats must not answer it.
    for (const _ of [1, 2, 3, 4]) await page.keyboard.down('Enter');
    expect(await dialogs()).toEqual(['Propriétés', 'Supprimer']);
    await page.keyboard.up('Enter');
    // Likewise the first Escape closes the question, and the two repeats must leave the dialog
    // under it open.
    for (const _ of [1, 2, 3]) await page.keyboard.down('Escape');
    expect(await dialogs()).toEqual(['Propriétés']);
  });

  test('Tab goes round inside, past the page that is not shown; the box keeps its size', async () => {
    const { page, enter, press, focused } = await openKit();
    await enter('Dialog');
    const size = await boxOf(page.getByRole('dialog'));
    // The arrow key goes to another tab of the dialog. Its page has other content, yet the box
    // must not change its size.
    await press('Tab', 'ArrowRight');
    expect(await boxOf(page.getByRole('dialog'))).toEqual(size);

    const stops = [];
    // Five presses lead from the tab to the last button, the sixth comes round to the tab, and
    // Shift+Tab goes back over the same edge. Fields of the page that is not shown would appear
    // among these stops if they could be reached.
    for (const key of ['Tab', 'Tab', 'Tab', 'Tab', 'Tab', 'Tab', 'Shift+Tab']) {
      await press(key);
      stops.push(await focused());
    }
    expect(stops.join(', ')).toBe('ContextMenu, Paramètres…, Supprimer, Annuler, Appliquer, Mot de passe, Appliquer');
  });

  test('no shortcut reaches the window behind, even when the focus is lost; Enter on the box answers', async () => {
    const { page, enter, press, dialogs, status } = await openKit();
    await enter('Dialog');
    await press('F9');
    await page.evaluate(() => (document.activeElement as HTMLElement).blur());
    await press('Delete');
    expect([await dialogs(), await status()]).toEqual([['Propriétés'], '']);
    // Enter closes the dialog, and the same F9 now reaches the window. That proves the key has an
    // effect, so the empty status before means it was held back.
    await press('Enter', 'F9');
    expect([await dialogs(), await status()]).toEqual([[], 'Réduire ou afficher le ruban']);
  });

  test('the veil closes it when a click begins and ends there', async () => {
    const { page, button, dialogs, focused } = await openKit();
    const opener = await boxOf(button('Dialog'));
    // The second click of the pair comes after the first has asked for the dialog. It must neither
    // close it nor open another.
    await page.mouse.dblclick(opener.x + 5, opener.y + 5);
    // One drag starts in the box and ends on the veil, the other goes the opposite way. For both
    // the browser sends a click to the nearest common ancestor, so the target of the click alone
    // does not tell them from a real click on the veil.
    for (const [from, to] of [
      [700, 10],
      [10, 700],
    ] as const) {
      await page.mouse.move(from, 450);
      await page.mouse.down();
      await page.mouse.move(to, 450);
      await page.mouse.up();
    }
    expect(await dialogs()).toEqual(['Propriétés']);
    await page.mouse.click(10, 450);
    // Opened and closed with the mouse, the dialog leaves no focus behind, unlike in the keyboard
    // tests above.
    expect([await dialogs(), await focused()]).toEqual([[], 'nothing']);
  });

  test('the veil keeps what was typed, for Escape or a button to drop', async () => {
    const { page, enter, press, dialogs } = await openKit();
    await enter('Dialog');
    await page.getByRole('textbox', { name: 'Texte', exact: true }).press('x');
    // The same click closes a dialog in which nothing was typed, as the test before shows.
    await page.mouse.click(10, 450);
    expect(await dialogs()).toEqual(['Propriétés']);
    await press('Escape');
    expect(await dialogs()).toEqual([]);
  });

  test('a field is written in after a click on its choice, and Enter there gives the answer once it can be given', async () => {
    const { page, enter, press, dialogs, focused, output } = await openKit();
    await enter('ExtractPages');
    await page.getByRole('dialog').getByText('Pages', { exact: true }).click();
    expect(await focused()).toBe('Plage de pages');
    // The range 9-13 is refused, so Enter must leave the dialog open and the button disabled.
    await press('9', '-', '1', '3', 'Enter');
    const answer = page.getByRole('dialog').getByRole('button', { name: 'Extraire' });
    expect([await dialogs(), await answer.isDisabled()]).toEqual([['Extraire des pages'], true]);
    // The disabled button refers to its reason by id. The id is matched as an attribute because a
    // # selector would need some characters escaped.
    const why = await answer.getAttribute('aria-describedby');
    expect(await page.locator(`[id="${why}"]`).innerText()).toBe('Corrigez les pages indiquées.');
    // Backspace and 1 turn 9-13 into 9-11, which is accepted and comes out as three page numbers.
    await press('Backspace', '1', 'Enter');
    expect([await dialogs(), await output('PageFields')]).toEqual([[], '[9,10,11]']);
  });

  test('a dialog stays while it works: leaving it ends the work first', async () => {
    const { page, enter, press, dialogs } = await openKit();
    const answer = page.getByRole('dialog').getByRole('button', { name: 'Reconnaître le texte' });
    await enter('useDialogWork');
    await press('Tab', 'x', 'Enter');
    // The disabled button is the sign that the work has begun. Without this wait Escape could come
    // too early and close the dialog instead of ending the work.
    await expect.poll(() => answer.isDisabled()).toBe(true);
    await press('Escape');
    await expect.poll(() => answer.isEnabled()).toBe(true);
    expect(await dialogs()).toEqual(['Reconnaître le texte']);
    await press('Escape');
    expect(await dialogs()).toEqual([]);
  });

  test('in a small window the title, the tabs and the buttons stay in sight', async () => {
    const { page, enter, button } = await openKit();
    await enter('large');
    expect(await boxOf(page.getByRole('dialog'))).toMatchObject({ width: 1280, height: 836 });
    await page.setViewportSize({ width: 520, height: 360 });
    // The checkbox is scrolled into view first, since that movement is what could carry the tabs
    // or the buttons out of sight.
    await page.getByRole('checkbox', { name: 'Page de garde seule' }).scrollIntoViewIfNeeded();
    // The margins are 16 at the sides and 8 above and below: 520 - 32 = 488 and 360 - 16 = 344.
    expect(await boxOf(page.getByRole('dialog'))).toEqual({ x: 16, y: 8, width: 488, height: 344 });
    for (const part of [page.getByRole('tab').first(), button('Appliquer')]) {
      // The box reaches from 8 to 352, so an upper edge between 40 and 324 leaves room for the
      // title above and for the part itself below.
      expect((await boxOf(part)).y).toSatisfy(y => y > 40 && y < 324);
    }
  });

  // The answers are compared as JSON, which keeps an emptied text, "", apart from a dismissed
  // question, null. The row with "a " shows that a space at the end is not trimmed.
  test.each([
    ['askConfirm', ['Enter'], 'true'],
    ['askConfirm', ['Escape'], 'false'],
    ['askConfirm', ['Tab', 'Enter'], 'false'],
    ['askText', ['a', ' ', 'Enter'], '"a "'],
    ['askText', ['Backspace', 'Tab', 'Tab', 'Enter'], '""'],
    ['askText', ['a', 'Escape'], 'null'],
  ])('%s answers the keys %j with %s', async (prompt, keys, answer) => {
    const { enter, press, output, focused, dialogs } = await openKit();
    await enter(prompt);
    await press(...keys);
    // The region is askConfirm for the askText rows too, as both prompts write their answer to the
    // same output.
    await expect.poll(() => output('askConfirm')).toBe(answer);
    expect([await dialogs(), await focused()]).toEqual([[], prompt]);
  });
});

describe('menus', () => {
  test('the keyboard moves through a menu over a dialog, and Escape closes the menu alone', async () => {
    const { page, enter, press, focused, dialogs } = await openKit();
    await enter('Dialog');
    // Tab reaches the tabs, End goes to the last of them, the next Tab to the button on its page,
    // and Enter opens the menu.
    await press('Tab', 'End', 'Tab', 'Enter');
    expect(await focused()).toBe('ContextMenu');
    await press('ArrowDown', 'ArrowDown');
    expect(await focused()).toBe('Supprimer');
    await press('Escape');
    expect([await page.getByRole('menu').count(), await dialogs()]).toEqual([0, ['Propriétés']]);

    // Enter works at once because closing the menu gave the focus back to its button. The letter s
    // then goes to the entry that begins with it.
    await press('Enter', 's', 'Enter');
    expect(await dialogs()).toEqual(['Propriétés', 'Supprimer']);
    await press('Escape');
    // The menu entry that opened the question is gone by now, so the focus has to return to the
    // button of the menu.
    expect([await dialogs(), await focused()]).toEqual([['Propriétés'], 'ContextMenu']);
  });

  test('it stays inside the window, and goes with a choice, a press or the wheel beside it', async () => {
    const { page, button, output } = await openKit();
    const menu = page.getByRole('menu');
    await page.setViewportSize({ width: 1310, height: 800 });
    const opener = await boxOf(button('ContextMenu'));
    // Leaves 40 pixels under the button, too few for the menu to open downwards in full. The width
    // is the same in both sizes, so the button stays where it was measured.
    const room = Math.ceil(opener.y + opener.height) + 40;
    await page.setViewportSize({ width: 1310, height: room });
    await button('ContextMenu').click();
    const { x, y, width, height } = await boxOf(menu);
    // The menu is pushed back to 4 pixels from both edges: 1310 - 4 = 1306, and room - 4 below.
    expect([x + width, y + height]).toEqual([1306, room - 4]);
    await page.getByRole('menuitem', { name: 'Couper' }).click();
    expect([await menu.count(), await output('ContextMenu')]).toEqual([0, 'cut']);

    // Each way of leaving needs a menu of its own, so it is opened anew in every round and awaited
    // before the action.
    for (const leave of [
      () => page.mouse.click(300, 20),
      () => page.mouse.move(300, 20).then(() => page.mouse.wheel(0, 10)),
    ]) {
      await button('ContextMenu').click();
      await menu.waitFor();
      await leave();
      await menu.waitFor({ state: 'detached' });
    }
  });

  test('a row that is too wide turns with the wheel, and its arrows say where there is more', async () => {
    const { page, button } = await openKit();
    const arrow = (side: string) => button(`Faire défiler les onglets vers la ${side}`);
    const arrows = () => Promise.all(['gauche', 'droite'].map(side => arrow(side).isVisible()));
    await expect.poll(arrows).toEqual([false, true]);
    await button('Nouveau').hover();
    // The wheel turns vertically while the row scrolls sideways. The distance is large enough to
    // reach the far end, where only the left arrow remains.
    await page.mouse.wheel(0, 2000);
    await expect.poll(arrows).toEqual([true, false]);
    await arrow('gauche').click();
    // One click goes only part of the way back, so there is more on both sides.
    await expect.poll(arrows).toEqual([true, true]);
  });
});

describe('fields', () => {
  // Each row gives what is typed, the value reported meanwhile and the text after leaving the
  // field. Typing 1 reports 5, the least allowed, but the field shows 1 until Tab, or 12 could
  // never be typed. A length of 0.756 cm is reported as 7.56 mm and only its display is rounded,
  // to 0,76. An empty field falls back to the least length, 5 mm.
  test.each([
    ['Taille', '12', { number: 12 }, '12'],
    ['Taille', '1', { number: 5 }, '5'],
    ['Taille', '12x', { number: 12 }, '12'],
    ['Taille', '999', { number: 50 }, '50'],
    ['Largeur de page (cm)', '2,5', { millimetres: 25 }, '2,5'],
    ['Largeur de page (cm)', '0.756', { millimetres: 7.56 }, '0,76'],
    ['Largeur de page (cm)', '', { millimetres: 5 }, '0,5'],
  ])('%s keeps "%s" while it is typed', async (name, typed, value, afterwards) => {
    const { page, press, output } = await openKit();
    const field = page.getByRole('spinbutton', { name, exact: true });
    await field.selectText();
    // Spreading the string presses one key for each character, after the old text has been
    // selected and removed.
    await press('Backspace', ...typed);
    expect([await field.inputValue(), JSON.parse(await output('NumberField'))]).toMatchObject([typed, value]);
    await press('Tab');
    expect(await field.inputValue()).toBe(afterwards);
  });

  test('a length follows the unit, and its arrows go in round steps', async () => {
    const { page } = await openKit();
    await page.getByRole('combobox', { name: 'Réglages' }).selectOption('Pouces');
    const field = page.getByRole('spinbutton', { name: 'Largeur de page (po)' });
    const shown = [await field.inputValue()];
    for (const key of ['ArrowUp', 'ArrowUp', 'ArrowDown']) {
      await field.press(key);
      shown.push(await field.inputValue());
    }
    // The first step goes from 0,39 to the round 0,4, not to 0,41. From there the steps are 0,02
    // each way.
    expect(shown).toEqual(['0,39', '0,4', '0,42', '0,4']);

    await field.locator('+ span').hover();
    // The button is not released, so the value has to go on rising while it is held.
    await page.mouse.down();
    await expect.poll(async () => Number(await field.getAttribute('aria-valuenow'))).toBeGreaterThan(0.5);
  });

  test('what a field proposes is taken with the arrow keys, a finger or a pointer that has moved, not by Tab', async () => {
    // A touch context is needed, as tap() fails without one.
    const { page, press } = await openKit(true);
    const field = page.getByRole('combobox', { name: 'Police' });
    const entries = page.getByRole('listbox', { name: 'Police' }).getByRole('option');
    const { x, y, height } = await boxOf(field);
    const seen = async () => [await field.inputValue(), ...(await entries.allInnerTexts())];
    // The pointer is parked where the list will open. An entry that appears under a resting
    // pointer must not count as chosen.
    await page.mouse.move(x + 20, y + height + 15);

    await field.focus();
    await press('t', 'i');
    // Matches may lie anywhere in a name: "ti" is found in Helvetica as well as in Times, but not
    // in Courier.
    expect(await seen()).toEqual(['ti', 'Helvetica', 'Times']);
    await press('Tab');
    expect(await seen()).toEqual(['ti']);

    await field.focus();
    await press('ArrowDown', 'ArrowDown', 'ArrowDown');
    // Opened with an arrow key, the list shows all the entries and not just the matches. The field
    // shows the entry reached, which Escape takes back to the typed "ti".
    expect(await seen()).toEqual(['Times', 'Helvetica', 'Times', 'Courier']);
    await press('Escape');
    expect(await seen()).toEqual(['ti']);
    // From the freshly opened list, ArrowUp goes round to the last entry.
    await press('ArrowDown', 'ArrowUp', 'Enter');
    expect(await seen()).toEqual(['Courier']);

    await press('Backspace');
    // The pointer has not moved since it was parked, so this press takes nothing and the list
    // stays open.
    await page.mouse.down();
    await page.mouse.up();
    expect(await seen()).toEqual(['Courie', 'Courier']);
    await entries.first().tap();
    expect(await seen()).toEqual(['Courier']);
    await press('Backspace');
    // Hovering moves the pointer, after which the click on the entry counts.
    await entries.first().hover();
    await entries.first().click();
    expect(await seen()).toEqual(['Courier']);
  });

  test('colours are chosen with the arrow keys or freely', async () => {
    const { page } = await openKit();
    const swatches = page.getByRole('radiogroup', { name: 'Couleur' }).first();
    const free = page.getByLabel('Autre couleur…').first();
    await swatches.getByRole('radio', { name: 'Bleu' }).press('ArrowRight');
    expect(await free.inputValue()).toBe('#d9261a');
    await free.fill('#123456');
    // A colour that is no swatch leaves none of them checked.
    expect([await swatches.locator(':checked').count(), await free.inputValue()]).toEqual([0, '#123456']);
  });

  test('a file button gives the chosen file, or says why not', async () => {
    const { page, enter, output } = await openKit();
    await enter('Certificats');
    await expect.poll(() => output('FileButton')).toBe('moi.p12 7');

    await page.evaluate(() => {
      // Replaced only after the first choice has succeeded, so the same button is seen both to
      // work and to report the message of the error.
      Object.assign(window.desktop ?? {}, { openFiles: () => Promise.reject(new Error('Verrouillé.')) });
    });
    await enter('Certificats');
    await page.getByRole('alert').getByText('Verrouillé.').waitFor();
  });
});

test('Escape and the button of the status bar cancel an action, during which commands are grey', async () => {
  const { button, press, status } = await openKit();
  // Both ways run on one page, which also shows that the action can be started again after it was
  // cancelled.
  for (const cancel of [() => press('Escape'), () => button('Annuler').click()]) {
    await button('Reconnaître le texte').click();
    expect([await status(), await button('Rouge').isEnabled()]).toEqual([expect.stringMatching(/\d+\/120…/), false]);
    await cancel();
    await expect.poll(status).toBe('Annulé (Reconnaître le texte).');
  }
});

test('a button of a command keeps the focus while the window is busy', async () => {
  const { button, press, status, focused } = await openKit();
  await button('Rouge').focus();
  // The event is sent without a real click, which would move the focus away from the button under
  // test.
  await button('Reconnaître le texte').dispatchEvent('click');
  // Waits for a count of at least 2, so that the window has been busy for a while before Escape.
  await expect.poll(status).toMatch(/ [2-9]\/120…|\d\d\/120…/);
  await press('Escape');
  await expect.poll(status).toContain('Annulé');
  expect(await focused()).toBe('Rouge');
});

test('Tab reaches every control, and each shows that it has the focus', async () => {
  const { page, press } = await openKit();
  // Of a group of radio buttons one is a stop.
  const controls = page.locator(
    ':is(button, input:not([type=radio]), select, textarea):enabled:visible:not([tabindex="-1"])',
  );
  // Each control is marked beforehand and loses the mark when Tab reaches it. Marks left at the
  // end are controls that were passed over.
  await controls.evaluateAll(all => {
    for (const control of all) control.setAttribute('data-unvisited', '');
  });
  const unmarked: string[] = [];
  await press('Tab');
  // After the last control the focus leaves the page's elements and the name is 'nothing', which
  // ends the loop.
  while ((await focusedName(page)) !== 'nothing') {
    const ring = await page.locator(':focus').evaluate(focused => {
      focused.removeAttribute('data-unvisited');
      // A control with opacity 0 is itself unseen, so the ring is looked for on its parent.
      const seen = getComputedStyle(focused).opacity === '0' ? (focused.parentElement as Element) : focused;
      return getComputedStyle(seen).outline;
    });
    if (!/solid 2px/.test(ring)) unmarked.push(await focusedName(page));
    await press('Tab');
  }
  expect([unmarked, await page.locator('[data-unvisited]').count()]).toEqual([[], 0]);
});

test('in every theme, texts stand out from their ground by 4.5 to 1, and the edges of controls by 3 to 1', async () => {
  const { page, button } = await openKit();
  const on = (front: string, least: number, ...backs: string[]) => backs.map(back => ({ front, back, least }));
  const pairs = [
    ...on('text', 4.5, 'surface', 'ground', 'chosen', 'pressed'),
    ...on('quiet-text', 4.5, 'surface', 'ground', 'ribbon'),
    ...on('error', 4.5, 'surface'),
    ...on('warning', 4.5, 'surface'),
    ...on('on-primary', 4.5, 'primary', 'primary-hover'),
    ...on('titlebar-text', 4.5, 'titlebar-bg'),
    ...['field-line', 'focus', 'mark'].flatMap(edge => on(edge, 3, 'surface')),
  ];
  // Runs inside the page, where nothing of this module can be reached. The pairs are therefore
  // passed in, and the helpers are defined within.
  const weakIn = (pairs: ReturnType<typeof on>) => {
    const pen = document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D;
    const lightOf = (name: string) => {
      // Set as the text colour, a theme variable is resolved by the browser. Painting one pixel
      // then gives its bytes, whatever notation the colour has.
      document.body.style.color = `var(--${name})`;
      pen.fillStyle = getComputedStyle(document.body).color;
      pen.fillRect(0, 0, 1, 1);
      const linear = Array.from(pen.getImageData(0, 0, 1, 1).data, byte => ((byte / 255 + 0.055) / 1.055) ** 2.4);
      // Relative luminance as in WCAG, with the 0.05 of its contrast formula as the start of the
      // sum. White gives 1.05 and black about 0.051, a ratio near 20.7. The fourth value, alpha,
      // has no share and is left out.
      return [0.2126, 0.7152, 0.0722].reduce((sum, share, index) => sum + share * (linear[index] ?? 0), 0.05);
    };
    return pairs.filter(
      ({ front, back, least }) => Math.abs(Math.log(lightOf(front) / lightOf(back))) < Math.log(least),
    );
  };
  for (const theme of ['Clair', 'Sombre', 'Rouge', 'Bleu', 'Gris foncé', 'Gris clair']) {
    await button(theme).click();
    // A soft expectation lets the remaining themes run after a failure, and the message names the
    // theme.
    expect.soft(await page.evaluate(weakIn, pairs), theme).toEqual([]);
  }
});

test('the automatic theme follows the system while the page is open; a chosen one does not', async () => {
  const { page, button } = await openKit();
  const ground = () => page.locator('html').evaluate(html => getComputedStyle(html).backgroundColor);
  await page.emulateMedia({ colorScheme: 'dark' });
  expect(await ground()).toBe('rgb(31, 31, 31)');
  await button('Rouge').click();
  // The system is still dark here, so the light ground comes from the chosen theme.
  expect(await ground()).toBe('rgb(243, 242, 241)');
  await button('Gris foncé').click();
  await page.emulateMedia({ colorScheme: 'light' });
  // The dark theme must survive both the system turning light and a reload.
  await page.reload();
  await expect.poll(ground).toBe('rgb(51, 51, 51)');
});
