import './TargetFields.css';
import type { ReactNode } from 'react';
import type { TargetDraft } from '../../../../core/links/linkDraft';
import { t } from '../../../i18n';
import { ButtonActionFields } from '../../actions/ButtonActionFields';
import { RadioGroup, Select, Trouble } from '../../kit/controls/fields';
import type { LinkableAttachment, LinkFiles } from '../linkFiles';
import { FileDetails, FilePath } from './FileFields';
import { NameField } from './NameField';
import { COMMAND_OPTIONS } from './ThenStepsEditor';
import { useAnswer } from './useAnswer';

type Kind = TargetDraft['kind'];

interface Line {
  beside?: ReactNode;
  /** Beside all lines, while it is chosen. */
  details?: ReactNode;
}

interface TargetFieldsProps {
  draft: TargetDraft;
  onChange(change: Partial<TargetDraft>): void;
  /** Of the whole choice. */
  label: string;
  /** Of each kind, in the order of their lines. */
  labels: Readonly<Record<Kind, string>>;
  /** What belongs to the choice of a page. */
  page: Line;
  /** More of what belongs to the choice of a file. */
  fileDetails?: ReactNode;
  /** Why the chosen target will not do. */
  trouble: string | undefined;
  /** The dialog opens on the address, where there is one. */
  takesFocus?: boolean;
  files: LinkFiles;
}

/** Where a link or a bookmark leads: each kind has its line. */
export function TargetFields(props: TargetFieldsProps) {
  const { draft, onChange, label, labels, page, fileDetails, trouble, takesFocus = false, files } = props;
  const { kind, attachment, attachmentId, dest } = draft;
  const attachments = useAnswer(files.attachments);
  const fieldNames = useAnswer(files.fieldNames) ?? [];
  const isChosen = ({ name, id }: LinkableAttachment) => name === attachment && (!attachmentId || id === attachmentId);
  const chosenFile = attachment ? (attachments?.find(isChosen)?.label ?? attachment) : (attachments?.[0]?.label ?? '');
  function aimAt(label: string): Partial<TargetDraft> {
    const file = attachments?.find(file => file.label === label);
    return { attachment: file?.name ?? label, attachmentId: file?.id ?? '' };
  }

  const lines: Record<Kind, Line | false> = {
    page,
    url: {
      beside: (
        <input
          aria-label={labels.url}
          placeholder={t('https://… ou contact@…')}
          size={34}
          // biome-ignore lint/a11y/noAutofocus: the dialog opens on what the link has
          autoFocus={takesFocus && kind === 'url'}
          value={draft.url}
          onChange={event => onChange({ url: event.target.value })}
        />
      ),
    },
    file: {
      beside: <FilePath {...{ draft, onChange, files }} />,
      details: (
        <>
          <FileDetails {...{ draft, onChange, files }} />
          {fileDetails}
        </>
      ),
    },
    attachment: (!!attachments?.length || kind === 'attachment') && {
      beside: (
        <NameField
          label={t('Pièce jointe')}
          value={chosenFile}
          names={attachments?.map(({ label }) => label) ?? [chosenFile]}
          onChange={label => onChange(aimAt(label))}
        />
      ),
    },
    command: {
      beside: (
        <Select
          aria-label={t('Commande')}
          value={draft.command}
          options={COMMAND_OPTIONS}
          onChange={command => onChange({ command })}
        />
      ),
    },
    dest: (files.destinations.length > 0 || kind === 'dest') && {
      beside: (
        <NameField
          label={t('Destination nommée')}
          value={dest}
          names={files.destinations}
          onChange={dest => onChange({ dest })}
        />
      ),
    },
    form: {
      details: (
        <ButtonActionFields action={draft.action} onAction={action => onChange({ action })} fieldNames={fieldNames} />
      ),
    },
  };

  const { details } = lines[kind] || {};
  const choose = (kind: Kind) => onChange(kind === 'attachment' ? { kind, ...aimAt(chosenFile) } : { kind });
  /** Whoever uses a field has chosen its line. */
  const choosing = (value: Kind, fields: ReactNode) =>
    fields && (
      // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it holds the controls
      <span className="target-fields" onClick={() => choose(value)} onInput={() => choose(value)}>
        {fields}
      </span>
    );
  return (
    <div className="target-choice">
      <RadioGroup
        label={label}
        value={kind}
        onChange={choose}
        options={(Object.keys(labels) as Kind[]).flatMap(value => {
          const line = lines[value];
          return line ? { value, label: labels[value], beside: choosing(value, line.beside) } : [];
        })}
      />
      <div className="choices">
        {details}
        <Trouble>{trouble}</Trouble>
      </div>
    </div>
  );
}
