// The text that is copied from pages, without what is marked for redaction there.
import { intersect, type Matrix, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { BAR } from '../../../../core/redaction/coverStyle';
import { isFromRight, withWholeNumbers } from '../../../../core/text/lines/fromRight';
import type { Off } from '../../../../shared/signal';
import { t } from '../../../i18n';
import { rangeOn, rectsIn, runsOn, selectionText } from './selectedText';

/** What the user is told then. */
export const withoutMarked = t('Texte copié, sans ce qui est sous des zones à caviarder.');

const ASKED = 'ostrel:texte-a-caviarder';
/** Stands for a marked letter while the browser puts the text together. No text has it. */
const HIDDEN = '\u{f8ff}';
/** As a part of its width or height: so much of a letter lies under a zone that goes with it. */
const LEAST = 0.2;

interface MarkedRun {
  run: Text;
  /** With signs in place of its marked letters. */
  text: string;
}

/** A layer tells which of its selected letters are marked: `zones` are in page space, where `toPage` leads. */
export function tellMarked(find: () => { layer: Element; toPage: Matrix; zones: readonly Rect[] }): Off {
  const listening = new AbortController();
  const tell = (event: Event) => {
    const { layer, toPage, zones } = find();
    if (zones.length && rangeOn(layer))
      (event as CustomEvent<MarkedRun[]>).detail.push(...markedOn(layer, toPage, zones));
  };
  addEventListener(ASKED, tell, { signal: listening.signal });
  return () => listening.abort();
}

function markedOn(layer: Element, toPage: Matrix, zones: readonly Rect[]): MarkedRun[] {
  const isUnder = (run: Text, from: number, to: number, least: number) =>
    rectsIn(layer, run, from, to).some(rect => {
      const [x1, y1, x2, y2] = transformRect(toPage, rect);
      return zones.some(zone => {
        const common = intersect([x1, y1, x2, y2], zone);
        return common && common[2] - common[0] > least * (x2 - x1) && common[3] - common[1] > least * (y2 - y1);
      });
    });
  return runsOn(layer).flatMap(run => {
    if (!isUnder(run, 0, run.length, 0)) return [];
    const letterAt = (_: unknown, at: number) => (isUnder(run, at, at + 1, LEAST) ? HIDDEN : run.data.charAt(at));
    const text = Array.from({ length: run.length }, letterAt).join('');
    return text === run.data ? [] : { run, text };
  });
}

const selectedText = () => selectionText().replace(/.+/g, line => (isFromRight(line) ? withWholeNumbers(line) : line));

/** What is selected on all pages. Answers also whether something marked is missing. */
export function copiedText(): { text: string; lacksMarked: boolean } {
  const marked: MarkedRun[] = [];
  dispatchEvent(new CustomEvent(ASKED, { detail: marked }));
  if (marked.length === 0) return { text: selectedText(), lacksMarked: false };
  // Only the browser knows where lines and words end.
  const selection = getSelection();
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection ?? {};
  const restore = () =>
    anchorNode && focusNode && selection?.setBaseAndExtent(anchorNode, anchorOffset ?? 0, focusNode, focusOffset ?? 0);
  const former = marked.map(({ run }) => run.data);
  for (const { run, text } of marked) run.data = text;
  restore();
  const text = selectedText();
  for (const [at, { run }] of marked.entries()) run.data = former[at] ?? '';
  restore();
  return { text: text.replace(new RegExp(`${HIDDEN}+`, 'g'), BAR), lacksMarked: text.includes(HIDDEN) };
}
