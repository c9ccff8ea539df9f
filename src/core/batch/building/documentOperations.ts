/*
 * Gives each command on the finished document a part that writes its request into the shared work
 * before the build runs. Grayscale tells its note afterwards, from the build; removeTags adds its
 * own while preparing, from the source documents.
 */
import { t } from '../../i18n';
import { entryAt } from '../../pdf/objects';
import { downsampleFor, imageStripFor } from '../../reduction/levels';
import type { DocumentCommand } from '../batchCommands';
import type { FilePart } from './fileToBuild';

/** What is done to the document that comes out. */
export const DOCUMENT_OPERATIONS: Readonly<Record<DocumentCommand, FilePart>> = {
  grayscale: {
    prepare({ build }) {
      build.isGray = true;
    },
    tell: () => t('niveaux de gris'),
  },

  removeTags: {
    prepare(work) {
      // One source document with either entry is enough for the note; a file without tags gets
      // none.
      const hasTags = Array.from(work.docs.values(), ({ catalog }) =>
        ['StructTreeRoot', 'MarkInfo'].some(key => entryAt(catalog, key)),
      );
      const { tagging: _, pdfua: __, ...extras } = work.extras;
      work.extras = extras;
      work.build.dropsTags = true;
      if (hasTags.includes(true)) work.notes.push(t('balises retirées'));
    },
  },

  sanitize: {
    prepare({ build }, { options: { sanitize } }) {
      if (sanitize) build.sanitize = sanitize;
    },
  },

  optimize: {
    prepare({ build }, { options: { optimize }, own }) {
      if (optimize) build.reduce = { downsample: downsampleFor(optimize, own.images), images: imageStripFor(optimize) };
    },
  },
};
