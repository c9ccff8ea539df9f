import { type KeyboardEvent, useEffect, useRef } from 'react';
import { t } from '../../../i18n';
import { commentsUi } from '../../../state/comments/comments';
import type { CommentSelection } from '../../../state/selection';
import { setTyped, typedTexts } from '../../../state/typing/typedTexts';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { addAnswer } from '../discussComment';

/** The field keeps what was typed until that is sent or given up. */
export function AnswerField({ place, text }: { place: CommentSelection; text: string }) {
  const app = useAppWindow();
  const { annotationId } = place;
  const field = useRef<HTMLTextAreaElement>(null);
  const isAsked = useSlice(commentsUi, ({ replyRequest }) => replyRequest?.annotationId === annotationId);
  const isBlank = !text.trim();

  useEffect(() => {
    if (!isAsked) return;
    field.current?.focus();
    // With its buttons.
    field.current?.parentElement?.scrollIntoView({ block: 'nearest' });
    app.set(commentsUi, { replyRequest: null });
  }, [app, isAsked]);

  function leave() {
    field.current?.closest('article')?.focus();
    setTyped(app, 'answers', annotationId);
  }
  function send() {
    // As it is now: the key may come before the field is drawn again.
    const answer = app.get(typedTexts).answers.get(annotationId)?.trim();
    if (!answer) return;
    leave();
    addAnswer(app, place, answer);
  }
  function takeKey(press: KeyboardEvent) {
    const { key, ctrlKey, nativeEvent } = press;
    const action = key === 'Escape' ? leave : key === 'Enter' && ctrlKey && send;
    if (!action || nativeEvent.isComposing) return;
    press.preventDefault();
    action();
  }

  return (
    <>
      <textarea
        spellCheck
        ref={field}
        dir="auto"
        rows={2}
        aria-label={t('Répondre')}
        placeholder={t('Votre réponse… (Ctrl+Entrée pour envoyer)')}
        value={text}
        onChange={({ target: { value } }) => setTyped(app, 'answers', annotationId, value)}
        onKeyDown={takeKey}
      />
      <span className="spacer" />
      <Button onClick={leave}>{t('Annuler')}</Button>
      <Button kind="primary" disabled={isBlank} onClick={send}>
        {t('Répondre')}
      </Button>
    </>
  );
}
