// « Mes filigranes », from one workstation to another.
import { mergeWatermarks, parseWatermarksFile, watermarksFile } from '../../../../core/decorations/watermarksFile';
import { t } from '../../../i18n';
import type { Platform } from '../../../platform/platform';
import { watermarkTemplates } from '../../../state/decorations/watermarks';
import type { AppWindow } from '../../../window/appWindow';
import { saveMade } from '../../files/saving/writeMade';
import { askConfirm } from '../../kit/dialogs/prompts';
import { soundWatermarks } from './soundWatermarks';

const FILES = { name: t('Filigranes'), extensions: ['json'] };

/** What is to be said of it; nothing when the user has left it. */
type Outcome = Promise<string | undefined>;

export async function exportWatermarks(app: AppWindow): Outcome {
  const list = watermarkTemplates.load();
  if (list.length === 0) return t('Aucun filigrane enregistré à exporter.');
  const bytes = new TextEncoder().encode(watermarksFile(list));
  const where = await saveMade(app, bytes, 'Filigranes.json', FILES);
  return where ? t('{n} filigrane(s) exporté(s) : {where}', { n: list.length, where }) : undefined;
}

export async function importWatermarks(platform: Platform): Outcome {
  const [file] = await platform.pickFiles(t('Filigranes à importer'), [FILES], false);
  if (!file) return undefined;
  const received = await soundWatermarks(parseWatermarksFile(new TextDecoder().decode(file.bytes)));
  const n = received.length;
  if (n === 0) return t('Ce fichier ne contient aucun filigrane utilisable.');
  const isWanted = await askConfirm({
    title: t('Importer des filigranes'),
    message: [
      t('Importer {n} filigrane(s) ?', { n }),
      received.map(({ name }) => `• ${name}`).join('\n'),
      t('Ceux du même nom sont remplacés ; les autres sont gardés.'),
    ].join('\n\n'),
    confirm: t('Importer'),
  });
  if (!isWanted) return undefined;
  watermarkTemplates.change(current => mergeWatermarks(current, received));
  return t('{n} filigrane(s) importé(s) dans « Mes filigranes ».', { n });
}

export async function resetWatermarks(): Outcome {
  const n = watermarkTemplates.load().length;
  if (n === 0) return t('La liste ne contient déjà que les modèles prêts.');
  const isSure = await askConfirm({
    title: t('Réinitialiser les filigranes'),
    message: [
      t('Réinitialiser la liste des filigranes ?'),
      t(
        'Vos {n} filigrane(s) enregistré(s) seront supprimés ; seuls les modèles prêts resteront. Les filigranes déjà posés sur les documents ne changent pas.',
        { n },
      ),
    ].join('\n\n'),
    confirm: t('Réinitialiser'),
    loses: true,
  });
  if (!isSure) return undefined;
  watermarkTemplates.change(() => []);
  return t('Liste des filigranes réinitialisée : modèles prêts seulement.');
}
