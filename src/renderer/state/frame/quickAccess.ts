import { isRecord, parseJson } from '../../../shared/json';
import { COMMANDS } from '../../commands';
import { defineSlice } from '../../window/slices';
import { pageSetting } from '../storage/pageSetting';

export type QuickMode = 'normal' | 'advanced';

/** The names of these tools come with the editor: no start has to load them. */
// biome-ignore format: a list
const ADVANCED_TOOL_IDS = [
  'save', 'undo', 'redo', 'print', 'close', 'cut', 'copy', 'paste',
  'painter', 'bold', 'italic', 'underline', 'strike', 'growFont', 'shrinkFont', 'alignLeft',
  'alignCenter', 'alignRight', 'justify', 'bullets', 'numbering', 'indentMore', 'indentLess', 'paragraph',
  'border', 'replace', 'textBox', 'image', 'table', 'symbol', 'link', 'pageBreak',
  'blankPage', 'headerFooter', 'paper', 'tracking', 'zoomIn', 'zoomOut',
] as const;
export type AdvancedTool = (typeof ADVANCED_TOOL_IDS)[number];

/** The buttons of the title bar from left to right: commands, and the tools of the advanced editor. */
export type QuickAccessSetting = Readonly<Record<QuickMode, readonly string[]>>;

export const QUICK_DEFAULT: readonly string[] = ['save', 'undo', 'redo'];
export const MOST_QUICK_TOOLS = 40;

export const isDefaultQuick = (list: readonly string[]) => String(list) === String(QUICK_DEFAULT);

/** A bar that the user has emptied stays empty. */
export function readQuickAccess(stored: unknown): QuickAccessSetting {
  function read(mode: QuickMode, known: readonly string[]) {
    const list = isRecord(stored) && stored[mode];
    if (!Array.isArray(list)) return QUICK_DEFAULT;
    const ids = list.filter(id => known.includes(id));
    return [...new Set<string>(ids)].slice(0, MOST_QUICK_TOOLS);
  }
  return { normal: read('normal', Object.keys(COMMANDS)), advanced: read('advanced', ADVANCED_TOOL_IDS) };
}

export const {
  get: loadQuickAccess,
  useValue: useQuickAccess,
  set: saveQuickAccess,
} = pageSetting(
  'ostrel.accesRapide',
  stored => readQuickAccess(parseJson(stored)),
  ({ normal, advanced }) => isDefaultQuick(normal) && isDefaultQuick(advanced),
);

export function withQuickTool(list: readonly string[], id: string, on: boolean) {
  if (!on) return list.filter(other => other !== id);
  return list.includes(id) || list.length >= MOST_QUICK_TOOLS ? list : [...list, id];
}

export function moveQuickTool(list: readonly string[], id: string, delta: 1 | -1) {
  const at = list.indexOf(id);
  const neighbour = at >= 0 && list[at + delta];
  return neighbour ? list.with(at, neighbour).with(at + delta, id) : list;
}

/** In the place of an icon: "Page en calque" gives "PC". */
export function quickLetters(label: string) {
  const words = label.match(/[\p{L}\p{N}]+/gu) ?? [];
  const telling = words.filter(word => word.length > 2 || /\p{N}|^\p{Lu}{2}/u.test(word));
  const initials = telling.map(word => word.charAt(0)).join('');
  return (initials || label.trim()).slice(0, 2).toUpperCase();
}

export const quickAccessUi = defineSlice({
  /** About one tool, or about the whole bar. */
  menu: null as { x: number; y: number; mode: QuickMode; id?: string } | null,
  dialog: null as QuickMode | null,
});
