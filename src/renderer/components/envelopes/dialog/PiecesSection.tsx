/*
 * Shows which pieces go into the envelope or portfolio, and lets each have its own password and
 * column values. The form belongs to the caller: nothing is stored here, and edits go up through
 * onChange, either as a partial form or as a function of the current one. Passwords and values are
 * kept in maps by piece id, with DOCUMENT as the key of the open document. Adding is only asked
 * for here, through onAdd; the files come back later as part of the form. A portfolio gets more
 * choices below the list: cover, conversion, folders and layout.
 */
import { memo, useCallback, useMemo } from 'react';
import type { PortfolioField } from '../../../../core/attachments/portfolio';
import { type ChosenFile, withFreeNames } from '../../../../core/envelopes/chosenFiles';
import type { TypedValues } from '../../../../core/envelopes/typedValues';
import { t } from '../../../i18n';
import { useProfiles } from '../../../state/creationProfiles/profiles';
import { pathText } from '../../attachments/portfolio/cellText';
import { PortfolioLayoutEditor } from '../../attachments/portfolio/PortfolioLayoutEditor';
import { Button, IconButton } from '../../kit/controls/Button';
import { Fold } from '../../kit/controls/Fold';
import { Checkbox, Row, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { sizeText } from '../../kit/sizeText';
import {
  columnsOf,
  DOCUMENT,
  type EnvelopeForm,
  type FormChange,
  hasFolders,
  type JoinedDocument,
  layoutOf,
  takesPassword,
} from './envelopeForm';

const COVERS = [
  { value: 'generated' as const, label: t('page faite par Ostrel PDF (objet, message, liste des fichiers)') },
  { value: 'firstFile' as const, label: t('première page du premier PDF') },
];

/**
 * `document` is the open document whether it is joined or not; the form's `joinsDocument` says
 * whether it goes in. A FormChange may be a partial form or a function that returns one, and both
 * are used below.
 */
interface PiecesSectionProps {
  title: string;
  form: EnvelopeForm;
  document: JoinedDocument | undefined;
  onChange(change: FormChange): void;
  onAdd(from: 'files' | 'folder'): void;
}

export function PiecesSection({ title, form, document, onChange, onAdd }: PiecesSectionProps) {
  const { kind, files, joinsDocument, ownPasswords, values, tree } = form;
  const isPortfolio = kind === 'portfolio';
  // Undefined when the box is unticked, which also takes away the document's password field, its
  // columns and its claim on a file name. What was typed under DOCUMENT stays in the form and
  // shows again when the box is ticked.
  const joined = joinsDocument ? document : undefined;
  const columns = columnsOf(form);
  // True as soon as one piece can take a password of its own, so the hint about such passwords
  // appears only when there is a field to type one in.
  const canLock = (!!joined && !joined.isLocked) || files.some(takesPassword);
  // Counts the added files and leaves out the joined document, as does the number beside it: files
  // of 1000 and 500 bytes give 1500.
  const size = useMemo(() => files.reduce((all, { bytes }) => all + bytes.length, 0), [files]);
  // The names shown must be free of duplicates, and the joined document counts among them. It is
  // put first, then sliced off again because it has its own block above: with it, three names go
  // in and two come out for two files. Two files called Annexe.txt show as Annexe.txt and Annexe
  // (2).txt. The form keeps the names as they were read. Folders are taken into account only for a
  // portfolio that has real ones.
  const named = useMemo(() => {
    const first = joined ? [{ name: joined.name, folder: undefined }] : [];
    return withFreeNames([...first, ...files], isPortfolio && tree).slice(first.length) as ChosenFile[];
  }, [files, joined, isPortfolio, tree]);

  // The change is a function of the current form, so it merges into the latest maps and not into
  // those of the last render. It also keeps this callback the same between renders for as long as
  // onChange is, which the memo of PieceRow relies on. An empty password is a real change, hence
  // the test against undefined. Values merge by column: {a: '1'} and then {b: '2'} leave both.
  // Removing a file leaves its password and values behind under its id, which no later piece
  // shares.
  const change = useCallback(
    (id: string, { password, value, isRemoved }: PieceChange) =>
      onChange(({ files, ownPasswords, values }) => ({
        ...(isRemoved && { files: files.filter(file => file.id !== id) }),
        ...(password !== undefined && { ownPasswords: { ...ownPasswords, [id]: password } }),
        ...(value && { values: { ...values, [id]: { ...values[id], ...value } } }),
      })),
    [onChange],
  );

  return (
    <Section icon="attach" title={title}>
      {document && (
        <div className="envelope-document">
          <Checkbox
            label={t('Joindre le document ouvert ({name}), tel qu’il est à l’écran', { name: document.name })}
            checked={joinsDocument}
            onChange={joinsDocument => onChange({ joinsDocument })}
          />
          {joined && (
            <div className="choice-details">
              {joined.isLocked ? (
                <p className="hint">{t('Il garde sa propre protection.')}</p>
              ) : (
                <OwnPassword
                  label={t('Mot de passe propre à cette pièce')}
                  value={ownPasswords[DOCUMENT]}
                  onChange={password => change(DOCUMENT, { password })}
                />
              )}
              <Columns
                name={joined.name}
                columns={columns}
                values={values[DOCUMENT]}
                onChange={value => change(DOCUMENT, { value })}
              />
            </div>
          )}
        </div>
      )}
      <Row>
        <Button icon="add" onClick={() => onAdd('files')}>
          {t('Ajouter des fichiers…')}
        </Button>
        {isPortfolio && (
          <Button
            title={t(
              'Tous les fichiers du dossier et de ses sous-dossiers ; chacun garde son sous-dossier (colonne Dossier).',
            )}
            onClick={() => onAdd('folder')}
          >
            {t('Ajouter un dossier…')}
          </Button>
        )}
        {files.length > 0 && (
          <span className="hint">{t('{n} fichier(s), {size}', { n: files.length, size: sizeText(size) })}</span>
        )}
      </Row>
      {named.length ? (
        <ul className="envelope-pieces">
          {named.map(file => (
            <PieceRow
              key={file.id}
              file={file}
              columns={columns}
              password={ownPasswords[file.id]}
              values={values[file.id]}
              onChange={change}
            />
          ))}
        </ul>
      ) : (
        <p className="envelope-pieces hint">{t('Aucun fichier choisi')}</p>
      )}
      {canLock && (
        <p className="hint">
          {t(
            'Mot de passe propre à un PDF joint : la pièce le demande à son ouverture, en plus du mot de passe de l’enveloppe ; communiquez-le à part.',
          )}
        </p>
      )}
      {isPortfolio && <PortfolioChoices form={form} document={joined} onChange={onChange} />}
    </Section>
  );
}

/**
 * A field left out means no change. The rows send one of the three at a time, but `change` would
 * apply several together.
 */
interface PieceChange {
  password?: string;
  value?: TypedValues;
  isRemoved?: boolean;
}

/**
 * onChange takes the id first, so that one function serves all rows. A closure made for each row
 * would be new at every render and defeat the memo.
 */
interface PieceRowProps {
  file: ChosenFile;
  columns: readonly PortfolioField[];
  password: string | undefined;
  values: TypedValues | undefined;
  onChange(id: string, change: PieceChange): void;
}

/**
 * Memoised because a list may be long and each keystroke changes the form. Typing in one row
 * replaces the password or values of that row alone; the others are skipped as long as their props
 * keep their identity.
 */
const PieceRow = memo(function PieceRow({ file, columns, password, values, onChange }: PieceRowProps) {
  const { id, name, folder, bytes } = file;
  // The subfolder is part of the visible text: a file in 2025/Mars shows as 2025 › Mars › a
  // (2).txt. The tooltip and the labels of the fields use the name alone.
  const path = folder ? `${pathText(folder)} › ${name}` : name;
  return (
    <li>
      <span className="envelope-piece" title={name}>
        {path}
      </span>
      <span className="hint">{sizeText(bytes.length)}</span>
      {file.isLocked && <span className="hint">{t('Il garde sa propre protection.')}</span>}
      {takesPassword(file) && (
        <OwnPassword
          label={t('Mot de passe propre à {name}', { name })}
          value={password}
          onChange={password => onChange(id, { password })}
        />
      )}
      <IconButton icon="delete" label={t('Retirer cette pièce')} onClick={() => onChange(id, { isRemoved: true })} />
      <Columns name={name} columns={columns} values={values} onChange={value => onChange(id, { value })} />
    </li>
  );
});

/**
 * `value` is undefined until something has been typed for this piece.
 */
interface OwnPasswordProps {
  label: string;
  value: string | undefined;
  onChange(password: string): void;
}

/**
 * The default '' keeps the input controlled from its first render. With undefined React would
 * treat it as uncontrolled, then warn at the first character.
 */
const OwnPassword = ({ label, value = '', onChange }: OwnPasswordProps) => (
  <input
    type="password"
    autoComplete="off"
    aria-label={label}
    placeholder={t('Mot de passe propre (facultatif)')}
    value={value}
    onChange={({ target }) => onChange(target.value)}
  />
);

/**
 * onChange hands over just the column that was edited, not the whole row of values; the caller has
 * to merge it.
 */
interface ColumnsProps {
  name: string;
  columns: readonly PortfolioField[];
  values: TypedValues | undefined;
  onChange(value: TypedValues): void;
}

/**
 * Gives false, which React draws as nothing, when there are no columns. A date is passed on as the
 * text typed: the format in the placeholder is not checked here.
 */
const Columns = ({ name, columns, values, onChange }: ColumnsProps) =>
  columns.length > 0 && (
    <Row className="envelope-values">
      {columns.map(({ key, kind, label }) => (
        <input
          key={key}
          type="text"
          aria-label={t('{label} de {name}', { label, name })}
          placeholder={kind === 'date' ? `${label} (${t('JJ/MM/AAAA')})` : label}
          value={values?.[key] ?? ''}
          onChange={({ target }) => onChange({ [key]: target.value })}
        />
      ))}
    </Row>
  );

/**
 * Each choice goes up at once as a partial form. The profile is asked for only while conversion is
 * on. If the form's profile is no longer in the list, the first one is displayed, but the form
 * keeps its old id until the user picks another. The choice of real folders appears only when
 * hasFolders finds some.
 */
function PortfolioChoices({ form, document, onChange }: Pick<PiecesSectionProps, 'form' | 'document' | 'onChange'>) {
  const { cover, converts, profileId, tree, files } = form;
  const profiles = useProfiles();
  // Writes the same path as the rows do, so that a file can be recognised in the layout editor.
  // The id is what identifies it there.
  const label = ({ folder, name }: ChosenFile) => (folder ? `${pathText(folder)} › ${name}` : name);
  return (
    <>
      <Select label={t('Couverture')} value={cover} options={COVERS} onChange={cover => onChange({ cover })} />
      <Checkbox
        label={t('Convertir les fichiers non PDF en PDF à l’ajout')}
        title={t(
          'Word, Excel, PowerPoint, images, pages web… convertis avec les convertisseurs du logiciel ; un fichier qui ne se convertit pas est gardé tel quel.',
        )}
        checked={converts}
        onChange={converts => onChange({ converts })}
      />
      {converts && (
        <Select
          label={t('Profil de création')}
          value={(profiles.find(({ id }) => id === profileId) ?? profiles[0])?.id}
          options={profiles.map(({ id, name }) => ({ value: id, label: name }))}
          onChange={profileId => profileId && onChange({ profileId })}
        />
      )}
      {hasFolders(form) && (
        <Checkbox
          label={t('Ranger les fichiers dans de vrais dossiers (norme PDF)')}
          title={t('Sans cette case : un seul niveau, le sous-dossier de chaque fichier dans la colonne Dossier.')}
          checked={tree}
          onChange={tree => onChange({ tree })}
        />
      )}
      <Fold title={t('Ouverture, colonnes et tri')}>
        <div className="envelope-layout">
          <PortfolioLayoutEditor
            layout={layoutOf(form)}
            files={[
              ...(document ? [{ id: DOCUMENT, label: document.name }] : []),
              ...files.map(file => ({ id: file.id, label: label(file) })),
            ]}
            onChange={layout => onChange({ layout })}
          />
          {columnsOf(form).length > 0 && (
            <p className="hint">{t('Valeurs des colonnes personnalisées : à saisir à côté de chaque pièce.')}</p>
          )}
        </div>
      </Fold>
    </>
  );
}
