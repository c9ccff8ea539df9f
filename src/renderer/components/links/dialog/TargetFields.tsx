import type { ReactNode } from 'react';
import { normalizeUrl } from '../../../../core/links/addresses';
import { ARRIVALS, isPageNumber, type TargetDraft } from '../../../../core/links/linkDraft';
import { t } from '../../../i18n';
import { ButtonActionFields } from '../../forms/buttons/ButtonActionFields';
import { optionsOf, RadioGroup, Row, Select, Trouble } from '../../kit/fields';
import { NumberField } from '../../kit/NumberField';
import type { LinkFiles } from '../linkFiles';
import { FileDetails, FilePath } from './FileFields';
import { COMMAND_OPTIONS } from './ThenStepsEditor';
import { useAnswer } from './useAnswer';

const ZOOMS = optionsOf<TargetDraft['zoom']>({
  keep: t('zoom inchangé, haut de la page'),
  fit: t('page entière'),
  width: t('largeur de la page'),
});

const ARRIVAL_LABELS = [
  t('en haut de la page'),
  t('au quart de la page'),
  t('au milieu de la page'),
  t('aux trois quarts de la page'),
];

interface TargetFieldsProps {
  draft: TargetDraft;
  /** The link leads to a height that is none of those offered. */
  hasOwnArrival: boolean;
  onChange(change: Partial<TargetDraft>): void;
  pageCount: number;
  files: LinkFiles;
}

/** With the chosen name, which the document may lack. */
function nameOptions(names: readonly string[], chosen: string, isKnown = true) {
  const lacks = chosen !== '' && !names.includes(chosen);
  return [
    ...names.map(name => ({ value: name, label: name })),
    ...(lacks
      ? [{ value: chosen, label: isKnown ? t('{name} (absente du document)', { name: chosen }) : chosen }]
      : []),
  ];
}

/** Where a link leads: each kind has its line. */
export function TargetFields({ draft, hasOwnArrival, onChange, pageCount, files }: TargetFieldsProps) {
  const { kind, url, attachment, dest } = draft;
  const attachments = useAnswer(files.attachments);
  const fieldNames = useAnswer(files.fieldNames) ?? [];
  const chosenFile = attachment || (attachments?.[0] ?? '');

  const line = (value: TargetDraft['kind'], label: string, beside?: ReactNode, details?: ReactNode) => ({
    value,
    label,
    beside,
    details,
  });
  return (
    <RadioGroup
      label={t('Cible du lien')}
      value={kind}
      onChange={kind => onChange(kind === 'attachment' ? { kind, attachment: chosenFile } : { kind })}
      options={[
        line(
          'page',
          t('Aller à la page'),
          <>
            <NumberField
              aria-label={t('Aller à la page')}
              size={5}
              autoFocus={kind === 'page'}
              onFocus={event => event.target.select()}
              value={draft.pageNumber}
              // The height belonged to the other page.
              onChange={pageNumber =>
                onChange({
                  pageNumber,
                  ...(draft.arrival === 'read' && pageNumber !== draft.pageNumber && { arrival: 0 }),
                })
              }
              disabled={kind !== 'page'}
            />
            <span className="hint">{t('sur {n}', { n: pageCount })}</span>
          </>,
          <>
            <Row>
              <Select
                label={t('Cadrage à l’arrivée')}
                value={draft.zoom}
                options={ZOOMS}
                onChange={zoom => onChange({ zoom })}
              />
              {draft.zoom !== 'fit' && (
                <Select
                  aria-label={t('Endroit d’arrivée dans la page')}
                  value={draft.arrival}
                  options={[
                    ...(hasOwnArrival ? [{ value: 'read' as const, label: t('à l’endroit actuel') }] : []),
                    ...ARRIVALS.map((value, index) => ({ value, label: ARRIVAL_LABELS[index] ?? '' })),
                  ]}
                  onChange={arrival => onChange({ arrival })}
                />
              )}
            </Row>
            {!isPageNumber(draft.pageNumber, pageCount) && (
              <Trouble>{t('Numéro de page entre 1 et {n}.', { n: pageCount })}</Trouble>
            )}
          </>,
        ),
        line(
          'url',
          t('Ouvrir l’adresse web'),
          <input
            aria-label={t('Ouvrir l’adresse web')}
            placeholder={t('https://… ou contact@…')}
            size={34}
            // biome-ignore lint/a11y/noAutofocus: the dialog opens on what the link has
            autoFocus={kind === 'url'}
            value={url}
            onChange={event => onChange({ url: event.target.value })}
            disabled={kind !== 'url'}
          />,
          url.trim() && !normalizeUrl(url) && (
            <Trouble>
              {t('Adresse non valable : seules les adresses web (http, https) et de messagerie sont acceptées.')}
            </Trouble>
          ),
        ),
        line(
          'file',
          t('Ouvrir un autre fichier'),
          <FilePath {...{ draft, onChange, files }} />,
          <FileDetails {...{ draft, onChange, files }} />,
        ),
        ...(attachments?.length || kind === 'attachment'
          ? [
              line(
                'attachment',
                t('Ouvrir une pièce jointe'),
                <Select
                  aria-label={t('Pièce jointe')}
                  value={chosenFile}
                  options={nameOptions([...new Set(attachments)], chosenFile, !!attachments)}
                  onChange={attachment => onChange({ attachment })}
                  disabled={kind !== 'attachment'}
                />,
              ),
            ]
          : []),
        line(
          'command',
          t('Lancer une commande'),
          <Select
            aria-label={t('Commande')}
            value={draft.command}
            options={COMMAND_OPTIONS}
            onChange={command => onChange({ command })}
            disabled={kind !== 'command'}
          />,
        ),
        ...(files.destinations.length || kind === 'dest'
          ? [
              line(
                'dest',
                t('Aller à une destination nommée'),
                <Select
                  aria-label={t('Destination nommée')}
                  value={dest}
                  // A manual has tens of thousands: they are listed once they are wanted.
                  options={nameOptions(kind === 'dest' ? files.destinations : [], dest, kind === 'dest')}
                  onChange={dest => onChange({ dest })}
                  disabled={kind !== 'dest'}
                />,
              ),
            ]
          : []),
        line(
          'form',
          t('Action de formulaire'),
          undefined,
          <ButtonActionFields
            action={draft.action}
            onAction={action => onChange({ action })}
            fieldNames={fieldNames}
          />,
        ),
      ]}
    />
  );
}
