import type { Rect } from '../../geometry/geometry';
import type { ImpositionOptions, PrintArea, PrintLayout } from '../printLayout';
import type { PrintLayoutSettings } from './layoutSettings';

interface Printed {
  /** The document's name, without its ending. */
  title: string;
  /** The visible part of the page, in shares of it as shown. */
  view?: Extract<PrintArea, { kind: 'view' }>['rect'];
  /** In page space. */
  zone?: Rect;
}

/** What lays the pages out as the user has set it. Fields that the chosen layout doesn't read stay out. */
export function layoutFrom(settings: PrintLayoutSettings, { title, view, zone }: Printed): PrintLayout {
  const { layout, scaling, sheet, customW, customH, reverse } = settings;
  const paper = { sheet, customSize: [customW, customH] as const };
  const area: PrintArea | undefined = view ? { kind: 'view', rect: view } : zone && { kind: 'rect', rect: zone };
  const common = { ...paper, reverse, ...(area && { area }) };

  if (layout !== 'single') return { ...common, imposition: impositionFrom(settings, layout, title) };
  if (scaling === 'poster') {
    const { posterScale: scale, posterOverlap: overlap, posterMarks: marks } = settings;
    return { ...common, scaling: 'actual', poster: { ...paper, scale, overlap, marks } };
  }
  if (scaling === 'actual') return { ...common, scaling };
  return { ...common, scaling, noMargins: settings.noMargins, orientation: settings.sheetOrientation };
}

function impositionFrom(
  settings: PrintLayoutSettings,
  kind: ImpositionOptions['kind'],
  title: string,
): ImpositionOptions {
  const { perSheet, columns, rows, poses, marginTop, marginRight, marginBottom, marginLeft } = settings;
  const { sheetGutterX, sheetGutterY, ratioX, ratioY, bookletPrint, repeatMode, registrationStyle } = settings;
  const isBooklet = kind === 'booklet';
  const hasCropMarks = settings.cropMarks !== 'none';
  return {
    kind,
    ...(kind === 'nup' && perSheet ? { perSheet } : { columns, rows }),
    poses,
    ...bookletBinding(settings),
    creep: isBooklet && nestsSheets(settings) ? settings.creep : 0,
    duplex: settings.duplex,
    sheet: settings.sheet,
    customSize: [settings.customW, settings.customH],
    orientation: settings.orientation,
    margin: settings.margin,
    ...(settings.marginEdges && {
      margins: { top: marginTop, right: marginRight, bottom: marginBottom, left: marginLeft },
    }),
    gutter: isBooklet ? [settings.bookletGutter, 0] : [settings.gutterX, settings.gutterY],
    ...(isBooklet && bookletPrint !== 'duplex' && { bookletPrint }),
    ...((sheetGutterX || sheetGutterY) && { sheetGutter: [sheetGutterX, sheetGutterY] }),
    ...((ratioX !== 100 || ratioY !== 100) && { scaleRatio: [ratioX, ratioY] }),
    ...(settings.autoSheet && { autoSheet: true }),
    scaling: settings.fit,
    autoRotate: settings.autoRotate,
    borders: settings.borders,
    cropMarks: settings.cropMarks,
    ...(hasCropMarks && settings.innerMarks && { innerMarks: true }),
    registrationMarks: settings.registrationMarks,
    ...(settings.registrationMarks && registrationStyle !== 'circle' && { registrationStyle }),
    ...(settings.bleed && { bleed: true }),
    description: settings.description,
    faceOrder: settings.faceOrder,
    flipBack: settings.flipBack,
    ...(kind === 'repeat' && repeatMode !== 'simple' && { repeatMode }),
    ...(settings.colorBars && { colorBars: true }),
    title,
  };
}

/** Sheets folded more than once keep a binding of their own. */
export function bookletBinding({ poses, binding, sheetsPerSignature, foldBinding, foldSheets }: PrintLayoutSettings) {
  if (poses === 2) return { binding, sheetsPerSignature };
  return { binding: foldBinding, sheetsPerSignature: foldBinding === 'saddle' ? 1 : foldSheets };
}

/** Whether folded sheets lie inside others, so that the inner ones stick out. */
export function nestsSheets(settings: PrintLayoutSettings) {
  const { binding, sheetsPerSignature } = bookletBinding(settings);
  return binding === 'saddle' || sheetsPerSignature > 1;
}
