import './ThenStepsEditor.css';
import { LINK_COMMANDS, type LinkTarget } from '../../../../core/document/linkTarget';
import { MAX_STEPS, type ThenStep, targetsOfSteps } from '../../../../core/links/thenSteps';
import { t } from '../../../i18n';
import { Button, IconButton } from '../../kit/controls/Button';
import { optionsOf, Row, Select, Trouble } from '../../kit/controls/fields';
import { describeTarget } from '../describeTarget';
import { NameField } from './NameField';

export const COMMAND_OPTIONS = optionsOf(LINK_COMMANDS).map(({ value, label }) => ({ value, label: t(label) }));

interface ThenStepsEditorProps {
  steps: readonly ThenStep[];
  onChange(steps: ThenStep[]): void;
  pages: readonly { id: string }[];
  /** The names of the document's destinations. */
  destinations: readonly string[];
  disabled?: boolean;
}

/** The actions that follow the target of a link or a bookmark, which is the first. */
export function ThenStepsEditor(props: ThenStepsEditorProps) {
  const { steps, onChange, pages, destinations, disabled } = props;
  const describe = (target: LinkTarget) =>
    describeTarget(target, pageId => pages.findIndex(({ id }) => id === pageId) + 1 || undefined);
  const kinds = [
    { value: 'page', label: t('Aller à la page') },
    { value: 'url', label: t('Ouvrir l’adresse web') },
    { value: 'command', label: t('Lancer une commande') },
    { value: 'dest', label: t('Aller à une destination nommée') },
  ] as const;
  const blank: Record<(typeof kinds)[number]['value'], string> = {
    page: '',
    url: '',
    command: 'NextPage',
    dest: destinations[0] ?? '',
  };

  function valueField({ kind, value }: ThenStep, number: number, change: (value: string) => void) {
    if (kind === 'command')
      return (
        <Select
          aria-label={`${t('Commande')} ${number}`}
          value={value}
          options={COMMAND_OPTIONS}
          onChange={change}
          disabled={disabled}
        />
      );
    if (kind === 'dest')
      return (
        <NameField
          label={`${t('Destination')} ${number}`}
          value={value}
          names={destinations}
          onChange={change}
          disabled={disabled}
        />
      );
    const isPage = kind === 'page';
    return (
      <input
        aria-label={`${isPage ? t('Page') : t('Adresse')} ${number}`}
        inputMode={isPage ? 'numeric' : 'url'}
        placeholder={isPage ? t('n°') : t('https://…')}
        title={isPage ? t('De 1 à {n}', { n: pages.length }) : undefined}
        size={isPage ? 5 : 28}
        value={value}
        onChange={event => change(event.target.value)}
        disabled={disabled}
      />
    );
  }

  return (
    <div className="then-steps">
      {steps.map((step, index) => {
        const number = index + 2;
        const change = (changed: ThenStep) => onChange(steps.with(index, changed));
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a row is known by its place
          <Row key={index}>
            <span className="number">{number}.</span>
            {step.kind === 'other' ? (
              <input
                aria-label={`${t('Action')} ${number}`}
                disabled
                size={40}
                value={step.read ? describe(step.read) : ''}
              />
            ) : (
              <>
                <Select
                  aria-label={`${t('Action')} ${number}`}
                  value={step.kind}
                  options={kinds.filter(({ value }) => value !== 'dest' || destinations.length || step.kind === 'dest')}
                  onChange={kind => change({ kind, value: blank[kind] })}
                  disabled={disabled}
                />
                {valueField(step, number, value => change({ kind: step.kind, value }))}
              </>
            )}
            <IconButton
              icon="dismiss"
              label={t('Retirer cette action')}
              onClick={() => onChange(steps.toSpliced(index, 1))}
              disabled={disabled}
            />
          </Row>
        );
      })}
      <Button
        onClick={() => onChange([...steps, { kind: 'command', value: blank.command }])}
        disabled={disabled || steps.length >= MAX_STEPS}
      >
        {t('Ajouter une action à la suite')}
      </Button>
      {!targetsOfSteps(steps, pages) && <Trouble>{t('Action à compléter (numéro de page ou adresse).')}</Trouble>}
    </div>
  );
}
