/*
 * Shows the settings, the summary and the list of a comparison between the open document and a
 * reference. Everything goes through the shared comparison state: the controls here write options,
 * reference and hidden kinds into it, and followDocument, running while the panel is mounted,
 * reacts and puts the outcome back. The summary steps through the differences and makes the
 * reports, the list below it shows them one by one. Without a reference there is only a hint.
 */
import './ComparePanel.css';
import { useEffect } from 'react';
import { type CompareOptions, countDifferences, DIFF_KINDS, type DiffKind } from '../../../core/comparison/difference';
import { t } from '../../i18n';
import { comparison } from '../../state/comparison/comparison';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { pressable } from '../kit/controls/buttonBar';
import { CommandButton } from '../kit/controls/CommandButton';
import { Checkbox, RadioGroup } from '../kit/controls/fields';
import { numberText } from '../kit/controls/listOptions';
import { PanelTitle } from '../kit/PanelTitle';
import { DifferenceList } from './DifferenceList';
import { stepDifference } from './goToDifference';
import { ReferenceChoice } from './ReferenceChoice';
import { followDocument, stopComparison } from './runComparison';

/**
 * The first entry is the option's name, which serves both to read the checkbox and to write the
 * change.
 */
const CHOICES: readonly [keyof CompareOptions, label: string, title?: string][] = [
  ['ignoreCase', t('Ignorer la casse')],
  ['ignoreAccents', t('Ignorer les accents')],
  ['formatting', t('Mise en forme (police, taille)'), t('Même texte avec une autre police ou une autre taille')],
];

/**
 * The value is that of openIsOld. An option not yet set counts as false, so the open document is
 * the new version by default.
 */
const VERSIONS = [
  {
    value: false,
    label: t('Le document ouvert est la nouvelle version'),
    title: t('La référence est l’ancienne version : les ajouts sont surlignés dans le document ouvert.'),
  },
  {
    value: true,
    label: t('Le document ouvert est l’ancienne version'),
    title: t('La référence est la nouvelle version : les suppressions sont surlignées dans le document ouvert.'),
  },
];

/**
 * What is below the settings depends on the state: no reference gives the hint, a reference
 * without an outcome just the note, and an outcome the list as well. The note also appears for a
 * stopped comparison without a text, because the button to resume stands in it.
 */
export default function ComparePanel() {
  const app = useAppWindow();
  const { reference, options, outcome, running, stopped, note } = useSlice(comparison);
  // followDocument returns the function that ends it, which serves as the cleanup: closing the
  // panel ends the following.
  useEffect(() => followDocument(app), [app]);
  // Lays one change over the other options, which would be lost if it were set alone. Clearing
  // stopped makes a comparison that was halted start again with the new choice.
  const choose = (change: CompareOptions) =>
    app.set(comparison, { options: { ...options, ...change }, stopped: false });

  return (
    <div className="compare-panel">
      <PanelTitle>{t('Comparer des documents')}</PanelTitle>
      <div className="compare-settings">
        <ReferenceChoice />
        <RadioGroup
          label={t('Nouvelle version')}
          value={!!options.openIsOld}
          options={VERSIONS}
          onChange={openIsOld => choose({ openIsOld })}
        />
        <div className="compare-choices">
          {CHOICES.map(([name, label, title]) => (
            <Checkbox
              key={name}
              label={label}
              title={title}
              checked={!!options[name]}
              onChange={on => choose({ [name]: on })}
            />
          ))}
        </div>
      </div>
      {reference ? (
        <>
          <Summary />
          {outcome && <DifferenceList outcome={outcome} />}
          {/* Below the list, which stays where it is. */}
          {(note || stopped) && (
            <div className="compare-note">
              <p role="status" className="hint">
                {note}
              </p>
              {running && <Button onClick={() => stopComparison(app)}>{t('Arrêter')}</Button>}
              {stopped && (
                <Button onClick={() => app.set(comparison, { stopped: false, note: '' })}>{t('Reprendre')}</Button>
              )}
            </div>
          )}
        </>
      ) : (
        <p className="hint">
          {t(
            'Choisissez la version de référence (par exemple l’ancienne version du document). Les ajouts, suppressions et modifications du texte du document ouvert sont listés et surlignés dans les pages.',
          )}
        </p>
      )}
    </div>
  );
}

/**
 * The words after the number on the buttons for the kinds; having them as a Record makes a new
 * DiffKind without a text a type error.
 */
const COUNTED: Readonly<Record<DiffKind, string>> = {
  added: t('ajout(s)'),
  removed: t('suppression(s)'),
  changed: t('modification(s)'),
  format: t('de mise en forme'),
};

/**
 * Counts the differences, steps through them and offers the reports. The code of a report is
 * loaded at the click, so that opening the panel doesn't wait for it. The text report can be made
 * without a difference, to state that there is none; the other two need at least one.
 */
function Summary() {
  const app = useAppWindow();
  const { outcome, running, hidden } = useSlice(comparison);
  // Before the first outcome nothing is shown, not even a zero, which would read as a result.
  if (!outcome) return null;
  const { length } = outcome.differences;
  // Counts the hidden kinds too. The button of a hidden kind therefore stays, and with it the way
  // to show that kind again.
  const counts = countDifferences(outcome.differences);
  // While a comparison runs, the outcome can still be the former one, so reports wait until it has
  // ended. Stepping does not wait.
  const isFinal = !running;

  // Shows a hidden kind again or hides a shown one; the list leaves hidden kinds out.
  function toggle(kind: DiffKind) {
    // A copy, since the state is compared by identity and a set changed in place would not be
    // noticed.
    const changed = new Set(hidden);
    // delete tells whether the kind was there. With { added }, toggling 'added' gives an empty
    // set; toggling it again finds nothing to delete and adds it.
    if (!changed.delete(kind)) changed.add(kind);
    app.set(comparison, { hidden: changed });
  }
  return (
    <>
      <div className="compare-summary">
        <p role="status">
          {length ? t('{length} différence(s)', { length: numberText(length) }) : t('Aucune différence de texte.')}
        </p>
        <IconButton
          icon="chevronUp"
          label={t('Différence précédente')}
          {...pressable(length > 0, () => stepDifference(app, -1))}
        />
        <IconButton
          icon="chevronDown"
          label={t('Différence suivante')}
          {...pressable(length > 0, () => stepDifference(app, 1))}
        />
        <IconButton
          icon="save"
          label={t('Enregistrer le rapport (texte)')}
          {...pressable(isFinal, async () => (await import('./saveTextReport')).saveTextReport(app))}
        />
        <IconButton
          icon="compare"
          label={t('Rapport différencié')}
          title={t(
            'Rapport différencié : page récapitulative (mots ajoutés, supprimés, identiques, mis en forme), puis les deux versions en vis-à-vis (barré, souligné, cadres, nuages), ouvert dans un nouvel onglet',
          )}
          {...pressable(length > 0 && isFinal, async () =>
            (await import('./visual/comparisonReports')).openDifferencedReport(app),
          )}
        />
        <IconButton
          icon="pdfFile"
          label={t('Rapport fusionné')}
          title={t(
            'Rapport fusionné : la nouvelle version annotée (un commentaire par différence), ouverte dans un nouvel onglet',
          )}
          {...pressable(length > 0 && isFinal, async () => (await import('./mergedReport')).saveMergedReport(app))}
        />
      </div>
      {!!outcome.textless && (
        <div className="compare-note">
          <p className="hint">
            {t(
              '{count} {count|page sans texte n’a pas pu être comparée|pages sans texte n’ont pas pu être comparées} : la comparaison visuelle montre ce qui y change.',
              {
                count: numberText(outcome.textless),
              },
            )}
          </p>
          <CommandButton command="visualCompare" />
        </div>
      )}
      {length > 0 && (
        // biome-ignore lint/a11y/useSemanticElements: a frame is not wanted
        <div role="group" aria-label={t('Différences affichées')} className="compare-kinds">
          {DIFF_KINDS.filter(kind => counts[kind] > 0).map(kind => (
            <Button
              key={kind}
              kind="plain"
              data-kind={kind}
              title={t('Afficher ou masquer ces différences')}
              aria-pressed={!hidden.has(kind)}
              onClick={() => toggle(kind)}
            >
              {numberText(counts[kind])} {COUNTED[kind]}
            </Button>
          ))}
        </div>
      )}
    </>
  );
}
