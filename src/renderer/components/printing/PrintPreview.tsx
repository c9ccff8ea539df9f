import './PrintPreview.css';
import { useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { isTwoSided } from '../../../core/printing/imposition/backs';
import { t } from '../../i18n';
import { releaseCanvas } from '../../pdf/drawing/canvas';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { drawFaces } from '../../pdf/printing/drawFaces';
import { aboutTextsOver } from '../../state/typing/tellTextsOver';
import { textsOver } from '../../state/typing/textsOver';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Heading } from '../kit/dialogs/Section';
import { fitSheets } from './fitSheets';
import { keepReady } from './keptDocument';
import { printBytes } from './printBytes';
import type { PrintChoice } from './printChoice';

const PREVIEW_SHEETS = 8;
/** The longer one, of the only sheet and of one among several. */
const LARGE_SIDE = 520;
const SMALL_SIDE = 220;
/** Typing a number gives one preview. */
const DELAY_MS = 350;
/** By then most changes are the last one, and their sheets can be drawn in what is left of the delay. */
const HEAD_START_MS = 250;
/** Sharp where a page is shown smaller than it is drawn, too. */
const PIXEL_RATIO = 2;

interface PrintPreviewProps {
  choice: PrintChoice;
  /** The choice has a page to print. */
  valid: boolean;
}

const sleep = (ms: number) => new Promise(resolve => setTimeout(resolve, ms));

/** The first faces, as they come out of the printer. */
export function PrintPreview({ choice, valid }: PrintPreviewProps) {
  const app = useAppWindow();
  const box = useRef<HTMLElement>(null);
  const count = useId();
  const texts = useSlice(textsOver);
  const [state, setState] = useState({ busy: true, total: 0, error: '' });
  const twoSided = !!choice.imposition && isTwoSided(choice.imposition);
  // The resolution changes nothing here.
  const key = valid && JSON.stringify({ ...choice, dpi: 0 });

  const show = useEffectEvent(async (signal: AbortSignal) => {
    const isFirst = !box.current?.hasChildNodes();
    if (!isFirst) await sleep(DELAY_MS - HEAD_START_MS);
    signal.throwIfAborted();
    const delay = isFirst ? undefined : sleep(HEAD_START_MS);
    const { bytes, faces } = await printBytes(app, choice, { first: PREVIEW_SHEETS, signal });
    const side = faces > 2 ? SMALL_SIDE : LARGE_SIDE;
    const drawn = await drawFaces(bytes, { side, pixelRatio: Math.max(PIXEL_RATIO, devicePixelRatio), signal });
    await delay;
    const canvases = drawn.map(({ canvas, width, height }, index) => {
      canvas.role = 'img';
      canvas.title = twoSided ? t('Face {n}', { n: index + 1 }) : t('Feuille {n}', { n: index + 1 });
      Object.assign(canvas.dataset, { width, height });
      return canvas;
    });
    if (signal.aborted || !box.current) return canvases.forEach(releaseCanvas);
    const before = [...box.current.querySelectorAll('canvas')];
    box.current.replaceChildren(...canvases);
    fitSheets(box.current);
    before.forEach(releaseCanvas);
    setState({ busy: false, total: faces, error: '' });
  });

  useEffect(() => {
    if (!key) return;
    const superseded = new AbortController();
    setState(({ total }) => ({ busy: true, total, error: '' }));
    show(superseded.signal).catch(error => {
      if (!superseded.signal.aborted) setState({ busy: false, total: 0, error: describeLoadError(error) });
    });
    return () => superseded.abort();
  }, [key]);

  useEffect(keepReady, []);

  useEffect(() => {
    const element = box.current as HTMLElement;
    const sizes = new ResizeObserver(() => fitSheets(element));
    sizes.observe(element);
    return () => sizes.disconnect();
  }, []);

  return (
    <aside className="print-preview" aria-label={t('Aperçu')}>
      <Heading icon="eye">{t('Aperçu')}</Heading>
      {/* Where it scrolls, the Tab key stops there. */}
      <section ref={box} className="print-faces" aria-labelledby={count} aria-busy={valid && state.busy} />
      <p id={count} className="hint" role="status" aria-busy={valid && state.busy}>
        {valid ? hint(state, twoSided) : t('Aucune page à imprimer.')}
      </p>
      {texts.length > 0 && (
        <p className="trouble" role="status">
          {aboutTextsOver(texts)}
        </p>
      )}
    </aside>
  );
}

function hint({ busy, total, error }: { busy: boolean; total: number; error: string }, twoSided: boolean) {
  if (error) return t('Aperçu impossible : {error}', { error });
  if (busy) return t('Préparation de l’aperçu…');
  if (twoSided) {
    const x = total > PREVIEW_SHEETS ? t(' ({PREVIEW_SHEETS} premières faces montrées)', { PREVIEW_SHEETS }) : '';
    return t('{total} faces : {ceil} feuille(s) recto verso{x}.', { total, ceil: Math.ceil(total / 2), x });
  }
  return total > PREVIEW_SHEETS
    ? t('{PREVIEW_SHEETS} premières feuilles sur {total}.', { PREVIEW_SHEETS, total })
    : t('{total} feuille(s).', { total });
}
