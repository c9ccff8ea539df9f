import './underline.css';
import type { SpelledWord, SpellMenu } from '../../../../bridge/spelling';
import { type WordSpan, wordsOf } from '../../../../core/spelling/words';
import { lang } from '../../../i18n';
import { loadSpellSettings } from '../../../state/spelling/settings';
import { loadSpeller, loadSpellerFor } from '../../../state/spelling/speller';
import { spellMenu } from '../../../state/spelling/spellMenu';
import type { AskedSpeller } from '../../../text/spelling/askedSpeller';
import type { AppWindow } from '../../../window/appWindow';
import { createFieldMarks, type TextField } from './fieldMarks';
import { followedField, followedRoot } from './followed';
import { typeInstead } from './typeInstead';
import { wordRanges } from './wordRanges';

/** Names the waves, which the style sheet draws. */
const HIGHLIGHT = 'ostrel-orthographe';
const PAUSE_MS = 120;
/** Words are looked for where the pointer stays for as long. */
const REST_MS = 40;
/** A click that misses a word by so much still means it. */
const NEAR_PX = 1;

interface Shown {
  span: WordSpan;
  boxes(): Iterable<DOMRect>;
}

/**
 * Underlines the unknown words of the text in which the user types, and offers others for them. Words that are known to
 * be wrong are drawn with each letter, new ones after a pause.
 */
export function startUnderline(app: AppWindow) {
  let field: TextField | null = null;
  let marks: ReturnType<typeof createFieldMarks> | undefined;
  let root: HTMLElement | null = null;
  let shown: readonly Shown[] = [];
  let target: { element: HTMLElement; span: WordSpan; suggestions?: readonly string[] } | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let rest: ReturnType<typeof setTimeout> | undefined;
  /** The last verdict of the speller. */
  let wrong: ReadonlySet<string> = new Set();
  let judging: Promise<AskedSpeller> | undefined;
  let judgesDocument = false;
  const offered = new Map<string, Promise<readonly string[]>>();
  // A paragraph gets new nodes with each letter that is typed in it.
  const changes = new MutationObserver(drawAndJudge);
  // Zooming, or a panel beside the page, changes a field or what it stands in.
  const sizes = new ResizeObserver(() => marks && draw());

  const followed = () => field ?? root;
  const textOf = (element: HTMLElement) => (element === field ? field.value : element.textContent);

  function follow() {
    const focused = document.activeElement;
    const nextField = followedField(focused);
    const nextRoot = nextField ? null : (followedRoot(focused) ?? root);
    if (nextField !== field) {
      marks?.remove();
      marks = undefined;
      sizes.disconnect();
      for (let part: HTMLElement | null = nextField; part; part = part.parentElement) sizes.observe(part);
    }
    if (nextRoot !== root) {
      changes.disconnect();
      if (nextRoot) changes.observe(nextRoot, { childList: true, characterData: true, subtree: true });
    }
    [field, root] = [nextField, nextRoot];
    drawAndJudge();
  }

  function drawAndJudge() {
    draw();
    judgeSoon();
  }

  function judgeSoon() {
    clearTimeout(timer);
    if (followed()) timer = setTimeout(() => void judge().catch(() => {}), PAUSE_MS);
  }

  /** Who writes in the text of a document writes in its language. */
  function spellerFor(element: HTMLElement) {
    const isOfDocument = element.matches('.typed-paragraph, .typed-text');
    const speller = isOfDocument
      ? import('../check/documentLanguage').then(async ({ documentLanguage }) =>
          loadSpellerFor((await documentLanguage(app)) ?? lang),
        )
      : loadSpeller();
    if (isOfDocument !== judgesDocument) offered.clear();
    [judging, judgesDocument] = [speller, isOfDocument];
    return speller;
  }

  async function judge() {
    const element = followed();
    if (!element?.isConnected || !loadSpellSettings().asYouType) wrong = new Set();
    else {
      const speller = await spellerFor(element);
      wrong = await speller.misspelled([...new Set(wordsOf(textOf(element)).map(({ word }) => word))]);
    }
    draw();
    offerAtCaret();
  }

  function draw() {
    const element = followed();
    const spans = element?.isConnected && wrong.size ? wordsOf(textOf(element)).filter(isWrong) : [];
    if (field && spans.length) {
      marks ??= createFieldMarks(field);
      marks.copy();
    } else {
      marks?.remove();
      marks = undefined;
    }
    const text = marks?.line ?? root;
    const ranges = text && spans.length ? wordRanges(text, spans) : [];
    if (ranges.length) CSS.highlights.set(HIGHLIGHT, new Highlight(...ranges));
    else CSS.highlights.delete(HIGHLIGHT);
    shown = ranges.map((range, at) => ({ span: spans[at] as WordSpan, boxes: () => range.getClientRects() }));
  }
  const isWrong = ({ word }: WordSpan) => wrong.has(word);

  const shownAt = (x: number, y: number) =>
    shown.find(({ boxes }) =>
      [...boxes()].some(
        ({ left, top, right, bottom }) =>
          x >= left - NEAR_PX && x <= right + NEAR_PX && y >= top - NEAR_PX && y <= bottom + NEAR_PX,
      ),
    )?.span;

  /** Looked up ahead, since the menu doesn't wait for as long as a hard word takes. */
  function suggestionsFor(word: string) {
    const known = offered.get(word) ?? (judging ?? loadSpeller()).then(speller => speller.suggestions(word));
    offered.set(word, known);
    known.catch(() => offered.delete(word));
    return known;
  }
  function offer(span: WordSpan | undefined) {
    if (span) suggestionsFor(span.word).catch(() => {});
  }
  function offerAtCaret() {
    const caret = field?.selectionStart ?? undefined;
    const before = caret === undefined ? shown : shown.filter(({ span }) => span.start <= caret);
    offer(before.at(-1)?.span);
  }

  addEventListener('focusin', follow);
  // By then the focus is where it goes.
  addEventListener('focusout', () => setTimeout(follow));
  // By then the field has got the size of letters that its new text needs.
  addEventListener('input', () => field && requestAnimationFrame(drawAndJudge), true);
  addEventListener('scroll', () => marks?.place(), true);
  addEventListener(
    'pointermove',
    ({ clientX, clientY }) => {
      clearTimeout(rest);
      if (shown.length) rest = setTimeout(() => offer(shownAt(clientX, clientY)), REST_MS);
    },
    { passive: true },
  );
  addEventListener('ostrel-spell-settings', () => {
    offered.clear();
    judging = undefined;
    applyColor();
    judgeSoon();
  });
  applyColor();
  follow();

  const menu: SpellMenu = {
    async at(x, y): Promise<SpelledWord | null> {
      const element = followed();
      const span = shownAt(x, y);
      const pressed: typeof target = element && span ? { element, span } : undefined;
      target = pressed;
      if (!pressed) return null;
      pressed.suggestions = await suggestionsFor(pressed.span.word);
      return { word: pressed.span.word, suggestions: [...pressed.suggestions] };
    },
    replace(text) {
      const { element, span, suggestions } = target ?? {};
      target = undefined;
      // The user may have typed since, or a menu may still show what was offered for another word.
      const isThere =
        suggestions?.includes(text) && element?.isConnected && wordsOf(textOf(element)).some(now => isSame(now, span));
      if (element && span && isThere) typeInstead(element, span, text);
      judgeSoon();
    },
    add() {
      const { span } = target ?? {};
      target = undefined;
      if (span) void loadSpeller().then(async speller => speller.addWord(span.word).then(judge), console.error);
    },
  };
  app.set(spellMenu, { menu });
  app.platform.spellMenu(menu);
}

const isSame = (span: WordSpan, other: WordSpan | undefined) =>
  span.start === other?.start && span.end === other.end && span.word === other.word;

function applyColor() {
  const { color } = loadSpellSettings();
  const { style } = document.documentElement;
  if (color) style.setProperty('--spelling', color);
  else style.removeProperty('--spelling');
}
