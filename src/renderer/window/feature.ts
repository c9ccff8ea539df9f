import type { ComponentType } from 'react';
import { allOff, type Off } from '../../shared/signal';
import type { CommandId } from '../commands';
import type { DialogId } from '../dialogs';
import type { LayerId, LayerProps } from '../layers';
import type { PanelId } from '../panels';
import type { AppWindow } from './appWindow';
import { defineSlice } from './slices';

/** What each command does. It is called only while its rule in `COMMANDS` holds. */
export type Commands = { readonly [Id in CommandId]?: (app: AppWindow) => unknown };

interface Provided {
  commands: Commands;
  /** Each is always there, and draws its dialog while its feature's state says so. */
  dialogs: { readonly [Id in DialogId]?: ComponentType };
  layers: { readonly [Id in LayerId]?: ComponentType<LayerProps> };
  panels: { readonly [Id in PanelId]?: ComponentType };
}

/** What a feature puts into the tables of the window. */
export interface Feature extends Partial<Provided> {
  /** Once the window is drawn. Every tab pays for it: it does little. */
  start?(app: AppWindow): Off;
}

/** What all features have brought. */
export const provided = defineSlice<Provided>({ commands: {}, dialogs: {}, layers: {}, panels: {} });

export function gatherFeatures(features: readonly Feature[]): Provided {
  const gather = <Table extends keyof Provided>(table: Table) => {
    const entries = features.flatMap(feature => Object.entries(feature[table] ?? {}));
    const ids = entries.map(([id]) => id);
    const twice = ids.find((id, index) => ids.indexOf(id) !== index);
    if (twice) throw new Error(`two features provide "${twice}" among the ${table}`);
    return Object.fromEntries(entries) as Provided[Table];
  };
  return {
    commands: gather('commands'),
    dialogs: gather('dialogs'),
    layers: gather('layers'),
    panels: gather('panels'),
  };
}

export const startFeatures = (app: AppWindow, features: readonly Feature[]) =>
  allOff(...features.map(feature => feature.start?.(app)));
