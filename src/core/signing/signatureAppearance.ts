import { fillColor, formatName, place } from '../content/writeContent';
import type { Rect } from '../geometry/geometry';
import { localFrame } from '../geometry/viewGeometry';
import { pdfaPart } from '../metadata/pdfaPart';
import { setEntries } from '../pdf/objects';
import { pageRotation } from '../pdf/pageBoxes';
import type { PDFDict, PDFPage, PDFRef, PngEmbedder } from '../pdf/pdflib';
import { contentStream } from '../pdf/streams/deflate';
import { readPng } from '../pictures/readPng';
import { drawPiece, fontsIn, type TextFonts } from '../systemFonts/drawPiece';
import { createFontsFor } from '../systemFonts/fontsFor';
import { foreignLetters } from '../systemFonts/foreignLetters';
import { letterFonts } from '../systemFonts/systemFonts';
import { type AppearanceText, appearanceLayout, type Box, LOGO_OPACITY } from './appearanceLayout';
import { embedOnPaper } from './embedOnPaper';
import { DEFAULT_SIGNATURE_LOOK, type SignatureLookRequest } from './request';
import type { SignatureLines } from './signatureLines';

/**
 * What a visible signature shows, as a drawing of the document that reads upright on its page. A document that is to be
 * kept for ever, PDF/A, stays one.
 */
export async function signatureAppearance(
  page: PDFPage,
  rect: Rect,
  lines: SignatureLines,
  image: Uint8Array | undefined,
  look: SignatureLookRequest | undefined,
): Promise<PDFRef> {
  const { context } = page.doc;
  const { matrix, ...size } = localFrame(rect, pageRotation(page));
  const pictures = {
    logo: look?.logo?.length ? await readPng(look.logo).catch(() => undefined) : undefined,
    image: image && (await readPng(image)),
  };
  const layout = appearanceLayout(size, lines, { ...DEFAULT_SIGNATURE_LOOK, ...look }, pictures);

  const archive = pdfaPart(page.doc);
  const resources = context.obj({}) as PDFDict;
  const fonts = fontsIn(resources, await fontsFor(page, layout.texts, archive > 0));
  const drawings = { XObject: {} as Record<string, PDFRef> };
  const draw = async (name: string, picture: PngEmbedder | undefined, box: Box | null, opacity = 1) => {
    if (!picture || !box) return [];
    drawings.XObject[name] =
      archive === 1 ? await embedOnPaper(context, picture, opacity) : await picture.embedIntoContext(context);
    const state = opacity < 1 && archive !== 1 ? ['/Faint gs'] : [];
    return ['q', ...state, place([box.width, 0, 0, box.height, box.x, box.y]), `${formatName(name)} Do`, 'Q'];
  };
  const stream = await contentStream(context, [
    ...(await draw('Logo', pictures.logo, layout.logo, LOGO_OPACITY)),
    ...(await draw('Image', pictures.image, layout.image)),
    ...layout.texts.flatMap(text => drawText(text, fonts, archive > 0)),
  ]);
  if (pictures.logo || pictures.image) setEntries(resources, drawings);
  if (pictures.logo && archive !== 1)
    setEntries(resources, { ExtGState: { Faint: { Type: 'ExtGState', ca: LOGO_OPACITY, CA: LOGO_OPACITY } } });
  const [a, b, c, d] = matrix;
  setEntries(stream.dict, {
    Type: 'XObject',
    Subtype: 'Form',
    BBox: [0, 0, size.width, size.height],
    // Readers fit the turned box into that of the signature.
    Matrix: [a, b, c, d, 0, 0],
    Resources: resources,
  });
  return context.register(stream);
}

const drawText = ({ y, size, font, color, pieces }: AppearanceText, fonts: TextFonts, embedded: boolean) => [
  fillColor(color),
  ...pieces.flatMap(({ x, ...piece }) =>
    drawPiece({ ...piece, ...(embedded && { foreign: true }), at: [x, y], size, font }, fonts),
  ),
];

/** In PDF/A no font may be left to the reader, not even the standard ones. */
async function fontsFor({ doc }: PDFPage, texts: readonly AppearanceText[], embedded: boolean) {
  const written = texts.map(({ font, pieces }) => ({ font, text: pieces.map(({ text }) => text).join('') }));
  const letters = embedded
    ? written.map(({ font, text }) => ({ ...font, letters: [...new Set(text)].join('') }))
    : foreignLetters(written);
  return createFontsFor(doc, await letterFonts(letters));
}
