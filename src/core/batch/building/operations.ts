import { continueBates } from '../../decorations/bates';
import { overlaysOf, withOverlays } from '../../decorations/overlays';
import { changePages } from '../../document/pageList';
import { readInfo } from '../../document/storedInfo';
import { withModelProperties } from '../../document/withModelProperties';
import { t } from '../../i18n';
import { openPdf } from '../../pdf/openPdf';
import { readForeignRedactions } from '../../redaction/readForeignRedactions';
import { adoptForeignRedactions, foreignRedactionCount } from '../../redaction/zones';
import type { BuildCommand } from '../plan';
import type { FilePart, FileWork } from './fileWork';

/** Recognised text and what was found under it are in the pages already: only the rendering engine can read them. */
type Read = 'ocr' | 'redact';

/** What is done to the pages. */
export const OPERATIONS: Readonly<Partial<Record<Exclude<BuildCommand, Read>, FilePart>>> = {
  applyMarks: {
    prepare(work) {
      const marked = withForeignRedactions(work);
      const count = foreignRedactionCount(marked);
      work.pages = adoptForeignRedactions(marked);
      work.notes.push(count ? t('{count} biffure(s) appliquée(s)', { count }) : t('aucune biffure à appliquer'));
    },
  },

  headerFooter: {
    prepare(work, { options: { headerFooter }, before }) {
      if (headerFooter) work.extras = { ...work.extras, headerFooter: continueBates(headerFooter, before) };
    },
  },

  watermark: {
    prepare(work, { options: { watermark } }) {
      if (watermark) work.extras = { ...work.extras, watermark };
    },
  },

  overlay: {
    async prepare(work, { options: { overlay } }) {
      if (!overlay) return;
      const { extras } = work;
      work.extras = withOverlays(extras, [...overlaysOf(extras), overlay]);
      if (overlay.properties) {
        const model = readInfo(await openPdf(overlay.bytes), overlay.bytes);
        work.extras = { ...work.extras, info: withModelProperties(extras.info, model) };
      }
      work.notes.push(t('papier à en-tête'));
    },
  },
};

const withForeignRedactions = ({ pages, docs }: FileWork) =>
  changePages(pages, ({ sourceId, pageIndex, foreignRedactions }) => {
    const page = docs.get(sourceId)?.getPages()[pageIndex];
    return !foreignRedactions && page && { foreignRedactions: readForeignRedactions(page) };
  });
