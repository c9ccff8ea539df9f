import './typeAhead.css';
import type { Desktop } from '../../bridge/contract';
import type { FileFilter } from '../../bridge/files';
import type { Line } from '../../bridge/line';
import { pageSide } from '../../bridge/pageSide';
import { type TypedAhead, typedAheadMembers } from '../../bridge/typedAhead';
import { stemOf } from '../../shared/extensions';
import { fileName } from '../../shared/fileName';
import { withholdFromBrowser } from './browserKeys';

/** Requests that begin with a file dialog. */
const ASKING: ReadonlySet<string> = new Set<keyof Desktop>([
  'chooseSavePath',
  'openFiles',
  'openPdfs',
  'pickFolder',
  'pickImages',
  'pickPaths',
  'prepareFiles',
  'reviewFolderPick',
  'saveReport',
  'textIndexPick',
]);
const PDF: FileFilter = { name: '', extensions: ['pdf'] };

/**
 * A file dialog takes a second to appear, and longer on a busy computer. What is typed meanwhile goes into a field that
 * nobody sees, which behaves like the one of the dialog, until that asks for it. The rest of the page takes no input.
 */
export function typeAhead(line: Line): Line {
  let waiting: ReturnType<typeof openField> | null = null;
  const end = () => {
    waiting?.close();
    waiting = null;
  };
  const core = pageSide(typedAheadMembers, line);
  core.takeTypedAhead(() => {
    core.typedAhead(waiting?.typed() ?? null);
    end();
  });
  // This listener comes before all others of the page: the keys are not for its shortcuts.
  addEventListener('keydown', press => waiting?.take(press), true);

  return {
    ...line,
    async request(name, values, signal) {
      if (!ASKING.has(name)) return line.request(name, values, signal);
      end();
      const [proposed, filters] = name === 'chooseSavePath' ? (values as [string, FileFilter[]?]) : [''];
      waiting = openField(fileName(proposed), filters);
      const own = waiting;
      try {
        return await line.request(name, values, signal);
      } finally {
        if (waiting === own) end();
      }
    },
  };
}

function openField(name: string, filters: readonly FileFilter[] = [PDF]) {
  const focused = document.activeElement;
  const veil = document.createElement('dialog');
  const field = document.createElement('input');
  let key: TypedAhead['key'];
  veil.className = 'type-ahead';
  veil.append(field);
  document.body.append(veil);
  veil.showModal();
  field.value = name;
  field.setSelectionRange(0, stemOf(name, filters).length);

  return {
    typed: (): TypedAhead => ({
      text: field.value,
      from: field.selectionStart ?? 0,
      to: field.selectionEnd ?? 0,
      ...(key && { key }),
    }),
    take(press: KeyboardEvent) {
      press.stopImmediatePropagation();
      withholdFromBrowser(press);
      // The key that has asked for the dialog may still be held down.
      const ends = (press.key === 'Enter' || press.key === 'Escape') && !press.repeat && !press.isComposing;
      if (ends) key ??= press.key as TypedAhead['key'];
      if (key || press.key === 'Enter' || press.key === 'Tab') press.preventDefault();
    },
    /** The element that had the focus gets it back, with its caret, which the dialog's own `close` would forget. */
    close() {
      veil.remove();
      if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
    },
  };
}
