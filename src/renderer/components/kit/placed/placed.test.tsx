import { expect, test } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { type PlacedThings, placedEvents } from './placedEvents';
import { placedKeys } from './placedKeys';

/** Things of one letter; "c" and "d" belong together. */
function play() {
  let selected: readonly string[] = [];
  let click = () => {};
  const done: string[] = [];
  const things: PlacedThings = {
    selected: () => selected,
    select(ids) {
      selected = ids;
    },
    groupOf: id => (id === 'c' ? ['d', 'c'] : id === 'd' ? ['c', 'd'] : [id]),
    drag(press) {
      click = press.click;
    },
    open: id => done.push(`open ${id}`),
    openMenu: ({ id }) => done.push(`menu ${id}`),
  };
  const takeKey = placedKeys(things, {
    arrow: ({ key }) => (key === 'ArrowUp' ? [0, 1] : undefined),
    move: (_, ids) => done.push(`move ${ids.join('')}`),
    remove: ids => done.push(`remove ${ids.join('')}`),
  });
  const layer = draw(
    playWindow().app,
    // biome-ignore lint/a11y/noStaticElementInteractions: as the layers do
    <div {...placedEvents(things)} onKeyDown={takeKey}>
      {[...'abcd'].map(id => (
        <button type="button" key={id} data-key={id}>
          <span data-handle="resize" />
        </button>
      ))}
    </div>,
  );
  const find = (id: string) => layer.querySelector(`[data-key=${id}]`) as HTMLElement;
  return {
    done,
    selected: () => selected.join(''),
    /** "+b" is a press with Ctrl, "b!" a click, "b/" a press on its handle. */
    press(what: string) {
      const thing = find(/\w/.exec(what)?.[0] ?? '');
      const target = what.includes('/') ? thing.firstElementChild : thing;
      target?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, ctrlKey: what.includes('+') }));
      if (what.includes('!')) click();
    },
    /** Answers whether it was taken. */
    key(key: string, on: string) {
      find(on).focus();
      return !find(on).dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    },
  };
}

test.each([
  ['a b', 'b'],
  ['a +b', 'ab'],
  ['a +b +a', 'b'],
  // All are dragged, unless it is a click.
  ['a +b a', 'ab'],
  ['a +b a!', 'a'],
  ['a +b! +c!', 'abdc'],
  ['a +c +d', 'a'],
  // Ctrl and Shift mean something else to a handle.
  ['a +a/', 'a'],
])('of the presses %s, %s stay selected', (presses, selected) => {
  const played = play();
  for (const press of presses.split(' ')) played.press(press);
  expect(played.selected()).toBe(selected);
});

test('keys act on all that is selected, or on what has the focus; the window gets the others', () => {
  const { done, press, key, selected } = play();
  press('a');
  press('+b');
  const taken = [
    ['ArrowUp', 'a'],
    ['Enter', 'a'],
    ['Delete', 'd'],
    ['x', 'a'],
    ['Escape', 'a'],
    ['Enter', 'a'],
    ['Escape', 'a'],
  ].map(([name = '', on = '']) => key(name, on));
  expect([taken, done, selected()]).toEqual([
    [true, false, true, false, true, true, false],
    ['move ab', 'remove d', 'open a'],
    '',
  ]);
});
