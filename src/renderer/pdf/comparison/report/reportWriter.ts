import { type PageDigest, pageDigests } from '../../../../core/comparison/reading/pageDigest';
import { type DifferencedResult, differencedReport } from '../../../../core/comparison/report/differencedReport';
import { type PlaceCompared, type VisualResult, visualReport } from '../../../../core/comparison/report/visualReport';
import { writeReport } from '../../../../core/comparison/report/writeReport';
import { isOwnerPassword } from '../../../../core/pdf/encryption/passwords';
import { openedEncryption, openPdf } from '../../../../core/pdf/openPdf';
import type { Protection } from '../../../../core/protection/saveProtected';
import type { ComparedFile } from './pageComparer';

const open = async ({ blob, password }: ComparedFile) => openPdf(new Uint8Array(await blob.arrayBuffer()), password);
const digestsOf = async (file: ComparedFile): Promise<PageDigest[]> => pageDigests(await open(file));

/** For a worker: tells which pages are equal, then keeps the pictures of the others until the report is written. */
export function createReportWriter() {
  const kept: unknown[] = [];

  return {
    /** Whether its author lets others copy what it shows. */
    async mayCopy(file: ComparedFile) {
      const info = await open(file).then(openedEncryption, () => null);
      return !info || info.rights.copying || isOwnerPassword(info, file.password ?? '');
    },
    /** The ranks of pages that look alike without being drawn: none where only the engine can read a file. */
    async equalPages(files: readonly ComparedFile[], ignoreComments: boolean): Promise<number[]> {
      const [older = [], newer = []] = await Promise.all(files.map(digestsOf)).catch(() => []);
      return newer.flatMap((page, index) => {
        const other = older[index];
        const isEqual =
          page.content === other?.content &&
          page.fields === other.fields &&
          (ignoreComments || page.comments === other.comments);
        return isEqual ? [index] : [];
      });
    },
    writeVisual: async (result: Omit<VisualResult, 'places'>, protection: Protection | undefined) =>
      writeReport(visualReport({ ...result, places: kept as PlaceCompared[] }), protection),
    writeDifferenced: async (
      result: Omit<DifferencedResult, 'pictures'>,
      title: string,
      protection: Protection | undefined,
    ) =>
      writeReport(differencedReport({ ...result, pictures: kept as DifferencedResult['pictures'] }, title), protection),
    keep: async (part: object) => void kept.push(part),
  };
}
