import { type Duplex, MOST_COPIES, type Printer } from '../../../bridge/printing';
import { t } from '../../i18n';
import { Checkbox, optionsOf, Row, Select } from '../kit/controls/fields';
import { NumberField } from '../kit/controls/NumberField';
import { Section } from '../kit/dialogs/Section';
import type { DirectPrintChoices } from './directChoices';

const DUPLEX = optionsOf<Duplex>({
  none: t('non'),
  long: t('reliure côté long'),
  short: t('reliure côté court'),
});

interface PrinterSectionProps {
  choices: DirectPrintChoices;
  change(change: Partial<DirectPrintChoices>): void;
  printers: readonly Printer[];
  /** The one in force. */
  printer: Printer;
  /** The `paperKey` of each size of sheet to print. */
  keys: readonly string[];
  /** The document asks for trays by size. */
  pickTray: boolean;
}

export function PrinterSection({ choices, change, printers, printer, keys, pickTray }: PrinterSectionProps) {
  const byTray = choices.byTray || pickTray;
  return (
    <Section icon="print" title={t('Imprimante')}>
      <Checkbox
        label={t('Imprimer directement, en arrière-plan (sans la boîte de Windows)')}
        title={t(
          'Les pages partent vers l’imprimante pendant que vous continuez à travailler ; chaque page prend son format de papier.',
        )}
        checked={choices.on}
        onChange={on => change({ on })}
      />
      {choices.on && (
        <>
          <Row>
            <Select
              label={t('Imprimante')}
              value={printer.name}
              options={printers.map(({ name, isDefault }) => ({
                value: name,
                label: isDefault ? t('{name} (par défaut)', { name }) : name,
              }))}
              onChange={name => change({ printer: name })}
            />
            <label className="labelled">
              {t('Copies')}
              <NumberField
                value={choices.copies}
                min={1}
                max={MOST_COPIES}
                style={{ width: 56 }}
                onChange={copies => change({ copies })}
              />
            </label>
            <Select
              label={t('Recto verso')}
              value={choices.duplex}
              options={DUPLEX}
              onChange={duplex => change({ duplex })}
            />
          </Row>
          <Checkbox
            label={
              <>
                {t('Choisir le bac selon le format de page')}
                {pickTray && <span className="hint"> {t('(demandé par le document)')}</span>}
              </>
            }
            checked={byTray}
            disabled={pickTray}
            onChange={byTray => change({ byTray })}
          />
          {byTray && <TrayLists {...{ choices, change, printer, keys }} />}
        </>
      )}
    </Section>
  );
}

type TrayListsProps = Pick<PrinterSectionProps, 'choices' | 'change' | 'printer' | 'keys'>;

function TrayLists({ choices: { trays }, change, printer: { name, sources }, keys }: TrayListsProps) {
  const ofPrinter = trays[name] ?? {};
  const options = ['', ...sources].map(source => ({ value: source, label: source || t('sélection automatique') }));
  return (
    <>
      <Row>
        {keys.map(key => (
          <Select
            key={key}
            label={key}
            value={ofPrinter[key] ?? ''}
            options={options}
            onChange={source => change({ trays: { ...trays, [name]: { ...ofPrinter, [key]: source } } })}
          />
        ))}
      </Row>
      {sources.length === 0 && <p className="hint">{t('Ce pilote ne déclare pas de bac.')}</p>}
    </>
  );
}
