// What the properties of links and bookmarks offer to lead to.
import { useMemo } from 'react';
import { OPENABLE_ATTACHMENTS } from '../../../core/attachments/canOpenAttachment';
import type { Rect } from '../../../core/document/geometry';
import { isSafeFilePath } from '../../../core/links/addresses';
import { folderOf } from '../../../shared/fileName';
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

export interface LinkFiles {
  /** The path of a file that the user chooses; nothing when he cancels. */
  pick(): Promise<string | undefined>;
  /** The PDF files that other tabs show. */
  openDocuments(): Promise<OpenDocument[]>;
  /** The one in which the document is saved, if it is. */
  folder: string | undefined;
  /** The names of the embedded files. */
  attachments(): Promise<string[]>;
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

const linkFiles = (app: AppWindow, destinations: readonly string[]): LinkFiles => {
  const own = app.get(documentState).file?.location;
  return {
    destinations,
    folder: own && folderOf(own),
    pageBox: pageId => viewOfPage(app, pageId),
    async pick() {
      const [file] = await app.platform.batch.pickFiles(t('Fichier à ouvrir (PDF ou document)'), [
        {
          name: t('PDF et documents'),
          extensions: [...new Set(['pdf', ...OPENABLE_ATTACHMENTS, ...loadAttachmentTypes()])],
        },
        { name: t('Documents PDF'), extensions: ['pdf'] },
      ]);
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
    attachments: async () => (await loadAttachments(app)).map(({ name }) => name),
    fieldNames: () => formFieldNames(app),
  };
};
