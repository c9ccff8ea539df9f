// The changes of the advanced editor that are followed, until it closes.
import {
  accepted,
  type Change,
  changesOf,
  type EditedDocument,
  type Following,
  paused,
  rejected,
  resumed,
} from '../../../core/advancedEditor/changes/followedChanges';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { documentState } from '../document/document';
import { advancedEditor } from '../frame/frame';
import { writtenPages } from '../typing/typing';
import { additions, changeDraft } from './editorUi';

const tracking = defineSlice({
  isOn: false,
  following: undefined as Following | undefined,
  /** For which the editor was opened: another one begins with nothing noted. */
  draft: null as object | null,
});
