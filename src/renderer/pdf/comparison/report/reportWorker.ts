// Tells which pages are equal, then keeps the pictures of the others until the report is written.
import { type PageDigest, pageDigests } from '../../../../core/comparison/reading/pageDigest';
import { type DifferencedResult, differencedReport } from '../../../../core/comparison/report/differencedReport';
import { type PlaceCompared, type VisualResult, visualReport } from '../../../../core/comparison/report/visualReport';
import { writeReport } from '../../../../core/comparison/report/writeReport';
import { speakAs } from '../../../../core/i18n';
import { isOwnerPassword } from '../../../../core/pdf/encryption/passwords';
import { openedEncryption, openPdf } from '../../../../core/pdf/openPdf';
import type { Protection } from '../../../../core/protection/saveProtected';
import { createAnswerer, type Question, type Reply } from '../../../../shared/workerCalls';
import { plugFonts, takeReply } from '../../workers/askPage';
import type { ComparedFile } from './comparingWorker';

plugFonts();

/**
 * Filled by 'keep' messages and never emptied: one worker serves one report. The order of arrival
 * is the order of the places or pictures.
 */
const kept: unknown[] = [];

/**
 * Nothing is cached: each call reads and parses the whole file again.
 */
const open = async ({ blob, password }: ComparedFile) => openPdf(new Uint8Array(await blob.arrayBuffer()), password);
const digestsOf = async (file: ComparedFile): Promise<PageDigest[]> => pageDigests(await open(file));

const functions = {
  /** Whether its author lets others copy what it shows. */
  async mayCopy(file: ComparedFile) {
    const info = await open(file).then(openedEncryption, () => null);
    // One of three is enough: no encryption information, the right to copy, or a password that is
    // the owner's.
    return !info || info.rights.copying || isOwnerPassword(info, file.password ?? '');
  },
  /** Those that look alike without being drawn, by their ranks. Of a file that only the engine can read, none. */
  async equalPages(files: readonly ComparedFile[], ignoreComments: boolean): Promise<number[]> {
    // If either file fails, both lists are empty and no page counts as equal, so the caller draws
    // them all.
    const [older = [], newer = []] = await Promise.all(files.map(digestsOf)).catch(() => []);
    // Pages are matched by rank alone. One inserted at the front shifts all that follow, which are
    // then compared with other neighbours. If pages 0 and 2 of three match, the answer is [0, 2].
    return newer.flatMap((page, index) => {
      const other = older[index];
      const isEqual =
        page.content === other?.content &&
        page.fields === other.fields &&
        (ignoreComments || page.comments === other.comments);
      return isEqual ? [index] : [];
    });
  },
  // Reads `kept` as it is at the time of the call, so all places must have arrived before.
  writeVisual: async (result: Omit<VisualResult, 'places'>, protection: Protection | undefined) =>
    writeReport(visualReport({ ...result, places: kept as PlaceCompared[] }), protection),
  writeDifferenced: async (
    result: Omit<DifferencedResult, 'pictures'>,
    title: string,
    protection: Protection | undefined,
  ) =>
    writeReport(differencedReport({ ...result, pictures: kept as DifferencedResult['pictures'] }, title), protection),
};
export type ReportWriter = typeof functions;

/**
 * The `type` tells the messages apart. Whatever is none of the named ones is taken as a question.
 */
export type ToReportWorker =
  | Question<ReportWriter>
  | Reply
  | { type: 'speak'; dictionary: ReadonlyMap<string, string>; locale: string }
  | { type: 'keep'; part: unknown };

const answer = createAnswerer<ReportWriter>(functions, (reply, transfer) => postMessage(reply, { transfer }));
// Parts are stored at once, without waiting, so those posted before a question to write are there
// when it is answered. Replies belong to what this worker has itself asked of the page, and must
// not reach `answer`.
addEventListener('message', ({ data }: MessageEvent<ToReportWorker>) => {
  if (data.type === 'reply') takeReply(data);
  else if (data.type === 'speak') speakAs(data.dictionary, data.locale);
  else if (data.type === 'keep') kept.push(data.part);
  else void answer(data);
});
