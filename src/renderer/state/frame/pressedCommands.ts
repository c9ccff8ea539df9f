/*
 * Tells which commands show as pressed or checked, from the one set of inputs that the ribbon
 * uses. A table gives a command its rule, and a rule looks at nothing but those inputs. The
 * derived function at the end looks up the rule and runs it: false means not pressed, undefined
 * that the command has no such state.
 */
import type { CommandId } from '../../commands';
import type { PanelId } from '../../panels';
import { derive } from '../../window/slices';
import { type RibbonInputs, ribbonInputs } from './ribbonInputs';
import { THEME_COMMANDS } from './themes';

type Rule = (inputs: RibbonInputs) => boolean;

/**
 * Compares with ===, so it suits plain values such as texts and booleans, not objects that are
 * made anew.
 */
const is =
  <Key extends keyof RibbonInputs>(key: Key, value: RibbonInputs[Key]): Rule =>
  inputs =>
    inputs[key] === value;

const panel = (id: PanelId) => is('panel', id);

/**
 * Both settings must match, so no more than one of the four layout commands is pressed at a time.
 * Two pages without scrolling on press layoutTwo, and twoPages as well, which ignores the other
 * setting.
 */
const layout =
  (twoPages: boolean, continuous: boolean): Rule =>
  inputs =>
    inputs.twoPages === twoPages && inputs.continuous === continuous;

const PRESSED: { readonly [Id in CommandId]?: Rule } = {
  find: panel('search'),
  toggleComments: panel('comments'),
  togglePages: panel('pages'),
  toggleBookmarks: panel('bookmarks'),
  toggleFields: panel('fields'),
  toggleWatermarks: panel('watermarks'),
  toggleEnvelopes: panel('envelopes'),
  compare: panel('compare'),
  tagsPanel: panel('tags'),

  sharedReview: is('reviewActive', true),
  notePopups: is('notePopups', true),
  highlightFields: is('highlightFields', true),
  protect: is('isProtected', true),
  protectCertificates: is('certificateProtected', true),
  tagDocument: is('tagged', true),
  showOcrText: is('showOcrText', true),

  zoomWidth: is('zoomMode', 'width'),
  zoomPage: is('zoomMode', 'page'),
  zoomHeight: is('zoomMode', 'height'),
  twoPages: is('twoPages', true),
  layoutSingle: layout(false, false),
  layoutContinuous: layout(false, true),
  layoutTwo: layout(true, false),
  layoutTwoContinuous: layout(true, true),
  coverPage: is('coverPage', true),
  splitNone: is('split', 'none'),
  splitH: is('split', 'h'),
  splitV: is('split', 'v'),
  splitQuad: is('split', 'quad'),

  // These settings lie one level deeper, in viewAids, where a rule made by key can't reach them.
  toggleRulers: ({ viewAids }) => viewAids.rulers,
  toggleGrid: ({ viewAids }) => viewAids.grid,
  toggleGuides: ({ viewAids }) => viewAids.guides,
  snapToGrid: ({ viewAids }) => viewAids.snap,
  ...Object.fromEntries(Object.entries(THEME_COMMANDS).map(([id, theme]) => [id, is('theme', theme)])),
};

/** Whether the button of a command is pressed, or its entry checked. Nothing for a command that shows no state. */
export const pressedCommands = derive(
  ({ get }) => [get(ribbonInputs)],
  inputs => (id: CommandId) => PRESSED[id]?.(inputs),
);
