import { base64Bytes } from '../../../pdf/decodeBase64';
import { setEntries } from '../../../pdf/objects';
import { documentOver } from '../../../pdf/openPdf';
import { PDFContext, type PDFDict } from '../../../pdf/pdflib';
import type { Stamp } from '../../annotation';
import { hasLook } from '../../file/hasLook';
import { standardStampLabel } from '../../stamps';
import { drawnAlone } from '../makeReadable';
import { readAppearanceXml } from './appearanceXml';
import type { XfdfElement } from './readElements';

/** What another program's stamp looks like, as a PDF page. Nothing for one that is known by its name. */
export async function drawingOf({ attributes, parts }: XfdfElement, { rect }: Stamp): Promise<Uint8Array | undefined> {
  const written = parts.find(({ name }) => name === 'appearance');
  if (!written || standardStampLabel(attributes.get('icon') ?? '')) return undefined;
  const doc = documentOver(PDFContext.create());
  const look = readAppearanceXml(new TextDecoder().decode(base64Bytes(written.text)), doc.context);
  const annotation = doc.context.obj({ Type: 'Annot', Subtype: 'Stamp' }) as PDFDict;
  setEntries(annotation, { Rect: rect, AP: look });
  return look && hasLook(annotation) ? drawnAlone({ doc }, annotation, rect) : undefined;
}
