import './PrintDialog.css';
import { useEffect, useEffectEvent, useState } from 'react';
import { namesShown } from '../../../core/forms/formWidget';
import { chosenPages } from '../../../core/pages/pageChoice';
import type { PrintLayoutSettings } from '../../../core/printing/settings/layoutSettings';
import { t } from '../../i18n';
import { prepareDrawing } from '../../pdf/printing/drawSheets';
import { onWindows } from '../../platform/onWindows';
import { documentState } from '../../state/document/document';
import { refusedAnswers } from '../../state/forms/formFilling';
import { setStatus } from '../../state/frame/status';
import { printUi } from '../../state/printing';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Trouble } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { choiceOf, firstChoice, firstSettings, type PagesChoice } from './choiceOf';
import { OptionsSection } from './OptionsSection';
import { traceZone } from './openPrint';
import { PagesSection } from './PagesSection';
import { PrinterSection } from './PrinterSection';
import { PrintPreview } from './PrintPreview';
import type { PrintChoice } from './printChoice';
import { printOffer, sizeOfPage } from './printOffer';
import { printPages } from './printPages';
import { savePrintLayout } from './savePrintLayout';
import { LayoutSections } from './settings/LayoutSections';
import { loadSettings, rememberSettings, saveSettings } from './settings/printSettings';
import { trayKeys } from './trayKeys';
import { useDirectPrint } from './useDirectPrint';

export interface PrintDialogProps {
  /** Enter was pressed before it was there. It may be told of that when it is already drawn. */
  isAnswered: boolean;
}

export default function PrintDialog({ isAnswered }: PrintDialogProps) {
  const app = useAppWindow();
  const offer = useSlice(printOffer);
  const sizeOf = useSlice(sizeOfPage);
  const [chosen, setChosen] = useState(() => firstChoice(offer));
  const [restoreSettings] = useState(() => rememberSettings(app));
  const [first] = useState(() => firstSettings(loadSettings(app), offer));
  const [settings, setSettings] = useState(first);
  const { printer, proposed, isDirect, direct, ...printing } = useDirectPrint();

  const choice = choiceOf(chosen, settings, offer);
  const isReady = choice.pages.length > 0;
  const { pages } = useSlice(documentState);
  const refused = useSlice(refusedAnswers);
  const printed = new Set(choice.pages.map(number => pages[number - 1]?.id));
  const missing = namesShown(refused.flatMap(({ pageId, widget }) => (printed.has(pageId) ? widget : [])));

  const choose = (change: Partial<PagesChoice>) => setChosen({ ...chosen, ...change });
  function change(change: Partial<PrintLayoutSettings>) {
    const changed = { ...settings, ...change };
    setSettings(changed);
    // At once: while the system's dialog is open, the page can do nothing.
    saveSettings(app, changed);
  }

  const close = () => app.set(printUi, { open: false });
  function cancel() {
    // Another window may have stored its own meanwhile.
    if (settings !== first) restoreSettings();
    close();
  }
  const closingWith = (act: (choice: PrintChoice) => unknown) => () => {
    close();
    void act({ ...choice, document: app.get(documentState) });
  };
  const print = closingWith(async choice => {
    // The system may take seconds to name its printers.
    setStatus(app, t('Préparation de l’impression…'));
    const job = await direct();
    await printPages(app, job ? { ...choice, direct: job } : choice);
  });
  const save = closingWith(choice => savePrintLayout(app, choice));

  const answer = useEffectEvent(() => {
    // Who has not seen the dialog yet must know what the paper would lack.
    if (!missing) void print();
  });
  useEffect(() => {
    if (isAnswered) answer();
  }, [isAnswered]);
  useEffect(prepareDrawing, []);

  return (
    <Dialog
      title={t('Imprimer')}
      className="print-dialog"
      answer={{
        label: isDirect ? t('Imprimer') : t('Imprimer…'),
        give: print,
        refusal: !isReady && chosenPages(chosen, offer).refusal,
        autoFocus: true,
      }}
      cancelTitle={t('Fermer sans imprimer ; les réglages d’avant sont rétablis.')}
      aside={
        <>
          <Button
            title={t("Enregistrer les feuilles telles qu'elles seraient imprimées (pour un imprimeur, ou plus tard)")}
            disabled={!isReady}
            onClick={save}
          >
            {t('Enregistrer en PDF…')}
          </Button>
          {isReady && !isDirect && <p className="hint">{nextStep(proposed)}</p>}
        </>
      }
      onClose={cancel}
    >
      <div className="print-settings">
        <Trouble>
          {missing && t('Réponse(s) à corriger, qui ne seront pas imprimées : {missing}.', { missing })}
        </Trouble>
        {printer && <PrinterSection {...printing} printer={printer} keys={trayKeys(choice, sizeOf)} />}
        <PagesSection
          offer={offer}
          chosen={chosen}
          choose={choose}
          reverse={settings.reverse}
          setReverse={reverse => change({ reverse })}
          onTrace={() => traceZone(app)}
        />
        <LayoutSections settings={settings} change={change} firstPage={sizeOf(choice.pages[0] ?? 0, choice.area)} />
        <OptionsSection offer={offer} settings={settings} change={change} />
      </div>
      <PrintPreview choice={choice} valid={isReady} />
    </Dialog>
  );
}

const nextStep = (printer: string | undefined) =>
  (onWindows
    ? t("La boîte d'impression de Windows s'ouvre ensuite : imprimante, nombre de copies, recto verso.")
    : t('La boîte d’impression du système s’ouvre ensuite : imprimante, nombre de copies, recto verso.')) +
  (printer ? t(' L’imprimante {printer} y est proposée.', { printer }) : '');
