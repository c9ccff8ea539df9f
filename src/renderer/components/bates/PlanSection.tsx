/*
 * Draws the part of the numbering dialog where a plan is chosen or saved, the previous job is
 * continued and the first printed number is announced. The ticks and the chosen plan live in the
 * batesChoices slice: their handlers write there, and the new values come back through useSlice or
 * the plan prop. That prop carries what usePlan has worked out, so its settings may already have
 * moved on past the last job, while the slice keeps them as chosen. Only the name being typed and
 * the trouble of a failed save stay local to PlanFields.
 */
import { useState } from 'react';
import { numberedPages } from '../../../core/bates/batesFacts';
import { firstPrinted } from '../../../core/bates/firstPrinted';
import { resumed } from '../../../core/bates/resume';
import { batesNumber } from '../../../core/decorations/bates';
import { t } from '../../i18n';
import { batesChoices, batesFiles } from '../../state/bates/batesDialog';
import { batesFacts } from '../../state/bates/batesFacts';
import { headerFooterTemplates } from '../../state/decorations/headerFooterTemplates';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Checkbox, Row, Select, Trouble } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { onEnter } from '../kit/keys/onEnter';
import { shownDate } from '../kit/shownDate';
import type { Plan } from './usePlan';
import { usePortfolios } from './usePortfolios';

interface PlanSectionProps {
  plan: Plan;
  onSettings(): void;
}

/** Which numbers the pages get, and where. */
export function PlanSection({ plan, onSettings }: PlanSectionProps) {
  const app = useAppWindow();
  const { shrink, portfolios, settings } = useSlice(batesChoices);
  // Stays 0 until a file of the list has been read and found to be a portfolio, so the last
  // checkbox can appear while the dialog is already open.
  const n = usePortfolios().length;
  // This goesOn is false without a previous job, whatever the slice says. The wish in the slice is
  // kept and counts again once a plan with a previous job is picked.
  const { previous, goesOn } = plan;
  // Serves as the tooltip and, if there is a previous job, as the hint below the box. A job that
  // has left no text for its last number gets one worked out: with previous.start at 101, the
  // number is formatted for a run starting at 100.
  const lastJob = previous
    ? t('Dernier travail le {date} : jusqu’au numéro {last} ; le suivant commence à {next}.', {
        date: shownDate(previous.date, 'day') ?? '—',
        last: previous.last || batesNumber({ ...settings.bates, start: previous.start - 1 }, 1),
        next: batesNumber(resumed(settings, previous).bates, 1),
      })
    : t('Aucun travail précédent avec ce plan.');
  return (
    <Section icon="number" title={t('Plan de numérotation')}>
      <PlanFields name={plan.name} onSettings={onSettings} />
      <FirstNumber plan={plan} />
      <Checkbox
        label={t('Poursuivre la numérotation du travail précédent')}
        title={lastJob}
        disabled={!previous}
        checked={goesOn}
        onChange={goesOn => app.set(batesChoices, { goesOn })}
      />
      {previous && <p className="hint bates-last-job">{lastJob}</p>}
      <Checkbox
        label={t('Réduire le document (place pour le numéro)')}
        title={t(
          'Le contenu de chaque page est réduit et recentré pour que l’en-tête et le pied de page ne le recouvrent pas.',
        )}
        checked={shrink}
        onChange={shrink => app.set(batesChoices, { shrink })}
      />
      {n > 0 && (
        <Checkbox
          label={t('Porte-documents ({n}) : numéroter à la suite les PDF qu’il contient', { n })}
          title={t(
            'Chaque PDF du porte-documents est numéroté, dans l’ordre de son tri, à la suite du précédent ; le résultat reste un porte-documents (autres fichiers, dossiers et colonnes gardés). Décoché : seule la page de couverture est numérotée.',
          )}
          checked={portfolios}
          onChange={portfolios => app.set(batesChoices, { portfolios })}
        />
      )}
    </Section>
  );
}

function PlanFields({ name, onSettings }: { name: string; onSettings(): void }) {
  const app = useAppWindow();
  const plans = headerFooterTemplates.useEntries();
  const [typed, setTyped] = useState(name);
  const { trouble, attempt } = useAttempt();
  const wanted = typed.trim();
  // Picking a saved plan replaces the settings of the dialog with those kept under that name.
  // Picking the empty entry finds no value, so the spread adds nothing: the plan is let go, but
  // its settings stay as a starting point. The text field follows, so that saving again goes to
  // the same name.
  function pick(plan: string) {
    const value = plans.find(({ name }) => name === plan)?.value;
    app.set(batesChoices, { plan, ...(value && { settings: value }) });
    setTyped(plan);
  }
  // Reads the settings from the slice at the moment of saving. The plan is chosen only after keep
  // has succeeded, because usePlan treats a name that is not among the templates as no plan; a
  // failure leaves the choice as it was and shows up as trouble.
  async function save() {
    await headerFooterTemplates.keep({ name: wanted, value: app.get(batesChoices).settings });
    app.set(batesChoices, { plan: wanted });
  }
  // Enter in the text field gets here even while the button is disabled, so a blank name has to be
  // stopped here too.
  const saveIfNamed = () => void (wanted && attempt(save));
  return (
    <>
      <Row>
        <Select
          label={t('Plan')}
          value={name}
          options={[{ value: '', label: t('[Aucun]') }, ...plans.map(({ name }) => ({ value: name, label: name }))]}
          onChange={pick}
        />
        <Button onClick={onSettings}>{t('Paramètres…')}</Button>
      </Row>
      <Row>
        <input
          className="bates-plan-name"
          placeholder={t('Nom du plan')}
          aria-label={t('Nom du plan')}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={onEnter(saveIfNamed)}
        />
        <Button
          title={t('Garder ces réglages sous ce nom (aussi proposés comme modèle d’en-tête et de pied de page)')}
          disabled={!wanted}
          onClick={saveIfNamed}
        >
          {t('Enregistrer le plan')}
        </Button>
      </Row>
      <Trouble>{trouble}</Trouble>
    </>
  );
}

function FirstNumber({ plan }: { plan: Plan }) {
  const { files } = useSlice(batesFiles);
  const { known } = useSlice(batesFacts);
  const portfolios = useSlice(batesChoices, ({ portfolios }) => portfolios);
  // One page count per file, in the order of the list, since the first number may be printed only
  // in a later file. Whether the PDFs within a portfolio count depends on the same tick as in the
  // section above.
  const counts = files.map(({ location }) => {
    const facts = known.get(location);
    // As long as a file is not read, it has pages enough.
    return facts ? numberedPages(facts, portfolios).pages : Number.POSITIVE_INFINITY;
  });
  // An empty list is treated as one file without end, so the hint can show a number before any
  // file has been added.
  const first = firstPrinted(plan.settings, files.length ? counts : [Number.POSITIVE_INFINITY]);
  if (!first)
    return (
      <p className="trouble">
        {t('Aucun numéro ne serait imprimé : ajoutez le numéro Bates à un texte dans Paramètres…')}
      </p>
    );
  return (
    <p className="hint">
      {t('Premier numéro : {first} ({digits} chiffres) ; position et textes : Paramètres…', {
        first: first.number,
        digits: first.digits,
      })}
    </p>
  );
}
