import { writtenTexts } from '../addedObjects/takenLayer';
import { drawSegments } from '../comments/file/drawText';
import { boxPath, fillColor, place } from '../content/writeContent';
import { createLayerWriter } from '../decorations/layerWriter';
import { openTemplate } from '../decorations/openTemplate';
import { colorOfHex } from '../geometry/color';
import type { Matrix } from '../geometry/geometry';
import { t } from '../i18n';
import { type LiteralDict, setEntries } from '../pdf/objects';
import type { PDFDocument, PDFRef, PDFStream } from '../pdf/pdflib';
import { contentStream } from '../pdf/streams/deflate';
import { embedPicture, uprightMatrix } from '../pictures/embedPicture';
import { fontsIn } from '../systemFonts/drawPiece';
import { createFontsFor } from '../systemFonts/fontsFor';
import { foreignLetters } from '../systemFonts/foreignLetters';
import { letterFonts } from '../systemFonts/systemFonts';
import { type CoverTexts, coverLines, HEIGHT, NAVY, textTopOf, WIDTH } from './coverLines';
import type { EnvelopeLook } from './envelope';
import { entryOf, type ListedFiles, listTexts, summaryText } from './fileList';
import { ownMention } from './pieceLine';

const BAND_HEIGHT = 110;
const PANEL_MARGIN = 42;
const PANEL_OPACITY = 0.9;

interface Behind {
  operators: string[];
  resources?: LiteralDict;
}

/** Adds the page that lists the files, and plain ones where it has no room for all. */
export async function drawCover(out: PDFDocument, texts: CoverTexts, look: EnvelopeLook | undefined) {
  const { context } = out;
  const { pages, summary, listTop } = coverLines(texts, look);
  const lists = listTexts(listedFiles(texts), listTop);
  const count = summary && summaryText(summary);
  const listed = writtenTexts([{ objects: [count, ...lists].filter(text => text !== undefined) }]);
  const letters = foreignLetters([...pages.flat().flatMap(({ segments }) => segments), ...listed]);
  const fontsFor = await createFontsFor(out, await letterFonts(letters));
  const Font = context.register(context.obj({}));
  const fonts = fontsIn(context.obj({ Font }), fontsFor);

  const layer = createLayerWriter({ out, fontsFor, pictureOf: async () => undefined, onLost: () => {} });
  let behind: Behind = look?.background ? await background(out, look.background, textTopOf(look)) : band(look?.color);
  const before = pages.length - 1;
  for (let index = 0; index < before + lists.length; index++) {
    const [lines = [], list] = [pages[index], lists[index - before]];
    const written = lines.flatMap(({ segments, at, color }) => [
      fillColor(color),
      ...drawSegments(segments, at, fonts),
    ]);
    const page = out.addPage([WIDTH, HEIGHT]);
    setEntries(page.node, {
      Contents: context.register(await contentStream(context, [...behind.operators, ...written])),
      Resources: { Font, ...behind.resources },
    });
    const objects = [index === 0 && count, list].filter(text => !!text);
    if (objects.length) await layer.writePage(page, { objects });
    behind = { operators: [] };
  }
  layer.finish();
}

function listedFiles({ request: { files }, hasPassword }: CoverTexts): ListedFiles {
  const x = hasPassword ? t(' Le mot de passe vous est communiqué à part.') : '';
  return {
    heading: t('Pièces jointes ({length})', { length: files.length }),
    entries: files.map(file => entryOf(file.name, file.bytes.length, ownMention(file))),
    advice: t(
      'Pour ouvrir les pièces : affichez le volet des pièces jointes de votre lecteur PDF (icône du trombone), puis ouvrez ou enregistrez chaque fichier.{x}',
      { x },
    ),
  };
}

const band = (color = ''): Behind => ({
  operators: [fillColor(colorOfHex(color) ?? NAVY), `${boxPath([0, HEIGHT - BAND_HEIGHT, WIDTH, HEIGHT])} f`],
});

/** Stretched over the page. Under the text it is paler, so that this can be read. */
async function background(
  out: PDFDocument,
  { kind, bytes }: NonNullable<EnvelopeLook['background']>,
  textTop: number,
): Promise<Behind> {
  const { drawing, matrix } = await (kind === 'pdf' ? pageIn(out, bytes) : pictureIn(out, bytes));
  const panel = boxPath([PANEL_MARGIN, PANEL_MARGIN, WIDTH - PANEL_MARGIN, textTop + 14]);
  return {
    operators: [
      `q ${place([WIDTH, 0, 0, HEIGHT, 0, 0])} ${place(matrix)} /Background Do Q`,
      `q /Panel gs 1 g ${panel} f Q`,
    ],
    resources: { XObject: { Background: drawing }, ExtGState: { Panel: { ca: PANEL_OPACITY } } },
  };
}

/** What draws within the unit square once it is placed so. */
interface UnitDrawing {
  drawing: PDFRef;
  matrix: Matrix;
}

async function pageIn(out: PDFDocument, bytes: Uint8Array): Promise<UnitDrawing> {
  const { drawing, size } = await (await openTemplate(bytes, out, false)).page(0);
  return { drawing, matrix: [1 / size.width, 0, 0, 1 / size.height, 0, 0] };
}

async function pictureIn({ context }: PDFDocument, bytes: Uint8Array): Promise<UnitDrawing> {
  const drawing = await embedPicture(context, bytes);
  return { drawing, matrix: uprightMatrix(context.lookup(drawing) as PDFStream) };
}
