// What a reader does when it shows a page and when it leaves it (ISO 32000-1, 12.6.3).
import type { PageActions } from '../../document/pageRef';
import { dictAt, dictsAt, entryAt, setEntry } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { actionDict, type PageNumberOf, type PageRefOf, readActionDict } from './actionDict';
import type { FormAction } from './formAction';

const KEYS = { open: 'O', close: 'C' } as const;
export type PageTrigger = keyof typeof KEYS;

export interface FileAction {
  /** Nothing for an action of another kind than ours. */
  action?: FormAction;
  /** Further actions follow this one. */
  isChained: boolean;
}

export type FilePageActions = { readonly [Trigger in PageTrigger]?: FileAction };

/** The actions that a page of a file has. */
export function readPageActions(page: PDFDict, pageNumberOf?: PageNumberOf): FilePageActions {
  const triggers = dictAt(page, 'AA');
  function read(trigger: PageTrigger): FilePageActions {
    const dict = dictAt(triggers, KEYS[trigger]);
    if (!dict) return {};
    const action = readActionDict(dict, pageNumberOf);
    const isChained = dictsAt(dict, 'Next').length > 0;
    return { [trigger]: action.kind === 'none' ? { isChained } : { action, isChained } };
  }
  return { ...read('open'), ...read('close') };
}

/** Actions that follow a changed one stay. */
export function writePageActions(page: PDFDict, actions: PageActions, pageRefOf: PageRefOf) {
  const triggers = dictAt(page, 'AA')?.clone() ?? page.context.obj({});
  for (const trigger of ['open', 'close'] as const) {
    const action = actions[trigger];
    if (!action) continue;
    const written = actionDict(page.context, action, pageRefOf);
    const next = entryAt(dictAt(triggers, KEYS[trigger]), 'Next');
    if (written && next) setEntry(written, 'Next', next);
    setEntry(triggers, KEYS[trigger], written);
  }
  setEntry(page, 'AA', triggers.keys().length ? triggers : undefined);
}
