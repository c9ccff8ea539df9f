import type { FolderContents } from '../../../bridge/dialogs';
import { byId } from './dialogPage';

/** The way to the folder shown: each piece can be clicked, and the whole can be typed. */
export function createPathBar(label: string, go: (path: string) => void) {
  const pieces = byId('way');
  const field = byId<HTMLInputElement>('path');
  let shown = '';
  pieces.ariaLabel = field.ariaLabel = label;

  function edit(editing: boolean) {
    field.hidden = !editing;
    pieces.hidden = editing;
    if (!editing) return;
    field.value = shown;
    field.select();
    field.focus();
  }

  // Where there is no room for the whole way, its end is what counts.
  const showEnd = () => {
    pieces.scrollLeft = pieces.scrollWidth;
  };
  new ResizeObserver(showEnd).observe(pieces);

  pieces.addEventListener('click', event => {
    const path = (event.target as HTMLElement).closest('button')?.value;
    if (path === undefined) edit(true);
    else go(path);
  });
  field.addEventListener('blur', () => edit(false));
  field.addEventListener('keydown', event => {
    if (event.key === 'Enter') go(field.value.trim());
    else if (event.key !== 'Escape') return;
    // Escape leaves the field here, not the dialog.
    event.stopPropagation();
    edit(false);
  });

  return {
    show({ path, way }: FolderContents) {
      shown = path;
      pieces.replaceChildren(
        ...way.map(({ name, path }, index) => {
          const button = document.createElement('button');
          button.className = 'plain piece';
          button.textContent = name;
          button.value = path;
          if (index === way.length - 1) button.ariaCurrent = 'location';
          return button;
        }),
      );
      showEnd();
    },
    edit: () => edit(true),
  };
}
