// The actions that follow a link's target, as they are edited: one row for each.
import { normalizeUrl } from '../document/addresses';
import { isLinkCommand, type LinkTarget } from '../document/linkTarget';

type PageList = readonly { id: string }[];

export interface ThenStep {
  /** "other" for one that can only be kept or removed. */
  kind: 'page' | 'url' | 'command' | 'dest' | 'other';
  /** The page's number from 1, the address, the command or the name. */
  value: string;
  /** What it was read from. It goes once the row is changed. */
  read?: LinkTarget;
}

export const MAX_STEPS = 10;

export function toStep(read: LinkTarget, pages: PageList): ThenStep {
  switch (read.kind) {
    case 'page': {
      const number = pages.findIndex(({ id }) => id === read.pageId) + 1;
      return number ? { kind: 'page', value: `${number}`, read } : { kind: 'other', value: '', read };
    }
    case 'url':
      return { kind: 'url', value: read.url, read };
    case 'command':
      return { kind: 'command', value: read.command, read };
    case 'dest':
      return { kind: 'dest', value: read.name, read };
    default:
      return { kind: 'other', value: '', read };
  }
}

/** The target of a step; nothing while that is incomplete. */
export function fromStep({ kind, value, read }: ThenStep, pages: PageList): LinkTarget | undefined {
  if (read) return read;
  switch (kind) {
    case 'command':
      return isLinkCommand(value) ? { kind, command: value } : undefined;
    case 'dest':
      return value ? { kind, name: value } : undefined;
    case 'url': {
      const url = normalizeUrl(value);
      return url ? { kind, url } : undefined;
    }
    case 'page': {
      const page = /^\s*\d+\s*$/.test(value) ? pages[Number(value) - 1] : undefined;
      return page && { kind, pageId: page.id };
    }
    default:
      return undefined;
  }
}

/** Nothing while one of them is incomplete. */
export function targetsOfSteps(steps: readonly ThenStep[], pages: PageList): LinkTarget[] | undefined {
  const targets = steps.flatMap(step => fromStep(step, pages) ?? []);
  return targets.length === steps.length ? targets : undefined;
}
