/*
 * Asks for a web address or an HTML file on disk, with the options for its conversion, and hands a
 * source, a file name and the options to the caller, which does the converting. The options start
 * from the stored ones, and both groups of fields change them through `change`. A picked file goes
 * before the address, whose field is disabled as long as the file is there.
 */
import { useState } from 'react';
import type { PlatformFile } from '../../../../bridge/documents';
import { WEB_SHEET_DEFAULTS, type WebPdfOptions, type WebSource } from '../../../../core/creation/webPages';
import { t } from '../../../i18n';
import { formatMeasure } from '../../../state/viewer/viewAids';
import { loadWebOptions, saveWebOptions, storedOptions } from '../../../state/webPdf';
import { Button } from '../../kit/controls/Button';
import { Field, Row } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { LinkFields } from './LinkFields';
import { SheetFields } from './SheetFields';

interface WebPdfDialogProps {
  pickHtml(): Promise<PlatformFile | null>;
  /** Closes the dialog once it begins. */
  onCreate(source: WebSource, name: string, options: WebPdfOptions): void;
  onClose(): void;
}

/** What a page of the web, or of the workstation, is made into. */
export function WebPdfDialog({ pickHtml, onCreate, onClose }: WebPdfDialogProps) {
  const [address, setAddress] = useState('https://');
  const [file, setFile] = useState<{ name: string; path: string } | null>(null);
  const [options, setOptions] = useState(loadWebOptions);
  const [trouble, setTrouble] = useState('');
  // Merges the changed keys into the rest. A key given as undefined overwrites too, which is how
  // the turn to landscape is switched off.
  const change = (changed: WebPdfOptions) => setOptions({ ...options, ...changed });

  async function choose() {
    const picked = await pickHtml();
    // Covers a cancelled choice as well as a file without a location: the source is handed over as
    // a path, not as bytes.
    if (!picked?.location) return;
    setTrouble('');
    setFile({ name: picked.name, path: picked.location });
  }
  // Only the layout of the sheets goes back to its defaults, the choice of links is carried over.
  // The object is replaced and not merged, so a key that the defaults don't have is dropped.
  function reset() {
    const { levels, sameSite, maxPages } = options;
    setOptions({ ...WEB_SHEET_DEFAULTS, levels, sameSite, maxPages });
  }
  function create() {
    // The same options are stored and handed over. They are stored before the address is checked,
    // so they are kept even if it is refused.
    const chosen = storedOptions(options);
    saveWebOptions(chosen);
    // The last extension gives way to '.pdf', which is appended if there is none: 'a.b.html'
    // becomes 'a.b.pdf', and 'page' becomes 'page.pdf'.
    if (file) return onCreate({ kind: 'file', path: file.path }, file.name.replace(/(\.[^.]*)?$/, '.pdf'), chosen);
    // An address may have been pasted behind what stood there.
    const typed = address.trim().replace(/^https?:\/\/(?=https?:\/\/)/i, '');
    if (!URL.canParse(typed)) return setTrouble(t('Adresse incorrecte (exemple : https://www.exemple.fr).'));
    const { protocol, href, hostname } = new URL(typed);
    if (!/^https?:$/.test(protocol)) return setTrouble(t('Adresse web attendue (http:// ou https://).'));
    onCreate({ kind: 'url', url: href }, `${hostname}.pdf`, chosen);
  }

  return (
    <Dialog
      title={t('Créer un PDF depuis une page web')}
      onClose={onClose}
      answer={{ label: t('Créer'), give: create }}
      aside={
        <Button
          title={t('Portrait, marges de {length}, adapté à la largeur de la feuille, coupé en pages', {
            length: formatMeasure(10, 'mm'),
          })}
          onClick={reset}
        >
          {t('Par défaut')}
        </Button>
      }
    >
      <Field label={t('Adresse de la page')} error={trouble}>
        <input
          type="text"
          inputMode="url"
          autoFocus
          disabled={!!file}
          aria-invalid={!!trouble}
          value={address}
          onChange={({ target }) => {
            setTrouble('');
            setAddress(target.value);
          }}
        />
      </Field>
      <Row>
        <span>{t('ou')}</span>
        <Button onClick={choose}>{t('Fichier HTML du poste…')}</Button>
        {file && (
          <>
            <span>{file.name}</span>
            <Button kind="plain" onClick={() => setFile(null)}>
              {t('Retirer')}
            </Button>
          </>
        )}
      </Row>
      <LinkFields options={options} onChange={change} />
      <SheetFields options={options} onChange={change} />
      <p className="hint">
        {t('La page est chargée depuis Internet par le moteur intégré, comme dans un navigateur.')}
      </p>
    </Dialog>
  );
}
