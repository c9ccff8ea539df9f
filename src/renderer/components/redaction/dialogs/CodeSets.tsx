import { useRef, useState } from 'react';
import {
  type CodeSet,
  codeSetName,
  parseCodeSets,
  type ReasonCode,
  renameCodeSet,
} from '../../../../core/redaction/codeSets';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { Button, IconButton } from '../../kit/controls/Button';
import { Checkbox, Field, Row, Select } from '../../kit/controls/fields';
import { askConfirm, askText } from '../../kit/dialogs/prompts';
import { Section } from '../../kit/dialogs/Section';
import { onEnter } from '../../kit/keys/onEnter';
import { changeCodeSets, useCodeSets } from './storedCodes';

export interface CodeFiles {
  /** Gives the text of a file that the user chooses, or null. */
  onImport(): Promise<string | null>;
  /** Gives where they were saved, or null. */
  onExport(sets: readonly CodeSet[]): Promise<string | null>;
}

interface CodeSetsProps extends CodeFiles {
  hasZone: boolean;
  /** The chosen codes as one text. */
  onWrite(text: string, target: 'all' | 'zone'): void;
}

const indexIn = (sets: readonly CodeSet[], name: string) => sets.findIndex(set => set.name === name);

const NO_CODE: ReasonCode = { code: '', label: '' };

/** The sets of reason codes. What is changed in them is kept at once, whatever becomes of the dialog. */
export function CodeSets({ hasZone, onWrite, onImport, onExport }: CodeSetsProps) {
  const sets = useCodeSets();
  const [shown, setShown] = useState('');
  const [ticked, setTicked] = useState<ReadonlySet<string>>(new Set());
  const [added, setAdded] = useState(NO_CODE);
  const [message, setMessage] = useState('');
  // Another tab may have removed it.
  const current = Math.max(0, indexIn(sets, shown));
  const set = sets[current] as CodeSet;
  const isOwn = current > 0;
  const list = useRef<HTMLUListElement>(null);
  const codeField = useRef<HTMLInputElement>(null);

  function show(name: string) {
    setShown(name);
    setTicked(new Set());
  }
  /** Says what goes wrong here: the status bar lies under the veil. */
  async function attempt(action: () => unknown) {
    setMessage('');
    try {
      await action();
    } catch (error) {
      setMessage(describeLoadError(error));
    }
  }

  async function create() {
    const question = { title: t('Nouveau jeu de codes'), label: t('Nom du nouveau jeu de codes :') };
    const name = codeSetName((await askText({ ...question, value: t('Mes codes') })) ?? '');
    if (!name) return;
    changeCodeSets(sets => renameCodeSet([...sets, { name: '', codes: [] }], sets.length, name));
    show(name);
  }
  async function rename() {
    const question = { title: t('Renommer le jeu de codes'), label: t('Nouveau nom du jeu de codes :') };
    const name = await askText({ ...question, value: set.name });
    if (name === null) return;
    changeCodeSets(sets => renameCodeSet(sets, indexIn(sets, set.name), name));
    setShown(codeSetName(name));
  }
  async function remove() {
    const { name } = set;
    const isSure = await askConfirm({
      title: t('Supprimer le jeu de codes'),
      message: t('Supprimer le jeu de codes « {name} » ?', { name }),
      confirm: t('Supprimer'),
    });
    if (!isSure) return;
    changeCodeSets(sets => sets.filter(other => other.name !== name));
    show('');
  }
  async function takeFile() {
    const text = await onImport();
    if (text === null) return;
    const imported = parseCodeSets(text);
    const names = new Set(imported.map(({ name }) => name));
    changeCodeSets(sets => [...sets.filter(({ name }, index) => index === 0 || !names.has(name)), ...imported]);
    show(imported[0]?.name ?? '');
    const { length } = imported;
    setMessage(t('{length} jeu(x) de codes importé(s).', { length }));
  }
  async function saveFile() {
    const location = await onExport(sets.slice(1));
    if (location) setMessage(t('Jeux de codes exportés : {location}', { location }));
  }

  const changeCodes = (change: (codes: readonly ReasonCode[]) => readonly ReasonCode[]) =>
    changeCodeSets(sets =>
      sets.map(other => (other.name === set.name ? { ...other, codes: change(other.codes) } : other)),
    );
  const code = added.code.trim();
  function add() {
    if (!code) return;
    changeCodes(codes => [...codes.filter(other => other.code !== code), { code, label: added.label.trim() }]);
    setAdded(NO_CODE);
    codeField.current?.focus();
    requestAnimationFrame(() => list.current?.lastElementChild?.scrollIntoView({ block: 'nearest' }));
  }
  function tick(code: string, isOn: boolean) {
    const next = new Set(ticked);
    if (isOn) next.add(code);
    else next.delete(code);
    setTicked(next);
    // Without a zone, they can only be meant for all.
    if (!hasZone) onWrite(textOf(next), 'all');
  }
  const textOf = (codes: ReadonlySet<string>) =>
    set.codes.flatMap(({ code }) => (codes.has(code) ? code : [])).join(', ');
  const write = (label: string, target: 'all' | 'zone') => (
    <Button disabled={ticked.size === 0} onClick={() => onWrite(textOf(ticked), target)}>
      {label}
    </Button>
  );

  return (
    <Section icon="redact" title={t('Codes de biffure')}>
      <Select
        aria-label={t('Codes de biffure')}
        value={current}
        options={sets.map(({ name }, index) => ({ value: index, label: name }))}
        onChange={index => show(sets[index]?.name ?? '')}
      />
      <Row>
        <Button onClick={() => attempt(create)}>{t('Nouveau jeu…')}</Button>
        {isOwn && <Button onClick={() => attempt(rename)}>{t('Renommer ce jeu…')}</Button>}
        {isOwn && <Button onClick={() => attempt(remove)}>{t('Supprimer ce jeu')}</Button>}
        <Button onClick={() => attempt(takeFile)}>{t('Importer…')}</Button>
        <Button disabled={sets.length < 2} onClick={() => attempt(saveFile)}>
          {t('Exporter…')}
        </Button>
      </Row>
      <ul ref={list} className="reason-codes">
        {set.codes.map(({ code, label }) => (
          <li key={code}>
            <Checkbox
              label={
                <>
                  <b>{code}</b>
                  {label && ` — ${label}`}
                </>
              }
              checked={ticked.has(code)}
              onChange={isOn => tick(code, isOn)}
            />
            {isOwn && (
              <IconButton
                icon="dismiss"
                label={t('Retirer ce code')}
                onClick={() => attempt(() => changeCodes(codes => codes.filter(other => other.code !== code)))}
              />
            )}
          </li>
        ))}
        {set.codes.length === 0 && <li className="hint">{t('Aucun code : ajoutez-en ci-dessous.')}</li>}
      </ul>
      {isOwn && (
        <Row className="new-code">
          <Field label={t('Code (texte écrit sur le cache)')}>
            <input
              ref={codeField}
              type="text"
              value={added.code}
              maxLength={120}
              onChange={({ target }) => setAdded({ ...added, code: target.value })}
              onKeyDown={onEnter(() => attempt(add))}
            />
          </Field>
          <Field label={t('Explication')}>
            <input
              type="text"
              value={added.label}
              maxLength={300}
              onChange={({ target }) => setAdded({ ...added, label: target.value })}
              onKeyDown={onEnter(() => attempt(add))}
            />
          </Field>
          <Button disabled={!code} onClick={() => attempt(add)}>
            {t('Ajouter')}
          </Button>
        </Row>
      )}
      <Row>
        {write(t('Texte de toutes les zones'), 'all')}
        {hasZone && write(t('Texte de la zone sélectionnée'), 'zone')}
      </Row>
      <p className="hint">
        {t(
          'Plusieurs codes cochés s’écrivent ensemble, séparés par des virgules. Le texte est écrit sur le cache, dans la police choisie (police standard du PDF).',
        )}
      </p>
      <p role="status" className="copyable" hidden={!message}>
        {message}
      </p>
    </Section>
  );
}
