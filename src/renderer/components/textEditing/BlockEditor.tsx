import './textEditing.css';
import { use, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { SpelledWord } from '../../../bridge/spelling';
import type { Point } from '../../../core/geometry/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import { compact } from '../../../shared/compact';
import { editOf, makeEdit } from '../../pdf/editing/pageEditing';
import { useViewAhead } from '../../pdf/editing/viewAhead';
import { documentState } from '../../state/document/document';
import { spelledAt } from '../../state/spelling/spellMenu';
import { type TypedParagraph, withEdit } from '../../state/typing/textEditing';
import { useAppWindow, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { PictureHolder } from '../kit/pages/PageCanvas';
import { positionAt, showSelection } from '../kit/typedBox/boxPlaces';
import { ON_ITS_OWN } from '../kit/typedBox/onItsOwn';
import { TypedField } from '../kit/typedBox/TypedField';
import { useTypedBox } from '../kit/typedBox/useTypedBox';
import { EditorMenu } from './EditorMenu';
import { FlawWords, useEditFlaws } from './FlawNotes';
import { fillParagraph } from './fillParagraph';
import { CORRECTING, paragraphBox, type TypingHabits } from './paragraphBox';
import { isWordAt, selectLine, wordAt } from './selectToReplace';
import { selectTyped } from './typeParagraph';
import { type TextProps, useParagraphLook } from './useParagraphLook';
import { useWrittenLines } from './useWrittenLines';

/** What lies above may push the paragraph down on its page, of which its own edit doesn't know. */
const withPush = (edit: TextEdit, pushed: number | undefined): TextEdit =>
  pushed === edit.style?.pushed ? edit : { ...edit, style: compact({ ...edit.style, pushed }) };

export interface EditorProps extends Omit<TextProps, 'block' | 'edit'> {
  typed: TypedParagraph;
  habits?: TypingHabits;
  /** The ends of the paragraph and of its columns are seen. */
  hasMarks?: boolean;
}

/** A paragraph typed where it stands on the page, with its letters where they are printed. */
export function BlockEditor({ typed, habits = CORRECTING, hasMarks, ...place }: EditorProps) {
  const app = useAppWindow();
  const [menu, setMenu] = useState<{ x: number; y: number; spelled: SpelledWord | null } | null>(null);
  const lastAsked = useRef<Promise<SpelledWord | null>>(undefined);
  const language = useSlice(documentState, ({ extras }) => extras.info.language);
  const { page, source } = place.frame;
  const { block } = typed;
  const { edit: present, selected } = typed.history.present;
  const pushed = editOf(page, block)?.style?.pushed;
  const edit = useMemo(() => withPush(present, pushed), [present, pushed]);
  const before = useSlice(documentState, ({ pages }) => {
    const own = pages.find(({ id }) => id === page.id);
    return own && editOf(own, block);
  });
  const lines = useWrittenLines(place.frame, present, before);
  const { outer, inner, border, shown } = useParagraphLook({ ...place, block, edit, written: lines });
  const written = useMemo(() => withEdit([page], page.id, edit, block)[0] ?? page, [page, edit, block]);
  useViewAhead(written, source);
  const flaws = useEditFlaws(written, source).find(({ id }) => id === block.key);

  const fill = useCallback((box: HTMLElement) => fillParagraph(box, edit, shown, lines), [edit, shown, lines]);
  const box = useTypedBox({ text: () => paragraphBox(app, habits), fill, selected, state: edit });

  const holder = use(PictureHolder);
  const { pressed, history } = typed;
  const isLaidOut = !!lines || !!present.scan || present.text === block.flowText;
  /** A caret that was set in an edited text before its lines were known. A second press may have taken the word there. */
  const early = useRef<{ pressed: Point; caret: number }>(undefined);
  useLayoutEffect(() => {
    const sheet = holder.current?.getBoundingClientRect();
    const { caret: earlyCaret, pressed: earlyPress } = early.current ?? {};
    const { text } = history.present.edit;
    const isWord = earlyCaret !== undefined && isWordAt(text, earlyCaret, selected);
    const isUntouched = !history.past.length && (isWord || selected.every(end => end === earlyCaret));
    const place = pressed ?? (isLaidOut && isUntouched ? earlyPress : undefined);
    if (!place || !sheet || !box.current) return;
    const caret = positionAt(box.current, sheet.left + place[0], sheet.top + place[1]);
    early.current = isLaidOut || caret === undefined ? undefined : { pressed: place, caret };
    selectTyped(app, caret === undefined ? selected : !pressed && isWord ? wordAt(text, caret) : [caret, caret]);
  }, [app, pressed, history, selected, isLaidOut, holder, box]);

  return (
    <>
      <div className={classes('paragraph-editor', hasMarks && 'with-marks')} style={outer} {...ON_ITS_OWN}>
        {border && <div className="paragraph-border" style={border} />}
        <TypedField
          ref={box}
          className="typed-paragraph"
          data-block={block.key}
          spellCheck
          lang={language}
          style={inner}
          onFocus={event => showSelection(event.currentTarget, selected)}
          onMouseDown={event => {
            if (event.detail !== 3 || event.button) return;
            event.preventDefault();
            selectLine(event.currentTarget);
          }}
          onContextMenu={event => {
            event.preventDefault();
            const { clientX: x, clientY: y } = event;
            const asking = spelledAt(app, x, y);
            lastAsked.current = asking;
            // The words for an earlier one may come later.
            void asking.then(spelled => lastAsked.current === asking && setMenu({ x, y, spelled }));
          }}
        />
        <div className="paragraph-notices">
          {typed.notice && (
            <p className="paragraph-notice" role="note">
              {typed.notice}
            </p>
          )}
          <div role="status">{flaws && <FlawWords flaws={flaws} pageId={page.id} />}</div>
        </div>
      </div>
      {menu && <EditorMenu {...menu} typed={typed} habits={habits} onClose={() => setMenu(null)} />}
    </>
  );
}

/** A paragraph as it has been changed, until the page's picture shows it. */
export function SettlingText({ before, edit: applied, ...place }: TextProps & { before: TextEdit | undefined }) {
  const box = useRef<HTMLDivElement>(null);
  // Nothing pushes a paragraph that is empty now: it is covered where it stood.
  const pushed = (applied.text ? editOf(place.frame.page, place.block) : applied)?.style?.pushed;
  const text = { ...place, edit: useMemo(() => withPush(applied, pushed), [applied, pushed]) };
  const written = useWrittenLines(place.frame, applied);
  const { outer, inner, border, shown } = useParagraphLook({ ...text, written });
  useLayoutEffect(() => {
    if (box.current) fillParagraph(box.current, text.edit, shown, written);
  }, [text.edit, shown, written]);
  const { offset, width } = before ?? makeEdit(text.block, undefined, {});
  const isMoved = String(offset) !== String(text.edit.offset);
  const old = useParagraphLook({
    ...text,
    written: undefined,
    edit: { ...text.edit, offset, ...(width !== undefined && { width }) },
  });
  return (
    <div aria-hidden="true">
      {isMoved && (
        <div className="paragraph-editor still" style={old.outer}>
          <div style={old.inner} />
        </div>
      )}
      <div className="paragraph-editor still" style={outer}>
        {border && <div className="paragraph-border" style={border} />}
        <div ref={box} className="typed-paragraph" data-block={text.block.key} style={inner} />
      </div>
    </div>
  );
}
