// The PDFs that are attached to one: a batch works on each of them, and their file keeps them.

import { childPath } from '../document/attachment';
import { extensionOf } from '../document/canOpenAttachment';
import { readEncryption } from '../pdf/encryption/encryptionInfo';
import { deleteEntries, dictAt, setEntries, setEntry } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { sortByLayout } from './portfolio';
import {
  embeddedStream,
  type ListedFile,
  listFiles,
  type StoredAttachment,
  storedAttachments,
  storedBytes,
} from './readAttachments';
import { readPortfolio } from './readPortfolio';

export interface AttachedPdf {
  /** Its place in the tree, from 0. */
  rank: number;
  name: string;
  /** With its folder in a portfolio. */
  path: string;
}

const asAttached = ({ rank, name, folder }: ListedFile): AttachedPdf => ({ rank, name, path: childPath(folder, name) });

export async function openAttachedPdfs(bytes: Uint8Array) {
  const doc = await openPdf(bytes);
  const stored = storedAttachments(doc).filter(({ name }) => extensionOf(name) === 'pdf');
  const at = (rank: number) => stored.find(file => file.rank === rank);

  return {
    /** As the file lists them. */
    list: () => listFiles(stored).map(asAttached),
    /** In the order of the portfolio; nothing when the file is none, or is protected. */
    async inPortfolio(): Promise<AttachedPdf[] | undefined> {
      const layout = readPortfolio(doc);
      if (!layout || (await readEncryption(bytes))) return undefined;
      return sortByLayout(listFiles(stored), layout.sort, layout.fields).map(asAttached);
    },
    /** The bytes of a PDF; nothing when it is damaged. */
    read(rank: number): Uint8Array | undefined {
      const file = at(rank);
      return file && storedBytes(doc, file);
    },
    replace(rank: number, content: Uint8Array) {
      const file = at(rank);
      if (file) replaceContent(doc, file, content);
    },
    save: () => savePdf(doc),
  };
}

function replaceContent({ context }: PDFDocument, { specification }: StoredAttachment, content: Uint8Array) {
  const former = embeddedStream(specification)?.dict;
  const stream = context.flateStream(content, { Type: 'EmbeddedFile' });
  const facts = dictAt(former, 'Params')?.clone() ?? context.obj({});
  deleteEntries(facts, 'ModDate', 'CheckSum');
  setEntries(facts, { Size: content.length });
  setEntries(stream.dict, { Subtype: 'application/pdf', Params: facts });
  const ref = context.register(stream);
  setEntry(specification, 'EF', context.obj({ F: ref, UF: ref }));
}
