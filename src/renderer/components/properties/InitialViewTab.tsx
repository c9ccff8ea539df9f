/*
 * Edits the entries of the document's info that tell a reader how to open it: panel, layout, zoom,
 * first page, window and bars. No state is held: what is shown is derived from `info`, and the
 * controls end in `change`, which hands a complete new info to `setInfo`. Some controls share an
 * entry and have to be written together: the panel with full screen through `setMode`, the page
 * layout with its cover page through `layoutToPdf`.
 */
import type { DocumentInfo, PageMode } from '../../../core/document/extras';
import { layoutFromPdf, layoutToPdf, pageModeFields, panelModeOf } from '../../../core/viewer/openingView';
import { clamp } from '../../../shared/clamp';
import { t } from '../../i18n';
import { Checkbox, Field, Row, Select } from '../kit/controls/fields';
import { NumberField } from '../kit/controls/NumberField';
import { Section } from '../kit/dialogs/Section';

interface InitialViewTabProps {
  info: DocumentInfo;
  setInfo(info: DocumentInfo): void;
  pageCount: number;
}

/**
 * Undefined leaves the panel unspecified, whereas 'UseNone' asks for the page alone. Full screen
 * is a page mode too, but has its own checkbox and is left out here.
 */
const PANELS: readonly { value: PageMode | undefined; label: string }[] = [
  { value: undefined, label: t('Non précisé') },
  { value: 'UseNone', label: t('Page seule') },
  { value: 'UseOutlines', label: t('Volet Signets et page') },
  { value: 'UseThumbs', label: t('Volet Pages et page') },
  { value: 'UseAttachments', label: t('Volet Pièces jointes et page') },
  { value: 'UseOC', label: t('Volet Calques et page') },
];

/**
 * These are the viewer's names for layouts, translated to and from those of the PDF. Whether the
 * first page stands alone is not part of them: a checkbox holds it.
 */
const LAYOUTS = [
  { value: undefined, label: t('Non précisée') },
  { value: 'single', label: t('Une seule page') },
  { value: 'continuous', label: t('Continue') },
  { value: 'two', label: t('Page double') },
  { value: 'twoContinuous', label: t('Continue – Page double') },
] as const;

/**
 * 'percent' is not stored: it stands for any number in `openZoom`. Choosing it stores 1, which is
 * 100 %, and that number brings up the percentage field.
 */
const ZOOMS = [
  { value: undefined, label: t('Non précisé') },
  { value: 'page', label: t('Adapter à la page') },
  { value: 'width', label: t('Adapter à la largeur') },
  { value: 'height', label: t('Adapter à la hauteur') },
  { value: 'percent', label: t('Pourcentage') },
] as const;

/**
 * The file name is undefined rather than false, as with the checkbox of the description tab that
 * edits the same `displayTitle`.
 */
const TITLE_BARS = [
  { value: undefined, label: t('Nom du fichier') },
  { value: true, label: t('Titre du document') },
] as const;

/**
 * Pairs of a member of `info` and its label, kept literal so that `flag` can index `info` with the
 * first.
 */
const WINDOW_FLAGS = [
  ['fitWindow', t('Ajuster la fenêtre à la page initiale')],
  ['centerWindow', t('Centrer la fenêtre à l’écran')],
] as const;

const BAR_FLAGS = [
  ['hideMenubar', t('Masquer la barre de menus (onglets et ruban)')],
  ['hideToolbar', t('Masquer les barres d’outils (accès rapide, barre des volets)')],
  ['hideWindowUI', t('Masquer les commandes de la fenêtre (barre d’état)')],
] as const;

/** How readers show the document when they open it. */
export function InitialViewTab({ info, setInfo, pageCount }: InitialViewTabProps) {
  // It spreads the `info` of this render, so two calls in one event would lose the first: entries
  // that change together belong in one call. A key given as undefined overwrites the old value,
  // which is how an entry is cleared.
  const change = (changed: Partial<DocumentInfo>) => setInfo({ ...info, ...changed });
  // An unticked box gives undefined, not false, so a flag ticked and unticked again ends like one
  // that was never set.
  const flag = ([key, label]: (typeof WINDOW_FLAGS | typeof BAR_FLAGS)[number]) => (
    <Checkbox key={key} label={label} checked={!!info[key]} onChange={on => change({ [key]: on || undefined })} />
  );
  // The zoom is a factor: 1.25 is shown as 125. A typed 500 becomes 5 and is clamped to 4, a typed
  // 5 becomes 0.05 and is raised to 0.1, and 0 or less is ignored.
  const { openZoom, pageLayout } = info;
  // Asked of the whole info, because `pageMode` has room for one value: when that is 'FullScreen',
  // it can't name the panel as well.
  const panel = panelModeOf(info);
  const fullScreen = info.pageMode === 'FullScreen';
  // Both entries are cleared first, so that one which `pageModeFields` leaves out does not survive
  // from the previous mode. Callers pass the half they don't change as it is now.
  const setMode = (panel: PageMode | undefined, fullScreen: boolean) =>
    change({ pageMode: undefined, nonFullScreenPageMode: undefined, ...pageModeFields(panel, fullScreen) });
  // Splits the PDF's value into a layout and a cover flag, so that one can change while the other
  // stays: 'TwoColumnRight' changed to the double page layout becomes 'TwoPageRight', still with
  // its cover page.
  const shown = layoutFromPdf(pageLayout);
  // A cover page set apart makes sense just where two pages stand side by side, so the checkbox is
  // hidden for the other layouts.
  const isDouble = shown?.layout === 'two' || shown?.layout === 'twoContinuous';

  return (
    <>
      <p className="hint">
        {t(
          'Vue du document à son ouverture, ici et dans les autres lecteurs PDF. L’affichage actuel ne change pas ; enregistrez le document pour la garder.',
        )}
      </p>
      <Section icon="layout" title={t('Disposition et zoom')}>
        <Row>
          <Field label={t('Volet à l’ouverture')}>
            <Select value={panel} options={PANELS} onChange={panel => setMode(panel, fullScreen)} />
          </Field>
          <Field label={t('Disposition des pages')}>
            <Select
              value={shown?.layout}
              options={LAYOUTS}
              onChange={layout => change({ pageLayout: layout && layoutToPdf(layout, !!shown?.cover) })}
            />
          </Field>
        </Row>
        {shown && isDouble && (
          <Checkbox
            label={t('Page de garde à part (première page seule, à droite)')}
            checked={shown.cover}
            onChange={cover => change({ pageLayout: layoutToPdf(shown.layout, cover) })}
          />
        )}
        <Row>
          <Field label={t('Agrandissement')}>
            <Select<'percent' | Exclude<DocumentInfo['openZoom'], number>>
              value={typeof openZoom === 'number' ? 'percent' : openZoom}
              options={ZOOMS}
              onChange={zoom => change({ openZoom: zoom === 'percent' ? 1 : zoom })}
            />
          </Field>
          {typeof openZoom === 'number' && (
            <Field label={t('Pourcentage (10 à 400 %)')}>
              <NumberField
                value={openZoom * 100}
                step={5}
                aria-valuemin={10}
                aria-valuemax={400}
                onChange={percent => percent > 0 && change({ openZoom: clamp(percent / 100, 0.1, 4) })}
              />
            </Field>
          )}
          <Field label={t('Page à l’ouverture')}>
            <NumberField
              value={info.openPage ?? 1}
              min={1}
              max={Math.max(pageCount, 1)}
              onChange={page => change({ openPage: page > 1 ? page : undefined })}
            />
          </Field>
        </Row>
      </Section>
      <Section icon="layout" title={t('Fenêtre')}>
        {WINDOW_FLAGS.map(flag)}
        <Checkbox label={t('Ouvrir en plein écran')} checked={fullScreen} onChange={on => setMode(panel, on)} />
        <Field label={t('Barre de titre')}>
          <Select value={info.displayTitle} options={TITLE_BARS} onChange={displayTitle => change({ displayTitle })} />
        </Field>
      </Section>
      <Section icon="layout" title={t('Interface')}>
        {BAR_FLAGS.map(flag)}
      </Section>
      <p className="hint">
        {t(
          'Dans Ostrel PDF, le volet, le plein écran, la fenêtre et les barres masquées ne s’appliquent à l’ouverture que si l’option « Respecter la vue initiale des documents » est cochée (Fichier › Options › Affichage). F9 rétablit toujours les barres masquées.',
        )}
      </p>
    </>
  );
}
