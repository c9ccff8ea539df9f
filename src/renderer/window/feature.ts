import type { ComponentType } from 'react';
import { allOff, type Off } from '../../shared/signal';
import type { AreaAction, AreaActionId } from '../areaActions';
import type { CommandId } from '../commands';
import type { DialogId } from '../dialogs';
import type { DropChoice, DropChoiceId } from '../dropChoices';
import type { LayerId, LayerProps } from '../layers';
import type { PanelId } from '../panels';
import type { BroughtInputs } from '../state/frame/ribbonInputs';
import type { Deletable } from '../state/selection';
import type { Tool } from '../state/tools';
import type { Typing } from '../state/typing/typing';
import type { View } from '../state/viewer/view';
import type { AppWindow } from './appWindow';
import { defineSlice, type Readable } from './slices';

/** What each command does. It is called only while its rule in `COMMANDS` holds. */
export type Commands = { readonly [Id in CommandId]?: (app: AppWindow) => unknown };

/** Who may take a copy, a cut or a paste, in the order in which they are asked. */
export const CLIPBOARDS = ['links', 'pageObjects', 'fields', 'objects', 'comments'] as const;
export type ClipboardAction = 'copy' | 'cut' | 'paste';

/** Groups of the page of options, which says where each stands. */
export type OptionGroup =
  | 'author'
  | 'creation'
  | 'accessibility'
  | 'comments'
  | 'spelling'
  | 'forms'
  | 'review'
  | 'signatures'
  | 'protection'
  | 'exports'
  | 'ocr';

interface Tables {
  commands: Commands;
  /** Each dialog is always there, and draws itself while its feature's state says so. */
  dialogs: { readonly [Id in DialogId]?: ComponentType };
  layers: { readonly [Id in LayerId]?: ComponentType<LayerProps> };
  /** What lies over the main view, and not over each page. */
  overView: { readonly [Id in 'viewAids']?: ComponentType<{ view: View }> };
  panels: { readonly [Id in PanelId]?: ComponentType };
  /** What can take the place of the ribbon and the document. */
  screens: { readonly [Id in 'advancedEditor' | 'backstage']?: ComponentType };
  /** Groups of the page of options, which are loaded when that is opened. */
  options: { readonly [Id in OptionGroup]?: () => Promise<ComponentType> };
  /** What the command "delete" does while something of this kind is selected. */
  deletions: { readonly [Id in Deletable]?: { description: string; run(app: AppWindow): unknown } };
  /** What can be done with an area of a page. */
  areaActions: { readonly [Id in AreaActionId]?: AreaAction };
  /** What can become of files that are dropped on a document. */
  dropChoices: { readonly [Id in DropChoiceId]?: DropChoice };
  /** Each clipboard answers false for what it leaves to the next one, and with a promise for what takes a while. */
  clipboards: {
    readonly [Id in (typeof CLIPBOARDS)[number]]?: (app: AppWindow, action: ClipboardAction) => boolean | Promise<void>;
  };
}

interface Provided extends Tables {
  tools: ReadonlySet<Tool>;
  typing: readonly Typing[];
  ribbon: readonly Readable<Partial<BroughtInputs>>[];
}

/** What a feature puts into the tables of the window. */
export interface Feature extends Partial<Tables> {
  /** The tools that work on the pages, thanks to the feature. */
  tools?: readonly Tool[];
  /** What is typed there before the document has it. */
  typing?: Typing;
  /** What the ribbon's own lists and menus show and do. */
  ribbon?: Readable<Partial<BroughtInputs>>;
  /** Once the window is drawn. Every tab pays for it: it does little. */
  start?(app: AppWindow): Off | undefined;
}

/** What all features have brought. */
export const provided = defineSlice(gatherFeatures([]));

export function gatherFeatures(features: readonly Feature[]): Provided {
  const gather = <Table extends keyof Tables>(table: Table) => {
    const entries = features.flatMap(feature => Object.entries(feature[table] ?? {}));
    const ids = entries.map(([id]) => id);
    const twice = ids.find((id, index) => ids.indexOf(id) !== index);
    if (twice) throw new Error(`two features provide "${twice}" among the ${table}`);
    return Object.fromEntries(entries) as Tables[Table];
  };
  return {
    commands: gather('commands'),
    dialogs: gather('dialogs'),
    layers: gather('layers'),
    overView: gather('overView'),
    panels: gather('panels'),
    screens: gather('screens'),
    options: gather('options'),
    deletions: gather('deletions'),
    areaActions: gather('areaActions'),
    dropChoices: gather('dropChoices'),
    clipboards: gather('clipboards'),
    tools: new Set(features.flatMap(feature => feature.tools ?? [])),
    typing: features.flatMap(feature => feature.typing ?? []),
    ribbon: features.flatMap(feature => feature.ribbon ?? []),
  };
}

export const startFeatures = (app: AppWindow, features: readonly Feature[]) =>
  allOff(...features.map(feature => feature.start?.(app)));
