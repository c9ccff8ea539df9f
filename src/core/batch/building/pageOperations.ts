import { openSource } from '../../build/openSources';
import { continueBates, hasBates } from '../../decorations/bates';
import { overlaysOf, withOverlays } from '../../decorations/overlays';
import { changePages, insertPages } from '../../document/pageList';
import { pagesFromSource } from '../../document/pageRef';
import { withModelProperties } from '../../document/withModelProperties';
import { t } from '../../i18n';
import { readInfo } from '../../metadata/storedInfo';
import { openPdf } from '../../pdf/openPdf';
import { pageRotation, shownBox } from '../../pdf/pageBoxes';
import { readForeignRedactions } from '../../redaction/readForeignRedactions';
import type { SilencedWords } from '../../redaction/silenceWords';
import { adoptForeignRedactions, foreignRedactionCount } from '../../redaction/zones';
import { findInText } from '../../search/findInPage';
import { findPatterns } from '../../search/findPatterns';
import type { BuildCommand } from '../batchCommands';
import { insertionIndex } from '../insertPages';
import { batchStampAnnotation, stampLabel, stampPageIndexes } from '../stamp';
import type { FilePart, FileToBuild } from './fileToBuild';

/** Recognised text is in the pages already: only the rendering engine can read them. */
type Read = 'ocr';

/** The id of the file from which pages are inserted. */
const INSERTED = 'inserted';

const withFiles = ({ files: n }: SilencedWords) =>
  n > 0 && t('{n} {n|fichier joint non caviardé|fichiers joints non caviardés}', { n });

const unappliedMarks = (n: number) =>
  t(
    '{n} {n|biffure d’un autre logiciel non appliquée|biffures d’un autre logiciel non appliquées} : ce qui est dessous peut rester lisible',
    { n },
  );

/** What is done to the pages. */
export const PAGE_OPERATIONS: Readonly<Record<Exclude<BuildCommand, Read>, FilePart>> = {
  redact: {
    // The pages have their zones already.
    prepare(work, { options: { redact, applyMarks } }) {
      if (!redact) return;
      const marks = applyMarks ? 0 : foreignRedactionCount(withForeignRedactions(work));
      if (marks) work.missing.push(unappliedMarks(marks));
      const { terms, patterns, masks } = redact;
      work.build.silences = text => [
        ...findInText(text, terms, { asTyped: true }).map(({ match }) => match),
        ...findPatterns(text, patterns, masks).map(({ start, end }) => text.slice(start, end)),
      ];
    },
    tell: ({ silenced }) =>
      !!silenced?.texts &&
      t('{n} {n|mention caviardée|mentions caviardées} hors des pages : propriétés, signets…', { n: silenced.texts }),
    tellMissing({ silenced }, { options: { redact } }) {
      const files = silenced?.files;
      if (files && redact?.failsAttached)
        throw new Error(
          t(
            '{n} {n|fichier joint non caviardé : faites-le|fichiers joints non caviardés : faites-les} retirer par le nettoyage de la séquence',
            { n: files },
          ),
        );
      return !!silenced && withFiles(silenced);
    },
  },

  applyMarks: {
    prepare(work) {
      const marked = withForeignRedactions(work);
      const count = foreignRedactionCount(marked);
      work.pages = adoptForeignRedactions(marked);
      work.notes.push(count ? t('{count} biffure(s) appliquée(s)', { count }) : t('aucune biffure à appliquer'));
      // It counts the attached files, which may say the same.
      if (count) work.build.silences ??= () => [];
    },
    tellMissing: ({ silenced }, { options: { redact } }) => !redact && !!silenced && withFiles(silenced),
  },

  insertPages: {
    async prepare(work, { options: { insertPages: insert } }) {
      if (!insert) return;
      const doc = await openSource(INSERTED, insert.bytes, undefined);
      work.docs.set(INSERTED, doc);
      work.files.set(INSERTED, insert.bytes);
      const added = pagesFromSource(INSERTED, doc.getPageCount());
      work.pages = insertPages(work.pages, insertionIndex(insert, work.pages.length), added);
      work.notes.push(t('{count} page(s) insérée(s)', { count: added.length }));
    },
  },

  headerFooter: {
    async prepare(work, { options: { headerFooter } }) {
      if (!headerFooter) return;
      const before = (hasBates(headerFooter) && (await work.numberPages?.(work.pages.length))) || 0;
      work.extras = { ...work.extras, headerFooter: continueBates(headerFooter, before) };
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

  stamp: {
    prepare(work, { options: { stamp }, own: { author, identity } }) {
      if (!stamp) return;
      const { docs, pages, binaries } = work;
      const stamper = { author: author || t('Ostrel PDF'), identity, now: new Date() };
      const stampFor = batchStampAnnotation(stamp, stamper, bytes => {
        const id = crypto.randomUUID();
        binaries.set(id, bytes);
        return id;
      });
      const indexes = stampPageIndexes(stamp, pages.length) ?? [];
      const stamped = new Set(indexes.map(index => pages[index]));
      work.pages = changePages(pages, record => {
        const page = stamped.has(record) && docs.get(record.sourceId)?.getPage(record.pageIndex);
        if (!page) return undefined;
        const turn = pageRotation(page) + record.rotation;
        return { annotations: [...record.annotations, stampFor(shownBox(page, record), turn)] };
      });
      work.notes.push(
        t('tampon « {label} » sur {count} page(s)', { label: stampLabel(stamp.preset), count: stamped.size }),
      );
    },
  },
};

const withForeignRedactions = ({ pages, docs }: FileToBuild) =>
  changePages(pages, ({ sourceId, pageIndex, foreignRedactions }) => {
    const page = docs.get(sourceId)?.getPages()[pageIndex];
    return !foreignRedactions && page && { foreignRedactions: readForeignRedactions(page) };
  });
