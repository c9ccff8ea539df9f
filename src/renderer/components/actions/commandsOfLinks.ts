import type { LinkCommand } from '../../../core/document/linkTarget';
import type { CommandId } from '../../commands';

export const COMMANDS_OF_LINKS: Record<LinkCommand, CommandId> = {
  NextPage: 'nextPage',
  PrevPage: 'previousPage',
  FirstPage: 'firstPage',
  LastPage: 'lastPage',
  GoBack: 'viewBack',
  GoForward: 'viewForward',
  Print: 'print',
  FullScreen: 'readingMode',
};
