/*
 * Asks for the PDF/A level of an archive copy, starting from the last one chosen. If the document
 * has attachments, that level is first raised to one that keeps them. The answer goes to onChoose;
 * this component makes no copy itself.
 */
import { useState } from 'react';
import { PDFA_LEVELS, type PdfALevel } from '../../../../core/metadata/standard';
import { t } from '../../../i18n';
import { storedPdfALevel } from '../../../state/standards/pdfaLevel';
import { RadioGroup } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

/**
 * The Record type demands a text for each level, so a new level won't compile without one. The
 * texts are translated once, when the module loads.
 */
const LEVEL_TEXT: Readonly<Record<PdfALevel, string>> = {
  '1b': t('PDF/A-1b — ancienne norme (PDF 1.4), pour un service qui l’exige : sans transparences ni calques'),
  '1a': t('PDF/A-1a — comme 1b, et document balisé, langue précisée'),
  '2b': t('PDF/A-2b — apparence fidèle (archivage courant, recommandé)'),
  '2u': t('PDF/A-2u — et texte Unicode (recherche et copie sûres)'),
  '2a': t('PDF/A-2a — et document balisé, langue précisée (accessible)'),
  '3b': t('PDF/A-3b — comme 2b, pièces jointes de tout type gardées'),
  '3u': t('PDF/A-3u — comme 2u, pièces jointes gardées'),
  '3a': t('PDF/A-3a — comme 2a, pièces jointes gardées'),
  4: t('PDF/A-4 — norme la plus récente (PDF 2.0)'),
  '4f': t('PDF/A-4f — comme PDF/A-4, pièces jointes de tout type gardées'),
};

/** The nearest level that keeps files of any kind: without its file, an electronic invoice is none any more. */
const keepingFiles = (level: PdfALevel) => (level === '4' ? '4f' : level.replace(/^[12]/, '3')) as PdfALevel;

interface PdfALevelDialogProps {
  hasAttachments: boolean;
  onChoose(level: PdfALevel): void;
  onClose(): void;
}

/** How strict the copy for the archive is to be. What the user chooses is remembered. */
export function PdfALevelDialog({ hasAttachments, onChoose, onClose }: PdfALevelDialogProps) {
  // Worked out once, at the first drawing, so that choose can compare with it later. With
  // attachments 2u becomes 3u and 4 becomes 4f, while 3b stays. The user can still pick a level
  // that keeps no files.
  const [proposed] = useState(() => {
    const last = storedPdfALevel.load();
    return hasAttachments ? keepingFiles(last) : last;
  });
  const [level, setLevel] = useState(proposed);
  const question = t('Niveau de conformité de la copie d’archivage :');
  function choose() {
    // Only a departure from the proposal is stored. If 2b was remembered and attachments made it
    // 3b, accepting 3b leaves 2b for the next document without attachments.
    if (level !== proposed) storedPdfALevel.save(level);
    onChoose(level);
  }
  return (
    <Dialog
      title={t('Copie PDF/A')}
      size="medium"
      onClose={onClose}
      answer={{ label: t('Créer la copie'), give: choose, autoFocus: true }}
    >
      <p aria-hidden>{question}</p>
      <RadioGroup
        label={question}
        value={level}
        options={PDFA_LEVELS.map(value => ({ value, label: LEVEL_TEXT[value] }))}
        onChange={setLevel}
      />
      <p className="hint">
        {t(
          'Les niveaux « a » balisent le document (structure lue par les lecteurs d’écran) et précisent sa langue, reconnue à son texte si elle manque.',
        )}
      </p>
    </Dialog>
  );
}
