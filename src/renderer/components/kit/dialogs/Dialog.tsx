import './Dialog.css';
import { type KeyboardEvent, type MouseEvent, type ReactNode, useId, useRef } from 'react';
import { t } from '../../../i18n';
import { withholdFromBrowser } from '../../../shell/browserKeys';
import { classes } from '../classes';
import { Button } from '../controls/Button';
import { OVERLAY, tabStops } from '../keys/focus';
import { useCapsLock } from '../keys/useCapsLock';
import { useDialogFocus } from './useDialogFocus';
import type { DialogWork } from './useDialogWork';

export interface DialogProps {
  title: string;
  children: ReactNode;
  /** The user wants it gone, with Escape or a click beside it. It is the caller who removes it. */
  onClose(): void;
  /** The main button, after « Annuler ». Without one, the dialog has a quiet « Fermer ». */
  answer?: Answer;
  /** The tooltip of « Annuler », where it does more than close. */
  cancelTitle?: string;
  /** On the button that leaves it, such as « Fermer » where it stays after its answer. */
  closeLabel?: string | undefined;
  /** What it does takes long: the dialog stays until it is done, and leaving it ends the work first. */
  work?: DialogWork;
  /** At the left of the buttons: others, or a few words on what will come of it. */
  aside?: ReactNode;
  /** In place of all these, where the question has several answers: `onEnter` gives the one that it proposes. */
  footer?: ReactNode;
  /** Enter, while the box itself has the focus. */
  onEnter?(): void;
  /** A large one is high too, whatever it holds. */
  size?: 'small' | 'medium' | 'wide' | 'large';
  className?: string;
  /** A click beside it does nothing: it holds work that would be lost, or has come while the user did something else. */
  stays?: boolean;
}

export interface Answer {
  /** What it does. */
  label: string;
  /** Called also by Enter, from the box and from its fields. */
  give(): unknown;
  /** Why it can't be given yet, in words that stand beside it. */
  refusal?: string | false | null | undefined;
  /** Why it never can, here: these words and « Fermer » stand in place of the button. */
  never?: string | false | null | undefined;
  /** For a reason that is seen anyway. */
  disabled?: boolean;
  /** By its button alone: it can't be taken back, and Enter may only have ended a field. */
  byButton?: boolean;
  /** The button has the focus at first: a screen reader names what Enter will do. */
  autoFocus?: boolean;
  title?: string;
}

/** The modal frame of every dialog. Of several, the last in the page lies on top and has the keyboard. */
export function Dialog(props: DialogProps) {
  const { title, children, onClose, answer, closeLabel, work, aside, footer, size, className, stays } = props;
  const titleId = useId();
  const isTyped = useRef(false);
  const capsLock = useCapsLock();
  /** Work that is being done is ended first. */
  const leave = () => (work?.running ? work.cancel() : onClose());
  const box = useDialogFocus(leave);
  const veil = useVeilClick(() => stays || isTyped.current || leave());
  const canAnswer = !!answer && !answer.never && !answer.refusal && !answer.disabled && !work?.running;
  const give = () => void answer?.give();
  /** One reads it, and « Fermer » is all that is left to do. */
  const isNotice = (!answer || answer.never) && !closeLabel && !work && !aside && !footer && !stays;
  const onEnter = props.onEnter ?? (isNotice ? leave : undefined);

  function takeKey(press: KeyboardEvent) {
    press.stopPropagation();
    if (press.defaultPrevented || press.nativeEvent.isComposing) return;
    withholdFromBrowser(press.nativeEvent);
    const { key, target, repeat } = press;
    const inBox = target === box.current;
    // On a colour, Enter opens its chooser.
    const inField = target instanceof HTMLInputElement && target.type !== 'color';
    // A key that is still held must not answer the next question too.
    const answers = key === 'Escape' || (key === 'Enter' && (inBox || inField || target instanceof HTMLButtonElement));
    if (answers && repeat) return press.preventDefault();

    const entered = canAnswer && !answer.byButton && (inBox || inField) ? give : inBox && onEnter;
    const action = key === 'Escape' ? leave : key === 'Enter' && entered;
    if (!action) return;
    press.preventDefault();
    action();
  }

  /** Catches Tab where it leaves the box, and sends it to the other end. */
  const goRoundTo = (end: 0 | -1) => ({
    tabIndex: 0,
    onFocus: () => box.current && (tabStops(box.current).at(end) ?? box.current).focus(),
  });

  return (
    <div className="dialog-veil" {...veil}>
      <span {...goRoundTo(-1)} />
      <div
        {...OVERLAY}
        ref={box}
        className={classes('dialog', size && `dialog-${size}`, className)}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        onKeyDown={takeKey}
        {...capsLock.watch}
        onInput={() => {
          isTyped.current = true;
        }}
      >
        <h2 id={titleId}>{title}</h2>
        <div className="dialog-body">{children}</div>
        <div className="dialog-footer">
          {footer ?? <Buttons {...props} capsLock={capsLock.isOn} leave={leave} give={canAnswer ? give : undefined} />}
        </div>
      </div>
      <span {...goRoundTo(0)} />
    </div>
  );
}

interface ButtonsProps extends Pick<DialogProps, 'answer' | 'cancelTitle' | 'closeLabel' | 'work' | 'aside'> {
  capsLock: boolean;
  leave(): void;
  /** Undefined while the answer can't be given. */
  give: (() => void) | undefined;
}

function Buttons({ answer, cancelTitle, closeLabel, work, aside, capsLock, leave, give }: ButtonsProps) {
  const refusalId = useId();
  const isOffered = !!answer && !answer.never;
  const refusal = answer?.never || answer?.refusal;
  const leaving = closeLabel ?? (isOffered ? t('Annuler') : t('Fermer'));
  return (
    <>
      <div className="dialog-aside">
        {aside}
        {capsLock && (
          <p className="trouble" role="status">
            {t('La touche Verr. Maj est activée.')}
          </p>
        )}
        {work?.line}
        {refusal && !work?.running && (
          <p id={refusalId} className="hint" role="status">
            {refusal}
          </p>
        )}
      </div>
      <Button title={cancelTitle} onClick={leave}>
        {work?.running ? t('Annuler') : leaving}
      </Button>
      {isOffered && (
        <Button
          kind="primary"
          title={answer.title}
          autoFocus={answer.autoFocus}
          disabled={!give}
          aria-describedby={refusal ? refusalId : undefined}
          onClick={give}
        >
          {answer.label}
        </Button>
      )}
    </>
  );
}

/**
 * A click that begins and ends on the veil. The browser also reports one there when a text is selected by dragging out
 * of the box, or into it; and the second half of the double click that opened the dialog lands there.
 */
function useVeilClick(onClick: () => void) {
  const onVeil = useRef(false);
  const isOnVeil = (event: MouseEvent) => event.target === event.currentTarget;
  return {
    onMouseDown(press: MouseEvent) {
      onVeil.current = isOnVeil(press) && press.detail <= 1;
      // The focus stays in the box.
      if (isOnVeil(press)) press.preventDefault();
    },
    onMouseUp(release: MouseEvent) {
      onVeil.current &&= isOnVeil(release);
    },
    onClick(click: MouseEvent) {
      if (onVeil.current && isOnVeil(click)) onClick();
    },
  };
}
