import type { CommentChange } from '../../../state/comments/comments';
import './CommentPropertiesDialog.css';
import { type ReactNode, useState } from 'react';
import { type Annotation, type CommentFont, isWritten } from '../../../../core/comments/annotation';
import { COMMENT_FONT_LABELS } from '../../../../core/comments/commentFormat';
import { type CommentProperties, changeProperties, propertiesOf } from '../../../../core/comments/commentProperties';
import { describeAnnotation, REVIEW_LABELS } from '../../../../core/comments/labels';
import { compact } from '../../../../shared/compact';
import { t, ts } from '../../../i18n';
import { ColorPicker } from '../../kit/controls/ColorPicker';
import { Checkbox, Field, FieldGroup, Row, Select } from '../../kit/controls/fields';
import { translated } from '../../kit/controls/listOptions';
import { NumberField } from '../../kit/controls/NumberField';
import { Dialog } from '../../kit/dialogs/Dialog';
import { TabList, TabPanels } from '../../kit/dialogs/Tabs';
import { shownDate } from '../../kit/shownDate';
import { KEEPS_LOOK } from '../formatting/keepsLook';

const TABS = [
  ['look', ts('Affichage', 'Affichage (à l’écran)')],
  ['origin', t('Auteur et sujet')],
  ['history', t('Historique')],
] as const;

interface CommentPropertiesDialogProps {
  comment: Annotation;
  /** The comment looks as another program has drawn it. */
  keepsLook: boolean;
  /** The subject of the next comments of its kind; undefined where no tool makes them. */
  usualSubject: string | undefined;
  /** Why nothing can be changed. */
  refusal: string | null;
  /** Without a usual subject, that stays as it is. */
  onApply(change: CommentChange, usualSubject?: string): void;
  onClose(): void;
}

/** The dialog shows the comment as it was when it was opened. */
export default function CommentPropertiesDialog(props: CommentPropertiesDialogProps) {
  const { comment, keepsLook, usualSubject, refusal, onApply, onClose } = props;
  const [tab, setTab] = useState<(typeof TABS)[number][0]>('look');
  const [before] = useState(() => propertiesOf(comment));
  const [values, setValues] = useState(before);
  const wasUsual = !!usualSubject && usualSubject === before.subject;
  const [isUsual, setIsUsual] = useState(wasUsual);
  const change = (changed: Partial<CommentProperties>) => setValues({ ...values, ...changed });

  function apply() {
    const subject = isUsual ? values.subject.trim() : wasUsual ? '' : undefined;
    onApply((present, view) => changeProperties(present, before, values, view), subject);
  }
  const title = t('Propriétés — {describeAnnotation}', { describeAnnotation: describeAnnotation(comment) });
  return (
    <Dialog title={title} size="small" onClose={onClose} answer={{ label: t('OK'), give: apply, never: refusal }}>
      <TabList current={tab} tabs={TABS} onChange={setTab} />
      <fieldset className="comment-properties" disabled={!!refusal}>
        <TabPanels
          current={tab}
          pages={[
            ['look', <Look key="look" keepsLook={keepsLook} values={values} onChange={change} />],
            [
              'origin',
              <Origin key="origin" comment={comment} values={values} onChange={change}>
                {usualSubject !== undefined && (
                  <Checkbox
                    label={t(
                      'Sujet par défaut des prochains commentaires de ce type (retenu avec les réglages de l’outil)',
                    )}
                    checked={isUsual}
                    onChange={setIsUsual}
                  />
                )}
              </Origin>,
            ],
            ['history', <Discussion key="history" comment={comment} />],
          ]}
        />
      </fieldset>
    </Dialog>
  );
}

interface PageProps {
  values: CommentProperties;
  onChange(change: Partial<CommentProperties>): void;
}

const Look = ({ keepsLook, values, onChange }: PageProps & { keepsLook: boolean }) => (
  <>
    {keepsLook ? <p className="hint">{KEEPS_LOOK}</p> : <Drawing values={values} onChange={onChange} />}
    <FieldGroup label={t('Protégé')}>
      <Checkbox
        label={t('Ni déplacé, ni modifié, ni supprimé (verrouillé aussi dans les autres lecteurs)')}
        checked={values.locked}
        onChange={locked => onChange({ locked })}
      />
    </FieldGroup>
  </>
);

function Drawing({ values, onChange }: PageProps) {
  const { color, opacity, width, fontSize, font } = values;
  const setFont = (part: Partial<CommentFont>) =>
    onChange({ font: compact({ family: 'helvetica', ...font, ...part }) });
  return (
    <>
      <FieldGroup label={t('Couleur')}>
        <ColorPicker value={color} onChange={color => onChange({ color })} />
      </FieldGroup>
      <Row>
        <FieldGroup label={t('Opacité')}>
          <input
            type="range"
            aria-label={t('Opacité')}
            min={10}
            max={100}
            step={5}
            value={opacity}
            onChange={({ target }) => onChange({ opacity: target.valueAsNumber })}
          />
          {opacity} %
        </FieldGroup>
        {width !== undefined && (
          <FieldGroup label={t('Épaisseur du trait')}>
            <NumberField
              aria-label={t('Épaisseur du trait')}
              value={width}
              min={0.5}
              max={20}
              step={0.5}
              decimals={1}
              onChange={width => onChange({ width })}
            />
            pt
          </FieldGroup>
        )}
      </Row>
      {font && fontSize !== undefined && (
        <FieldGroup label={t('Police')}>
          <Select
            aria-label={t('Police')}
            value={font.family}
            options={translated(COMMENT_FONT_LABELS)}
            onChange={family => setFont({ family })}
          />
          <NumberField
            aria-label={t('Taille du texte')}
            value={fontSize}
            min={6}
            max={72}
            decimals={1}
            onChange={fontSize => onChange({ fontSize })}
          />
          pt
          <Checkbox label={t('Gras')} checked={!!font.bold} onChange={bold => setFont({ bold: bold || undefined })} />
          <Checkbox
            label={t('Italique')}
            checked={!!font.italic}
            onChange={italic => setFont({ italic: italic || undefined })}
          />
        </FieldGroup>
      )}
    </>
  );
}

interface OriginProps extends PageProps {
  comment: Annotation;
  children: ReactNode;
}

function Origin({ comment, values, onChange, children }: OriginProps) {
  const { author, subject, contents } = values;
  const isShown = isWritten(comment);
  return (
    <>
      <Field label={t('Auteur')}>
        <input type="text" dir="auto" value={author} onChange={({ target }) => onChange({ author: target.value })} />
      </Field>
      <Field label={t('Sujet')}>
        <input
          type="text"
          spellCheck
          dir="auto"
          placeholder={describeAnnotation({ ...comment, subject: undefined })}
          value={subject}
          onChange={({ target }) => onChange({ subject: target.value })}
        />
      </Field>
      {children}
      <Field label={isShown ? t('Texte') : t('Commentaire')}>
        <textarea
          spellCheck
          dir="auto"
          rows={4}
          value={contents}
          onChange={({ target }) => onChange({ contents: target.value })}
        />
      </Field>
      <p className="hint">
        {t('Créé le')} {shownDate(comment.created) ?? '—'} · {t('Modifié le')} {shownDate(comment.modified) ?? '—'}
      </p>
    </>
  );
}

/** What was said and judged. How the comment itself was changed stands in the panel. */
function Discussion({ comment }: { comment: Annotation }) {
  const { created, replies = [], review } = comment;
  const name = (author: string) => author || t('Anonyme');
  const events = replies.map(({ modified, created, author, contents }) => ({
    date: modified || created,
    text: t('{author} a répondu : {contents}', { author: name(author), contents }),
  }));
  if (review) {
    const [author, x] = [name(review.author), t(REVIEW_LABELS[review.state])];
    events.push({ date: review.modified, text: t('{author} a défini l’état : {x}', { author, x }) });
  }
  events.sort((a, b) => (Date.parse(a.date) || 0) - (Date.parse(b.date) || 0));
  return (
    <div className="comment-events copyable">
      <p>{t('Créé le {date} par {author}.', { date: shownDate(created) ?? '—', author: name(comment.author) })}</p>
      {events.map(({ date, text }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the list stays as it is
        <p key={index}>
          {shownDate(date) ?? '—'} — {text}
        </p>
      ))}
      {events.length === 0 && <p className="hint">{t('Aucune réponse ni état de relecture.')}</p>}
    </div>
  );
}
