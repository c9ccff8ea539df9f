// Protection settings, from one workstation to the others.
import { MOST_SETTINGS_BYTES } from '../../../core/protectionSettings/format';
import {
  type ProtectionSettings,
  parseProtectionSettings,
  settingsFile,
  settingsSummary,
} from '../../../core/protectionSettings/protectionSettings';
import type { SigningSource } from '../../../core/signing/request';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { AppWindow } from '../../window/appWindow';
import { saveMade } from '../files/saving/writeMade';
import { askConfirm } from '../kit/dialogs/prompts';
import { applyProtectionSettings, currentProtectionSettings } from './applySettings';
import { newIdentities } from './checkServer';
import { signatureText } from './signatureText';

const FILES = { name: t('Paramètres de protection'), extensions: ['json'] };

/** What is to be said of it; nothing when the user has left it. */
type Outcome = Promise<string | undefined>;

/** `signer` has a name for what is said afterwards. */
export async function exportSettings(app: AppWindow, signer?: SigningSource & { name: string }): Outcome {
  const settings = await currentProtectionSettings(app.platform);
  const plain = new TextEncoder().encode(settingsFile(settings));
  const file = signer ? await app.platform.signing.settings.sign(plain, signer) : plain;
  if (!(await saveMade(app, file, t('Paramètres de protection.json'), FILES))) return undefined;
  return [
    t('Exporté : {x}. Ni mot de passe ni clé privée dans ce fichier.', {
      x: settingsSummary(settings).join(', ') || t('aucun réglage'),
    }),
    signer && t('Fichier signé ({name}).', { name: signer.name }),
    file.length > MOST_SETTINGS_BYTES &&
      t(
        'Ce fichier dépasse 5 Mo : il s’importe à la main, mais aucun poste ne le prendra sur un serveur. Allégez les fonds des enveloppes et les filigranes.',
      ),
  ]
    .filter(Boolean)
    .join(' ');
}

const MOST_NAMES = 10;

/** Whoever uses these plans gives his documents to these people. */
function recipientsLine({ protectionPlans = [] }: ProtectionSettings): string[] {
  const recipients = protectionPlans.flatMap(({ certificates }) => certificates?.recipients ?? []);
  const names = [...new Set(recipients.map(({ name }) => name))];
  if (!names.length) return [];
  const others = names.splice(MOST_NAMES).length;
  if (others) names.push(t('… et {n} autre(s)', { n: others }));
  return [
    t('plans qui chiffrent pour : {join} (noms donnés par le fichier, non vérifiés)', { join: names.join(', ') }),
  ];
}

export async function importSettings({ platform }: AppWindow): Outcome {
  const [file] = await platform.pickFiles(t('Paramètres de protection'), [FILES], false);
  if (!file) return undefined;
  const check = await platform.signing.settings.read(file.bytes);
  const sig = signatureText(check);
  if (check.signature && !check.signature.valid) return t('Import refusé : {x}.', { x: sig });
  const settings = parseProtectionSettings(check.json);
  const summary = settingsSummary(settings);
  if (!summary.length) return t('Ce fichier ne contient aucun réglage.');
  const isWanted = await askConfirm({
    title: t('Importer des réglages'),
    message: t(
      'Importer ces réglages ({sig}) ?\n\n• {join}\n\nLes éléments du même nom sont remplacés ; les autres sont gardés.',
      { sig, join: [...summary, ...recipientsLine(settings)].join('\n• ') },
    ),
    confirm: t('Importer'),
  });
  if (!isWanted) return undefined;
  let added: number;
  try {
    added = await applyProtectionSettings(platform, settings, file.bytes);
  } catch (error) {
    return t(
      'Import incomplet. {x} Ce qui a déjà été importé reste. Supprimez des plans, apparences, filigranes ou enveloppes inutiles, puis importez de nouveau ce fichier.',
      { x: describeLoadError(error) },
    );
  }
  return t('Importé : {join}{x}.', {
    join: summary.join(', '),
    x: settings.approved?.length ? newIdentities(added) : '',
  });
}
