import { oneOf, readFields } from '../../../shared/json';
import { readStoredJson, writeStoredJson } from '../storage/storage';

/** Read at the moment they matter, so that a change holds at once in every tab. */
export interface DocOptions {
  /** Making a document editable is explained first. */
  askEditable: boolean;
  /** When cleaning the document is offered. */
  proposeClean: 'never' | 'mail' | 'save';
  askWebLinks: boolean;
  /** A save writes which layers are shown. */
  saveLayerState: boolean;
  /** A save appends a revision to the file. */
  keepRevisions: boolean;
  /** The path of a program; empty for that of the system. */
  imageEditor: string;
  /** A save is confirmed under the ribbon. */
  saveNotice: boolean;
}

export const DEFAULT_DOC_OPTIONS: Readonly<DocOptions> = {
  askEditable: true,
  proposeClean: 'never',
  askWebLinks: true,
  saveLayerState: false,
  keepRevisions: false,
  imageEditor: '',
  saveNotice: true,
};

const KEY = 'ostrel.optionsDocument';

export const loadDocOptions = (): DocOptions =>
  readFields(readStoredJson(KEY), DEFAULT_DOC_OPTIONS, { proposeClean: oneOf(['mail', 'save']) });

export const saveDocOptions = (options: DocOptions) => writeStoredJson(KEY, options);
