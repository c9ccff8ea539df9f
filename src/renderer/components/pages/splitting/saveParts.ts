import type { Part } from '../../../../core/build/buildParts';
import type { PageRef } from '../../../../core/document/pageRef';
import { isForPeople } from '../../../../core/pdf/encryption/isForPeople';
import { joinReports } from '../../../../core/redaction/traces/joinReports';
import { nothingSought, type TraceReport } from '../../../../core/redaction/traces/trace';
import { withoutPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { buildDocumentParts } from '../../../pdf/building/buildDocument';
import type { TakePart } from '../../../pdf/building/buildInWorker';
import type { OpenedSource } from '../../../pdf/opening/openSource';
import { baseName } from '../../../state/document/document';
import { tracesIn } from '../../../state/redaction/lookForTraces';
import type { ActionWindow } from '../../../window/appWindow';
import { fillFolder } from '../../files/saving/fillFolder';
import { joinLosses, type Losses } from '../../files/saving/leftOut';
import type { MayTell } from '../../files/saving/saveCopy';

export interface PartToSave {
  /** With its ".pdf", and perhaps with folders: "Partie I/Chapitre 2.pdf". */
  name: string;
  pages: readonly PageRef[];
  /** In place of the document's. */
  title?: string | undefined;
}

export interface SavePartsOptions {
  /** Of the question for the folder. */
  title: string;
  parts: readonly PartToSave[];
  /** Further files, such as an index. */
  more?: readonly { name: string; bytes: Uint8Array }[];
  /** Another opened file instead of the document. Its parts have no password; what is for certain people stays so. */
  from?: Pick<OpenedSource, 'source' | 'pages' | 'extras'>;
}

/** Thousands of small parts come faster than the window can be drawn anew. */
const TELL_MS = 250;

interface SavedParts extends MayTell {
  folder: string;
  /** What the parts lack. */
  losses: Losses;
}

/** Writes many files of the document's pages into a folder that the user picks first; null when he picks none. */
export async function saveParts(
  app: ActionWindow,
  { title, parts, more = [], from }: SavePartsOptions,
): Promise<SavedParts | null> {
  const { signal } = app;
  const step = app.track(t('Création des fichiers'));
  let toldAt = 0;
  const losses: Losses[] = [];
  const found: { name: string; report: TraceReport | null }[] = [];
  const wanted: Part[] = parts.map(({ pages, title }) => ({ pages, ...(title && { title }) }));

  const folder = await fillFolder(app, {
    title,
    names: [...parts, ...more].map(({ name }) => name),
    async make(add) {
      step(0, parts.length);
      const take: TakePart = async ({ bytes, ...rest }, index) => {
        losses.push(rest);
        if (performance.now() - toldAt > TELL_MS) {
          toldAt = performance.now();
          step(index, parts.length);
        }
        const name = parts[index]?.name ?? '';
        const { removedTexts } = rest;
        const [report] = await Promise.all([
          from ? nothingSought : tracesIn(app, { name, bytes, removedTexts }, signal),
          add(index, bytes),
        ]);
        found.push({ name, report });
      };
      if (from) {
        const { encryption, security } = from.source;
        const extras = { ...from.extras, security: isForPeople(encryption) ? security : null, portfolio: null };
        await buildDocumentParts([from.source], wanted, extras, take, {
          title: withoutPdf(from.source.name),
          isExtract: true,
          signal,
        });
      } else await app.doc.buildParts(wanted, take, { title: app.get(baseName), signal });
      for (const [index, { bytes }] of more.entries()) await add(parts.length + index, bytes);
      step(parts.length, parts.length);
    },
  });
  if (folder === null) return null;
  const all = joinLosses(losses);
  const traces = Promise.resolve(joinReports(found));
  return { folder, losses: all, removedTexts: [], hiddenLayers: all.hiddenLayers, traces };
}
