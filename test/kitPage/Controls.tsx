/*
 * Shows the buttons, fields, choices, numbers, colours and shelf of the kit, each group in a
 * Sample titled with the names of its components. The samples hold their values in local state, so
 * that they respond to use, and several controls often share one value: a change in one must then
 * show in the others. An output element prints what a control has handed back where the control
 * itself would not show it. The measuring unit is the exception, as it lives in the viewAids state
 * of the application.
 */
import { useRef, useState } from 'react';
import type { Rgb } from '../../src/core/geometry/color';
import { UNIT_LABELS, type Unit } from '../../src/core/geometry/lengths';
import { Button, IconButton } from '../../src/renderer/components/kit/controls/Button';
import { ColorPicker } from '../../src/renderer/components/kit/controls/ColorPicker';
import { CommandButton } from '../../src/renderer/components/kit/controls/CommandButton';
import { FileButton } from '../../src/renderer/components/kit/controls/FileButton';
import { Fold } from '../../src/renderer/components/kit/controls/Fold';
import { Checkbox, Field, RadioGroup, Row, Select } from '../../src/renderer/components/kit/controls/fields';
import { InlineField } from '../../src/renderer/components/kit/controls/InlineField';
import { KeptPassword } from '../../src/renderer/components/kit/controls/KeptPassword';
import { LengthInput } from '../../src/renderer/components/kit/controls/LengthInput';
import { NumberField } from '../../src/renderer/components/kit/controls/NumberField';
import { Proposals } from '../../src/renderer/components/kit/controls/Proposals';
import { ShelfPicker } from '../../src/renderer/components/kit/controls/ShelfPicker';
import { Heading, Section } from '../../src/renderer/components/kit/dialogs/Section';
import { PROPOSING } from '../../src/renderer/components/kit/keys/focus';
import { t } from '../../src/renderer/i18n';
import { setMeasureUnit, viewAids } from '../../src/renderer/state/viewer/viewAids';
import { useSlice } from '../../src/renderer/window/hooks';
import { help, label, Sample } from './Sample';

export function Buttons() {
  const [on, setOn] = useState(true);
  // Holds only the name and the length of the chosen file: seven bytes named moi.p12 read as
  // "moi.p12 7".
  const [file, setFile] = useState('');
  // Called twice, with false and with true, so that the enabled and the disabled row cannot come
  // to differ in anything else.
  const kinds = (disabled: boolean) => (
    <Row>
      <Button kind="primary" disabled={disabled}>
        {label('save')}
      </Button>
      <Button disabled={disabled}>{t('Annuler')}</Button>
      <Button icon="open" disabled={disabled}>
        {label('open')}
      </Button>
      <Button kind="plain" icon="exportWord" disabled={disabled}>
        Word
      </Button>
    </Row>
  );
  return (
    <Sample names="Button, IconButton, CommandButton, FileButton">
      {kinds(false)}
      {kinds(true)}
      <Row>
        <IconButton icon="copy" label={label('copy')} />
        <IconButton icon="grid" label={label('toggleGrid')} aria-pressed={on} onClick={() => setOn(!on)} />
        <CommandButton command="themeDark" compact />
        <CommandButton command="zoom100" compact />
        <CommandButton command="print" kind="plain" icon="print" />
      </Row>
      <Row>
        <FileButton
          accept=".pfx,.p12"
          label={label('protectCertificates')}
          onFile={({ name, bytes }) => setFile(`${name} ${bytes.length}`)}
        />
        <output>{file}</output>
      </Row>
    </Sample>
  );
}

/**
 * Most of these inputs keep their own text, as nothing here needs it. Those with a fixed value are
 * readOnly or disabled, since React warns of a value that has no onChange on an input that can be
 * edited.
 */
export const Fields = () => (
  <Sample names="Field, Row, input, textarea, InlineField, KeptPassword, Proposals">
    <Row>
      <Field label={t('Nom')}>
        <input placeholder={label('find')} />
      </Field>
      <Field label={label('protect')} error={t('Mot de passe incorrect.')}>
        <input type="password" defaultValue="secret" aria-invalid />
      </Field>
    </Row>
    <Row>
      <Field label={t('Chemin du dossier')}>
        <input readOnly value="C:\Documents" />
      </Field>
      <Field label={t('Taille')}>
        <input disabled value="A4" />
      </Field>
      <FontName />
    </Row>
    <Field label={label('altText')} hint={help('altText')}>
      <textarea rows={2} />
    </Field>
    <Row>
      <KeptPassword label={t('Mot de passe')} onReplace={() => {}} />
    </Row>
    <NameInList />
  </Sample>
);

const FONTS = ['Helvetica', 'Times', 'Courier'];

/**
 * The field and its proposals share one text: typing and picking both end in setText, so the list
 * is given what the field shows at that moment. The ref lets Proposals reach the input element
 * itself.
 */
function FontName() {
  const [text, setText] = useState('');
  const field = useRef<HTMLInputElement>(null);
  return (
    <Field label={t('Police')}>
      <input {...PROPOSING} ref={field} value={text} onChange={({ target }) => setText(target.value)} />
      <Proposals field={field} text={text} write={setText} entries={FONTS} byClick />
    </Field>
  );
}

/**
 * A button that turns into a field when clicked, and back when the field is done. The name is
 * changed only at the end, so what is being typed stays inside InlineField.
 */
function NameInList() {
  const [name, setName] = useState('Annexe');
  const [isTyping, setIsTyping] = useState(false);
  if (!isTyping) return <Button onClick={() => setIsTyping(true)}>{name}</Button>;
  return (
    <InlineField
      label={t('Nom')}
      text={name}
      onDone={typed => {
        setIsTyping(false);
        // An empty text, or none at all, keeps the former name.
        if (typed) setName(typed);
      }}
    />
  );
}

/**
 * Built once, when the module loads, with labels in the language of that moment. The third entry
 * is disabled so that the radio group and the lists all show a choice that cannot be made. The
 * const assertion keeps the values as literal types, which label needs as command ids.
 */
const LAYOUTS = (['layoutSingle', 'layoutContinuous', 'layoutTwo'] as const).map((value, index) => ({
  value,
  label: label(value),
  disabled: index === 2,
}));

export function Choices() {
  // The places follow the order of the four ids below: ticked, empty, mixed, and ticked but
  // disabled. A change goes through with(), which returns a copy, because React would not redraw
  // for the same array altered in place.
  const [checks, setChecks] = useState<readonly (boolean | 'mixed')[]>([true, false, 'mixed', true]);
  // The radio group and the three lists share this value, so a choice in one moves all four.
  const [layout, setLayout] = useState(LAYOUTS[0]?.value);
  return (
    <Sample names="Checkbox, RadioGroup, Select">
      <div className="columns">
        <div className="choices">
          {(['toggleRulers', 'toggleGrid', 'toggleGuides', 'snapToGrid'] as const).map((id, index) => (
            <Checkbox
              key={id}
              label={label(id)}
              checked={checks[index] ?? false}
              disabled={index === 3}
              onChange={checked => setChecks(checks.with(index, checked))}
            />
          ))}
        </div>
        <RadioGroup label={t('Pages')} value={layout} options={LAYOUTS} onChange={setLayout} />
      </div>
      <div className="columns">
        <Select aria-label={t('Pages')} value={layout} options={LAYOUTS} onChange={setLayout} />
        <Select aria-label={t('Pages')} disabled value={layout} options={LAYOUTS} onChange={setLayout} />
        <Select aria-label={t('Pages')} size={3} value={layout} options={LAYOUTS} onChange={setLayout} />
      </div>
    </Sample>
  );
}

export function Numbers() {
  // Shared by both number fields and the slider. The slider hands over valueAsNumber, because the
  // value of an input is a string and would turn this state into text.
  const [number, setNumber] = useState(20);
  const [millimetres, setMillimetres] = useState(10);
  // The unit comes from the shared state and is set there by setMeasureUnit, so it also changes
  // for whatever else reads viewAids. The length beside it stays in a state of its own.
  const { unit } = useSlice(viewAids);
  // Object.entries gives its keys as plain strings, hence the cast back to Unit.
  const units = Object.entries(UNIT_LABELS).map(([value, name]) => ({ value: value as Unit, label: t(name) }));
  return (
    <Sample names="NumberField, LengthInput">
      <Row>
        <NumberField aria-label={t('Taille')} min={5} max={50} value={number} onChange={setNumber} />
        <NumberField aria-label={t('Nom')} disabled value={number} onChange={setNumber} />
        <input
          type="range"
          aria-label={t('Taille')}
          min={5}
          max={50}
          value={number}
          onChange={event => setNumber(event.target.valueAsNumber)}
        />
      </Row>
      <Row>
        <LengthInput
          aria-label={label('zoomWidth')}
          base="mm"
          min={5}
          max={300}
          value={millimetres}
          onChange={setMillimetres}
        />
        <Select aria-label={label('viewAidsSettings')} value={unit} options={units} onChange={setMeasureUnit} />
      </Row>
      <output>{JSON.stringify({ number, millimetres })}</output>
    </Sample>
  );
}

export function Colors() {
  // Each of the two colours is shown by two pickers: this one also by the disabled picker, the
  // other one also inside the fold. Changing a colour shows whether its second picker follows,
  // even when that one cannot be used itself.
  const [known, setKnown] = useState<Rgb>([0.2, 0.45, 0.9]);
  const [other, setOther] = useState<Rgb>([0, 0.6, 0.6]);
  return (
    <Sample names="Heading, Section, Fold, ColorPicker">
      <Heading icon="palette">{t('Couleur')}</Heading>
      <ColorPicker value={known} onChange={setKnown} />
      <Section icon="stamp" title={label('watermark')}>
        <ColorPicker value={other} onChange={setOther} />
        <ColorPicker disabled value={known} onChange={setKnown} />
      </Section>
      <Fold title={t('Options')} set={[label('bates'), label('watermark')]}>
        <ColorPicker value={other} onChange={setOther} />
      </Fold>
    </Sample>
  );
}

/**
 * These texts are translated once, as the module loads. They stay right only because the page
 * reloads when another language is chosen.
 */
const MODELS = { entries: [{ name: 'A4' }, { name: 'A5' }], heading: 'Ostrel PDF', ownHeading: t('Mes formats') };
const SHELF_TEXTS = { name: t('Nom'), save: label('save'), remove: label('clearGuides'), rename: t('Renommer') };

export function Shelf() {
  const [own, setOwn] = useState([{ name: 'Annexe' }]);
  // Gives a new list without the entry of that name. Saving uses it too, so a name already there
  // is replaced rather than doubled, and moves to the end: with Annexe and Plan, saving Annexe
  // gives Plan, Annexe. Renaming keeps the place instead, and finds its entry by identity, so
  // ShelfPicker must hand back the very object it was given.
  const without = (name: string) => own.filter(entry => entry.name !== name);
  return (
    <Sample names="ShelfPicker">
      <ShelfPicker
        label={label('properties')}
        entries={own}
        ready={MODELS}
        texts={SHELF_TEXTS}
        onPick={() => {}}
        onSave={name => setOwn([...without(name), { name }])}
        onDelete={({ name }) => setOwn(without(name))}
        onRename={(renamed, name) => setOwn(own.map(entry => (entry === renamed ? { name } : entry)))}
      />
    </Sample>
  );
}
