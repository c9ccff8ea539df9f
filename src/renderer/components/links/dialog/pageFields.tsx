import { ARRIVALS, type TargetDraft } from '../../../../core/links/linkDraft';
import { t } from '../../../i18n';
import { optionsOf, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { selectOnEntry } from '../../kit/keys/focus';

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

interface PageFieldsProps {
  draft: TargetDraft;
  /** The link leads to a height that is none of those offered. */
  hasOwnArrival: boolean;
  onChange(change: Partial<TargetDraft>): void;
  pageCount: number;
}

/** The page that a link leads to, and how it is shown there. */
export const pageFields = ({ draft, hasOwnArrival, onChange, pageCount }: PageFieldsProps) => ({
  beside: (
    <>
      <NumberField
        aria-label={t('Aller à la page')}
        size={5}
        autoFocus={draft.kind === 'page'}
        onFocus={selectOnEntry}
        value={draft.pageNumber}
        // The height belonged to the other page.
        onChange={pageNumber =>
          onChange({
            pageNumber,
            ...(draft.arrival === 'read' && pageNumber !== draft.pageNumber && { arrival: 0 }),
          })
        }
      />
      <span className="hint">{t('sur {n}', { n: pageCount })}</span>
    </>
  ),
  details: (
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
  ),
});
