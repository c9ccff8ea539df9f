// What the properties of links and bookmarks offer to lead to.
import { useMemo } from 'react';
import { isSafeFilePath } from '../../../core/document/addresses';
import { type Attachment, attachmentId, freeNames } from '../../../core/document/attachment';
import { OPENABLE_ATTACHMENTS } from '../../../core/document/canOpenAttachment';
import type { Rect } from '../../../core/geometry/geometry';
import { folderOf } from '../../../shared/fileName';
import { groupBy } from '../../../shared/groupBy';
import { t } from '../../i18n';
import { loadAttachmentTypes } from '../../state/attachments/attachmentPrefs';
import { loadAttachments } from '../../state/attachments/attachments';
import { viewOfPage } from '../../state/comments/comments';
import { documentState } from '../../state/document/document';
import { useDestinations } from '../../state/document/sourceLists';
import { formFieldNames } from '../../state/forms/forms';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow } from '../../window/hooks';

export interface OpenDocument {
  location: string;
  title: string;
}

export interface LinkableAttachment {
  /** No two files have the same label. */
  label: string;
  name: string;
  /** Of one that shares its name with others; else empty. */
  id: string;
}

export interface LinkFiles {
  /** The path of a file that the user chooses; nothing when he cancels. */
  pick(): Promise<string | undefined>;
  /** The PDF files that other tabs show. */
  openDocuments(): Promise<OpenDocument[]>;
  /** The one in which the document is saved, if it is. */
  folder: string | undefined;
  /** The embedded files. */
  attachments(): Promise<LinkableAttachment[]>;
  /** What is seen of a page. */
  pageBox(pageId: string): Rect | undefined;
  /** The names of the named destinations, once they have been read. */
  destinations: readonly string[];
  /** Of the form. */
  fieldNames(): Promise<string[]>;
}

export function useLinkFiles(): LinkFiles {
  const app = useAppWindow();
  const destinations = useDestinations();
  return useMemo(() => linkFiles(app, destinations?.map(({ name }) => name) ?? []), [app, destinations]);
}

function linkableAttachments(attachments: readonly Attachment[]): LinkableAttachment[] {
  const byName = groupBy(attachments, ({ name }) => name);
  const isAlone = ({ name }: Attachment) => byName.get(name)?.length === 1;
  const freeLabel = freeNames(attachments.filter(isAlone).map(({ name }) => name));
  return attachments.map(file => {
    const { name, id } = file;
    return isAlone(file) ? { label: name, name, id: '' } : { label: freeLabel(attachmentId(file)), name, id };
  });
}

const linkFiles = (app: AppWindow, destinations: readonly string[]): LinkFiles => {
  const own = app.get(documentState).file?.location;
  return {
    destinations,
    folder: own && folderOf(own),
    pageBox: pageId => viewOfPage(app, pageId),
    async pick() {
      const [file] = await app.platform.batch.pickFiles(
        t('Fichier à ouvrir (PDF ou document)'),
        [
          {
            name: t('PDF et documents'),
            extensions: [...new Set(['pdf', ...OPENABLE_ATTACHMENTS, ...loadAttachmentTypes()])],
          },
          { name: t('Documents PDF'), extensions: ['pdf'] },
        ],
        false,
      );
      return file?.location;
    },
    async openDocuments() {
      const found = new Map<string, OpenDocument>();
      for (const { location, title } of await app.platform.tabs.openDocuments()) {
        const key = location?.toLowerCase();
        if (!location || !key || key === own?.toLowerCase() || !isSafeFilePath(location) || found.has(key)) continue;
        found.set(key, { location, title });
      }
      return [...found.values()];
    },
    attachments: async () => linkableAttachments(await loadAttachments(app)),
    fieldNames: () => formFieldNames(app),
  };
};
