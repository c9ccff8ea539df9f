/*
 * Shows the overlay settings that do not belong to the template file, and reports each change as a
 * part to merge. The page choice takes its own route through `onPages`, because it can be
 * unfinished and then has no range to store. Once the settings have a layer, its fields take the
 * place of the boxes for fitting and for document properties.
 */
import type { Overlay } from '../../../../core/decorations/overlays';
import type { PageRange } from '../../../../core/decorations/pageRange';
import type { PageChoice } from '../../../../core/pages/pageChoice';
import { t } from '../../../i18n';
import { Checkbox, FieldGroup, RadioGroup, Row } from '../../kit/controls/fields';
import { PositionGrid } from '../PositionGrid';
import { RangeChoice } from '../RangeChoice';
import { LayerFields } from './LayerFields';
import type { Template } from './readTemplate';

/** Whatever the template is. */
export type OverlaySettings = Omit<Overlay, keyof Template>;

interface OverlayFieldsProps {
  /**
   * Undefined where the dialog was opened without the document's pages.
   */
  pageCount: number | undefined;
  settings: OverlaySettings;
  /** The template was made from one. */
  isImage: boolean;
  layerNames: readonly string[];
  /**
   * The caller merges at the top level only, so a change inside the layer has to be sent as the
   * whole layer with the part already merged in.
   */
  onChange(part: Partial<OverlaySettings>): void;
  pages: PageChoice;
  /**
   * `pages` is the choice as entered and comes each time; `range` is null while that choice does
   * not make a range.
   */
  onPages(pages: PageChoice, range: PageRange | null): void;
}

const BEHIND = [
  { value: true, label: t('Derrière le contenu (papier à en-tête)') },
  { value: false, label: t('Par-dessus le contenu') },
];

/** Where the template is laid, and on which pages. */
export function OverlayFields(props: OverlayFieldsProps) {
  const { settings, isImage, pageCount, layerNames, onChange, pages, onPages } = props;
  // These defaults are for display: an absent position shows as 'tc' but stays absent until the
  // user picks one. The properties box also shows as off and disabled for an image, even if
  // `properties` is true.
  const { behind, position = 'tc', fit = false, properties = false, layer } = settings;
  return (
    <>
      <RadioGroup
        label={t('Position du modèle')}
        value={behind}
        options={BEHIND}
        onChange={behind => onChange({ behind })}
      />
      <Row>
        <FieldGroup label={t('Position (modèle plus petit que la page)')}>
          <PositionGrid
            label={t('Position du modèle')}
            value={position}
            onChange={position => onChange({ position })}
          />
        </FieldGroup>
        <RangeChoice pageCount={pageCount} value={pages} onChange={onPages} />
      </Row>
      {!layer && (
        <div className="choices">
          <Checkbox
            label={t('Ajuster le modèle à la page (agrandi ou réduit, proportions gardées)')}
            title={t('Sinon, le modèle garde sa taille et n’est réduit que s’il dépasse de la page.')}
            checked={fit}
            onChange={fit => onChange({ fit })}
          />
          <Checkbox
            label={t('Reprendre les propriétés du modèle dans le document')}
            title={
              isImage
                ? t('Une image n’a pas de propriétés à reprendre.')
                : t(
                    'Titre, auteur, sujet, mots-clés, langue, champs personnalisés et vue à l’ouverture du modèle, quand il les renseigne.',
                  )
            }
            disabled={isImage}
            checked={properties && !isImage}
            onChange={properties => onChange({ properties })}
          />
        </div>
      )}
      {layer && (
        <LayerFields layer={layer} names={layerNames} onChange={part => onChange({ layer: { ...layer, ...part } })} />
      )}
    </>
  );
}
