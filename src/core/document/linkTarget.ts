import type { FormAction } from '../forms/actions/formAction';
import { french } from '../i18n';

/** Where a link, a bookmark or an action chained after them leads. */
export type LinkTarget =
  /** `top` is a height on that page; its upper edge when absent. The zoom is kept when absent. */
  | { kind: 'page'; pageId: string; zoom?: 'fit' | 'width' | 'keep'; top?: number }
  | { kind: 'url'; url: string }
  | ({ kind: 'file' } & LinkedFile)
  /** `id` says which one is meant of several with this name. As a file tells it, it is "#" and the entry's place there. */
  | { kind: 'attachment'; name: string; id?: string }
  | { kind: 'dest'; name: string }
  | { kind: 'command'; command: LinkCommand }
  | { kind: 'form'; action: FormAction }
  | FileAction;

/**
 * Something else that a file does after its target, such as a script. It is never carried out here, but stays in its place:
 * it is the one with this `rank` among those of its `type` in the chain that the file has.
 */
export interface FileAction {
  kind: 'other';
  /** As PDF names it. */
  type: string;
  rank: number;
}

export interface LinkedFile {
  /** As entered: absolute, or from the document's folder. */
  path: string;
  /** From 1; only in a PDF. */
  page?: number;
}

/** The first four are named actions of the standard; the others are known to other readers too. */
export const LINK_COMMANDS = {
  NextPage: french('Page suivante'),
  PrevPage: french('Page précédente'),
  FirstPage: french('Première page'),
  LastPage: french('Dernière page'),
  GoBack: french('Vue précédente'),
  GoForward: french('Vue suivante'),
  Print: french('Imprimer'),
  FullScreen: french('Plein écran (mode lecture)'),
} as const;
export type LinkCommand = keyof typeof LINK_COMMANDS;

export const isLinkCommand = (name: string): name is LinkCommand => Object.hasOwn(LINK_COMMANDS, name);

/** What a destination says after its page: how the page is fitted, then numbers. `['XYZ', 72, 700, null]`. */
export type View = readonly (string | number | null)[];

/** The height that a view brings to the top of the window, if it names one. */
export function viewTop(view: View = []): number | undefined {
  const top = view[view[0] === 'XYZ' ? 2 : view[0] === 'FitR' ? 4 : /^FitB?H$/.test(`${view[0]}`) ? 1 : -1];
  return typeof top === 'number' ? top : undefined;
}
