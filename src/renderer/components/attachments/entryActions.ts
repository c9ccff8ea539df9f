/*
 * Gives each attachment its actions, as a label, whether it is enabled, and a `run`. The hook
 * reads the preferences and rights once for a drawing, and the function that it returns joins them
 * with a file. Opening and saving run on the app directly; typing and removing are handed to the
 * calling list, which has the fields and the focus.
 */
import type { Attachment } from '../../../core/document/attachment';
import { canOpenAttachment } from '../../../core/document/canOpenAttachment';
import { t } from '../../i18n';
import { attachmentPrefs } from '../../state/attachments/attachmentPrefs';
import { documentState } from '../../state/document/document';
import { useAppWindow, useSlice } from '../../window/hooks';
import { isPdf, openAttached, saveAttached } from './attachmentActions';
import { attachmentsEditable } from './mayAttach';

const REFUSED = t(
  'Ce type de fichier ne s’ouvre pas depuis le PDF (programme, script, ou type absent des Options du volet) : enregistrez-le d’abord',
);

interface ListActions {
  /** A field appears in the list. */
  type(file: Attachment, what: 'name' | 'description'): void;
  /**
   * The list does this itself, so that it can move the focus before the row goes.
   */
  remove(file: Attachment): void;
}

/** What can be done with an entry, for its buttons, its menu and its keys. */
export function useEntryActions({ type, remove }: ListActions) {
  const app = useAppWindow();
  const { types } = useSlice(attachmentPrefs);
  const editable = useSlice(attachmentsEditable);
  // A follow window writes no files.
  const isFollowing = useSlice(documentState, state => state.following);

  return (file: Attachment) => {
    // A PDF opens whatever the chosen types are; any other file depends on its name and on
    // `types`. Where it doesn't open, the reason takes the place of the label.
    const opens = isPdf(file) || canOpenAttachment(file.name, types);
    const whenOpen = isPdf(file) ? t('Ouvrir dans Ostrel PDF') : t('Ouvrir dans son application');
    return {
      open: { label: opens ? whenOpen : REFUSED, enabled: opens, run: () => openAttached(app, file) },
      describe: { label: t('Modifier la description'), enabled: editable, run: () => type(file, 'description') },
      rename: { label: t('Renommer'), enabled: editable, run: () => type(file, 'name') },
      save: { label: t('Enregistrer sous…'), enabled: !isFollowing, run: () => saveAttached(app, file) },
      remove: { label: t('Retirer du document'), enabled: editable, run: () => remove(file) },
    } as const;
  };
}

export type EntryActions = ReturnType<ReturnType<typeof useEntryActions>>;
