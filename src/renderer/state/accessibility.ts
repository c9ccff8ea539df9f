import { isHexColor } from '../../core/geometry/color';
import { between, oneOf, parseJson, readFields } from '../../shared/json';
import { pageSetting } from './storage/pageSetting';
import { writeStored } from './storage/storage';

/** The colours in which pages are shown: "#rrggbb" or "rgb(r, g, b)". */
export interface PageColors {
  foreground: string;
  background: string;
}

export const CONTRAST_COLORS = {
  greenOnBlack: { foreground: '#00ff00', background: '#000000' },
  yellowOnBlack: { foreground: '#ffff00', background: '#000000' },
  whiteOnBlack: { foreground: '#ffffff', background: '#000000' },
  blackOnWhite: { foreground: '#000001', background: '#ffffff' },
} satisfies Record<string, PageColors>;

export interface Accessibility {
  /** "windows" are those of the system, "custom" the two below. */
  colors: 'document' | 'windows' | 'contrast' | 'custom';
  contrast: keyof typeof CONTRAST_COLORS;
  background: string;
  text: string;
  /** Which colours of a page are replaced. */
  scope: 'all' | 'blackText' | 'blackTextAndLines';
  /** In which screen readers get the text of a page. */
  readingOrder: 'file' | 'leftRight';
  /** Screen readers get the text of all pages, in a document of at most `largeThreshold`. */
  allPages: boolean;
  largeThreshold: number;
  /** Screen readers are told of each document that is opened. */
  announce: boolean;
  /** Tagging finds tables and lists by the layout. */
  layoutTags: boolean;
  /** The user has said so, or that it is not to. */
  layoutChosen: boolean;
}

export const DEFAULT_ACCESSIBILITY: Readonly<Accessibility> = {
  colors: 'document',
  contrast: 'yellowOnBlack',
  background: '#fffbe6',
  text: '#1a1a1a',
  scope: 'all',
  readingOrder: 'file',
  allPages: false,
  largeThreshold: 50,
  announce: true,
  layoutTags: false,
  layoutChosen: false,
};

export const parseAccessibility = (stored?: string): Accessibility =>
  readFields(parseJson(stored), DEFAULT_ACCESSIBILITY, {
    colors: oneOf(['windows', 'contrast', 'custom']),
    contrast: oneOf(Object.keys(CONTRAST_COLORS)),
    background: isHexColor,
    text: isHexColor,
    scope: oneOf(['blackText', 'blackTextAndLines']),
    readingOrder: oneOf(['leftRight']),
    largeThreshold: between(1, 1000),
  });

const setting = pageSetting('ostrel.accessibilite', parseAccessibility);
export const {
  get: loadAccessibility,
  useValue: useAccessibility,
  set: saveAccessibility,
  onChange: onAccessibilityChange,
} = setting;

/** Whether tagging is to find tables and lists. Undefined: the user hasn't said. */
export function layoutChoice(): boolean | undefined {
  const { layoutTags, layoutChosen } = loadAccessibility();
  return layoutTags || (layoutChosen ? false : undefined);
}

export const chooseLayoutTags = (layoutTags: boolean) =>
  saveAccessibility({ ...loadAccessibility(), layoutTags, layoutChosen: true });

for (const query of ['(forced-colors: active)', '(prefers-color-scheme: dark)']) {
  matchMedia(query).addEventListener('change', setting.renew);
}

/** What the system makes of one of its colours, whatever the theme of the program. */
export function systemColor(name: string, property: 'color' | 'backgroundColor'): string {
  const probe = document.body.appendChild(document.createElement('span'));
  Object.assign(probe.style, { colorScheme: 'light dark', [property]: name });
  const color = getComputedStyle(probe)[property];
  probe.remove();
  return color;
}

/** The colours that replace those of pages; nothing for the document's own. */
export function pageColorsOf({ colors, contrast, text, background }: Accessibility): PageColors | undefined {
  if (colors === 'contrast') return CONTRAST_COLORS[contrast];
  if (colors === 'custom') return { foreground: text, background };
  if (colors !== 'windows') return undefined;
  return { foreground: systemColor('CanvasText', 'color'), background: systemColor('Canvas', 'backgroundColor') };
}

const OFFERED = 'ostrel.lecteurEcranPropose';

/** Where that can't be remembered it counts as done, or it would come at every start. */
export function screenReaderOffered() {
  try {
    return localStorage.getItem(OFFERED) === '1';
  } catch {
    return true;
  }
}

export const markScreenReaderOffered = () => writeStored(OFFERED, '1');
