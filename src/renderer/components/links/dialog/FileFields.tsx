/*
 * The fields for a link to another file: FilePath takes the path, typed or picked, and FileDetails
 * offers what depends on it. Neither keeps the path itself; both read it from the draft and send
 * partial changes to the owner. Picked and open files are written relative to the folder in files,
 * while typed text is passed on as it is.
 */
import { isLinkableFile, isSafeFilePath } from '../../../../core/document/addresses';
import type { TargetDraft } from '../../../../core/links/linkDraft';
import { relativeLinkPath } from '../../../../core/links/linkPaths';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import type { LinkFiles } from '../linkFiles';
import { useAnswer } from './useAnswer';

interface FileFieldsProps {
  draft: TargetDraft;
  onChange(change: Partial<TargetDraft>): void;
  files: LinkFiles;
}

export function FilePath({ draft, onChange, files }: FileFieldsProps) {
  const pick = async () => {
    // A failed pick is treated like a cancelled one: the path stays as it was.
    const location = await files.pick().catch(() => undefined);
    if (location) onChange({ path: relativeLinkPath(files.folder, location) });
  };
  return (
    <>
      <input
        aria-label={t('Ouvrir un autre fichier')}
        placeholder={t('annexes\\budget.pdf')}
        size={20}
        value={draft.path}
        onChange={event => onChange({ path: event.target.value })}
      />
      <Button onClick={pick}>{t('Choisir…')}</Button>
    </>
  );
}

/**
 * The list of open documents keeps an empty value, so it works as a menu: a choice fills the path
 * and the list falls back to its first entry, which itself does nothing.
 */
export function FileDetails({ draft, onChange, files }: FileFieldsProps) {
  // Until the answer is there the list is empty, and its row stays hidden.
  const open = useAnswer(files.openDocuments) ?? [];
  const { path, filePage } = draft;
  // Decides between the page field and the hint about other documents. Only the path is sent when
  // it changes, so a page number entered earlier stays in the draft while its field is hidden.
  const isPdf = isSafeFilePath(path);
  return (
    <>
      {open.length > 0 && (
        <Row>
          {t('ou un PDF ouvert')}
          <Select
            aria-label={t('PDF ouvert dans un autre onglet')}
            value=""
            options={[
              { value: '', label: t('— choisir —') },
              ...open.map(({ location, title }) => ({ value: location, label: title })),
            ]}
            onChange={location => location && onChange({ path: relativeLinkPath(files.folder, location) })}
          />
        </Row>
      )}
      {isPdf && (
        <Row>
          {t('à la page')}
          <NumberField
            aria-label={t('à la page')}
            size={5}
            min={1}
            value={filePage}
            onChange={filePage => onChange({ filePage })}
          />
          <span className="hint">{t('Chemin relatif au document : le lien suit si le dossier est copié.')}</span>
        </Row>
      )}
      {isLinkableFile(path) && !isPdf && (
        <p className="hint">
          {t(
            'Document : il s’ouvrira dans son application, après confirmation (types ouvrables : Options du volet Pièces jointes).',
          )}
        </p>
      )}
    </>
  );
}
