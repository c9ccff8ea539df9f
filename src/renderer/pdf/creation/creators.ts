/*
 * Holds the jobs of the creation worker in one table, from name to function. Each function takes
 * the bytes of its files as one array, then its own values, and imports the module that does the
 * work only when it is called. The table's type is exported, so that callers on the page have
 * their names and values checked against it. createCreator looks a job up by its name, runs it on
 * the files that were sent and returns the result through handOver.
 */
import type { EmailPart } from '../../../core/build/joinEmail';
import type { ImageSheet } from '../../../core/creation/imagesToPdf';
import type { EnvelopeOptions, EnvelopeRequest, Piece } from '../../../core/envelopes/envelope';
import type { CoverPageInfo } from '../../../core/fax/coverPage';
import type { ImageEffect } from '../../../core/images/imageEffects';
import type { OfficeConversionResult } from '../../../core/office/officeResult';
import type { DocumentSecurity } from '../../../core/protection/security';
import type { FileHit } from '../../../core/search/fileHits';
import { handOver } from '../workers/handOver';
import type { PageSide } from '../workers/workerMessages';
import type { PictureFile } from './photographs';

/**
 * With `never[]`, functions with parameters of any type fit the table and still keep their own
 * types in `Creators`.
 */
type Creator = (files: readonly Uint8Array[], ...values: never[]) => Promise<unknown>;

/** What the worker makes of files, each by a module that comes with its first use. */
export const creators = {
  textToPdf: async (_files, text: string, title: string) =>
    (await import('../../../core/creation/textToPdf')).textToPdf(text, title),
  coverPage: async (_files, info: CoverPageInfo) => (await import('../../../core/fax/coverPage')).coverPage(info),
  // `known` and `files` run in parallel: known[2] has the bytes that were sent of files[2], which
  // may be just the beginning, and files[2] has the full size.
  imageFilesToPdf: async (known, files: readonly PictureFile[], sheet: ImageSheet) =>
    (await import('./imageWork')).imageFilesToPdf(known, files, sheet),
  // A missing file counts as an empty one, here and in the other jobs that take a single file, so
  // the module has to deal with zero bytes.
  imageToPng: async ([bytes = new Uint8Array()], name: string, page: number) =>
    (await import('./imageWork')).imageToPng(bytes, name, page),
  withEffect: async ([bytes = new Uint8Array()], effect: ImageEffect, type: 'image/png' | 'image/jpeg') =>
    (await import('./imageWork')).withEffect(bytes, effect, type),
  smallScans: async ([bytes = new Uint8Array()]) => (await import('./smallScans')).smallScans(bytes),
  xpsToPdf: async ([file = new Uint8Array()], title: string) =>
    (await import('../../../core/xps/xpsToPdf')).xpsToPdf(file, title),
  // The bytes travel as a file and the rest of the result as a value. Here they become one object
  // again.
  finishOfficePdf: async ([bytes = new Uint8Array()], told: Omit<OfficeConversionResult, 'bytes'>, pages: string) =>
    (await import('../../../core/office/finishOfficePdf')).finishOfficePdf({ ...told, bytes }, pages),
  paragraphStyles: async ([document = new Uint8Array()]) =>
    (await import('../../../core/office/paragraphStyles')).paragraphStyles(document),
  async readEmail([bytes = new Uint8Array()]) {
    const mail = await (await import('../../../core/mail/readEmail')).readEmail(bytes);
    // Its pictures are in it: a text would hold up the page that gets it.
    return { ...mail, html: new TextEncoder().encode(mail.html) };
  },
  // The printed message comes first and is taken off, so the ranks in `parts` count from the file
  // after it: with [printed, a, b], rank 0 is a and rank 1 is b.
  joinEmail: async ([printed = new Uint8Array(), ...files], title: string, parts: readonly EmailPart[]) =>
    (await import('../../../core/build/joinEmail')).joinEmail(printed, title, parts, files),
  encryptPdf: async ([bytes = new Uint8Array()], security: DocumentSecurity) =>
    (await import('../../../core/protection/encryptDocument')).encryptPdf(bytes, security),
  buildEnvelope: async (
    contents,
    request: Omit<EnvelopeRequest, 'files'> & { files: readonly Omit<Piece, 'bytes'>[] },
    security: DocumentSecurity | null,
    options: EnvelopeOptions,
  ) => {
    // The descriptions come without their bytes, which are matched by position, so both lists must
    // have the same order.
    const files = request.files.map((file, at) => ({ ...file, bytes: contents[at] ?? new Uint8Array() }));
    return (await import('../../../core/envelopes/buildEnvelope')).buildEnvelope(
      { ...request, files },
      security,
      options,
    );
  },
  hitsPdf: async (_files, hits: readonly FileHit[], query: string) =>
    (await import('../../../core/search/hitsPdf')).hitsPdf(hits, query),
  hitsCsv: async (_files, hits: readonly FileHit[], _query: string) =>
    new TextEncoder().encode((await import('../../../core/search/hitsCsv')).hitsCsv(hits)),
} satisfies Record<string, Creator>;

export type Creators = typeof creators;

/** For a worker, which ends with its answer. It is sent the files in their order. */
export const createCreator = ({ files }: PageSide) => ({
  async create(name: keyof Creators, values: readonly unknown[]) {
    // A Map gives its values in the order in which their keys were first set, so the files must be
    // sent in the order that the creator expects.
    const made = await (creators[name] as (...all: unknown[]) => Promise<unknown>)([...files.values()], ...values);
    return handOver(made);
  },
});
