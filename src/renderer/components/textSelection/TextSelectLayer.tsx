/*
 * Lays the selectable text of a page over its picture and turns what is selected, clicked or typed
 * there into comments, menu entries or a text edit. Proposals from keys, clicks and the menu all
 * go through `propose`, which adds a deletion at once and opens an entry for the other kinds. That
 * entry shows only while the shared typing state holds the same editor. The window listeners are
 * set up once and reach the current props through effect events.
 */
import './TextSelectLayer.css';
import { type CSSProperties, type MouseEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { proposalComment, type TextProposal } from '../../../core/comments/textMarks';
import { IDENTITY, invertMatrix } from '../../../core/geometry/geometry';
import { displayTransform } from '../../../core/geometry/pageSize';
import { adoptForeignRedactions, withContentZones } from '../../../core/redaction/zones';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { sizeIn } from '../../pdf/opening/source';
import type { TextEditor } from '../../state/comments/comments';
import { typing } from '../../state/typing/commentTyping';
import type { TextEditUi } from '../../state/typing/textEditing';
import { finishTyping } from '../../state/typing/typing';
import { useAppWindow, useSlice } from '../../window/hooks';
import { consume, takesKeys, topOverlay } from '../kit/keys/focus';
import { ContextMenu, PlacedMenu } from '../kit/menus/Menu';
import { tellMarked } from '../kit/pageText/copiedText';
import { withWholeText } from '../kit/pageText/missingText';
import {
  caretAt,
  clearSelection,
  isOnText,
  rangeOn,
  type SelectedText,
  selectedText,
  shortText,
} from '../kit/pageText/selectedText';
import { isOnScreen } from '../kit/placed/inSight';
import { dragText } from './dragText';
import { ProposalEntry } from './ProposalEntry';
import { tellSelected } from './selectedPages';
import { type TextOffers, textMenu } from './textMenu';
import { useTextLayer } from './useTextLayer';

export interface TextSelectProps extends LayerProps, TextOffers {
  textEdit: Pick<TextEditUi, 'openAt'>;
  /** Typing over the text proposes corrections. */
  annotate?: boolean;
}

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** A correction that is being typed: in the place of the menu, or else floating under its text. */
interface Entry {
  kind: TextProposal['kind'];
  selected: SelectedText;
  editor: TextEditor;
  menu?: Place;
}

/** The text of a page, invisible over its picture: it is selected, copied and commented on here. */
export function TextSelectLayer({ comments, edit, textEdit: { openAt }, annotate, ...shown }: TextSelectProps) {
  const { page, source, scale } = shown;
  const app = useAppWindow();
  const ref = useRef<HTMLDivElement>(null);
  const [menu, setMenu] = useState<(Place & { selected?: SelectedText }) | null>(null);
  const [opened, setOpened] = useState<Entry | null>(null);
  // `opened` is not reset when typing ends. Comparing editors hides the entry as soon as the
  // typing is finished, given up or replaced by another, wherever that happens.
  const entry = useSlice(typing, ({ typed }) => (opened && opened.editor === typed?.editor ? opened : null));
  useTextLayer(ref, shown);

  const size = sizeIn(source, page);
  // Leads from the pixels of the layer back to page space, undoing scale and rotation. As long as
  // the size of the page is unknown, places are left as they are.
  const toPage = size ? invertMatrix(displayTransform(size, page.rotation, scale)) : IDENTITY;
  const layer = () => ref.current as HTMLElement;

  // `typed` is the text the correction starts with: the pressed key when one types over a
  // selection, otherwise nothing. Without an editor from `comments.type` no entry opens. The
  // selection is cleared in every case, as the comment has its own data by then.
  function propose(kind: TextProposal['kind'], selected: SelectedText, typed = '', menu?: Place) {
    const comment = proposalComment(comments.author, { ...selected, kind, selected: selected.text, text: typed });
    if (kind === 'delete') comments.add(page, comment);
    else {
      const editor = comments.type(page, comment);
      setOpened(editor && { kind, selected, editor, ...(menu && { menu }) });
    }
    clearSelection();
  }

  function editText({ clientX, clientY }: Place) {
    // The place is handed over relative to the layer, together with the layer's width: a click at
    // 250 on a layer that starts at 200 is passed on as 50.
    const { left, top, width } = layer().getBoundingClientRect();
    clearSelection();
    openAt?.(page.id, clientX - left, clientY - top, width);
  }

  const takeKey = useEffectEvent((press: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, altKey, target } = press;
    // `Array.from` counts code points, so a letter or a simple emoji has length 1 and replaces,
    // while names such as "Enter" or "F5" are longer and give false.
    const kind = key === 'Delete' || key === 'Backspace' ? 'delete' : Array.from(key).length === 1 && 'replace';
    if (!annotate || !kind || entry || ctrlKey || metaKey || altKey || takesKeys(target) || topOverlay()) return;
    const range = rangeOn(layer());
    // A selection that has been scrolled out of sight is left alone, so that nobody changes text
    // he doesn't see.
    const selected = range && isOnScreen(range) && selectedText(layer(), toPage);
    if (!selected) return;
    // Only now is it certain that the key is used here. Consumed any earlier, it would be lost to
    // the rest of the window.
    consume(press);
    propose(kind, selected, kind === 'replace' ? key : '');
  });
  // This layer's answer to `selectedOnPages`: undefined when nothing is selected on its page, so
  // that the page is left out of the list.
  const onThisPage = useEffectEvent(() => {
    const selected = selectedText(layer(), toPage);
    return selected && { page, rects: selected.lines, rotation: selected.rotation };
  });
  useEffect(() => tellSelected(() => onThisPage()), []);
  const markedHere = useEffectEvent(() => {
    const zones = adoptForeignRedactions([page]).flatMap(page => withContentZones(page).record.redactions);
    return { layer: layer(), toPage, zones };
  });
  useEffect(() => tellMarked(() => markedHere()), []);
  const toolInHand = useEffectEvent(() => edit.tool);
  // The tool is asked for at each press, so a change of tool needs no new listeners.
  useEffect(() => (ref.current ? dragText(ref.current, () => toolInHand()) : undefined), []);
  useEffect(() => {
    const listening = new AbortController();
    // Listens in the capture phase, before the key gets to handlers further down the page.
    addEventListener('keydown', press => takeKey(press), { capture: true, signal: listening.signal });
    return () => listening.abort();
  }, []);

  function click(event: MouseEvent) {
    // A plain click on the text marks the place of an insertion. One that leaves a range selected,
    // as after a drag or a double click, must not, nor one made while an entry is open.
    const caret =
      annotate && !entry && isOnText(event.target) && !rangeOn(layer()) && caretAt(layer(), toPage, event.nativeEvent);
    if (!caret) return;
    event.stopPropagation();
    propose('insert', caret);
  }

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: its keys come from the window */}
      <div
        ref={ref}
        className="text-select"
        style={{ '--total-scale-factor': scale } as CSSProperties}
        onClick={click}
        onDoubleClick={event => openAt && !annotate && isOnText(event.target) && editText(event)}
        // A selection that is dragged away would be a copy.
        onDragStart={event => event.preventDefault()}
        onContextMenu={event => {
          event.preventDefault();
          // The selection is read as the menu opens, and its entries work with this copy rather
          // than with what is selected later.
          setMenu({ clientX: event.clientX, clientY: event.clientY, selected: selectedText(layer(), toPage) });
        }}
      />
      {menu && (
        <ContextMenu
          x={menu.clientX}
          y={menu.clientY}
          onClose={() => setMenu(null)}
          items={textMenu({
            page,
            comments,
            edit,
            selected: menu.selected,
            mayCopy: source.rights?.copying !== false,
            takeWhole: (label, take) => void withWholeText(app, label, take),
            propose: (kind, selected) => propose(kind, selected, '', menu),
            editText: openAt && (() => editText(menu)),
            selectAll: () => getSelection()?.selectAllChildren(layer().firstElementChild ?? layer()),
          })}
        />
      )}
      {entry && <PlacedEntry {...entry} />}
    </>
  );
}

/**
 * With `menu`, the entry stands where the context menu was; without it, it floats at the end of
 * the selected text. The label then quotes that text, except for an insertion.
 */
function PlacedEntry({ kind, selected, editor, menu }: Entry) {
  const app = useAppWindow();
  // When its page leaves the view.
  useEffect(
    () => () => {
      // The typing is finished, not given up, so the text is kept. The comparison keeps a late
      // cleanup from ending the typing of another entry.
      if (app.get(typing).typed?.editor === editor) finishTyping(app);
    },
    [app, editor],
  );
  const replacing = menu
    ? t('Remplacer par')
    : t('Remplacer « {selected} » par', { selected: shortText(selected.text) });
  const label = kind === 'insert' ? t('Texte à insérer') : replacing;
  if (!menu) {
    // The entry stands 2 pixels below the end of the text: an end at [100, 40] gives left 100 and
    // top 42.
    const [left, top] = selected.end;
    return <ProposalEntry label={label} className={`proposal floating ${kind}`} style={{ left, top: top + 2 }} />;
  }
  return (
    <PlacedMenu x={menu.clientX} y={menu.clientY} role="dialog" aria-label={label}>
      <ProposalEntry label={label} className="proposal" />
    </PlacedMenu>
  );
}
