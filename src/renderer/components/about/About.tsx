import './About.css';
import { useState } from 'react';
import type { UpdateCheck } from '../../../bridge/updates';
import { VERSION } from '../../../shared/version';
import { locale, t } from '../../i18n';
import { baseTheme } from '../../look/theme';
import type { Platform } from '../../platform/platform';
import { themeState } from '../../state/frame/themes';
import { updater } from '../../state/updates';
import { useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { pressable } from '../kit/controls/buttonBar';
import { Trouble } from '../kit/controls/fields';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { Section } from '../kit/dialogs/Section';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { MarkdownNotes } from '../updates/MarkdownNotes';

const LOGO_ON_DARK = new URL('./maker-on-dark.svg', import.meta.url).href;
const LOGO_ON_LIGHT = new URL('./maker-on-light.svg', import.meta.url).href;

const EulaDialog = lateDialog(() => import('./EulaDialog'));

/** The page « À propos » of the File view. */
export default function About({ platform }: { platform: Platform }) {
  const [readsLicence, setReadsLicence] = useState(false);
  return (
    <div className="home-column about">
      <header>
        <MakerLogo />
        <div className="copyable">
          <h1>Ostrel PDF</h1>
          <p>
            {t('Version')} {VERSION}
          </p>
          <p>{t('Édité par VEXA Duzavevirare')}</p>
        </div>
      </header>
      <Section icon="turn" title={t('Mises à jour')}>
        {platform.updates ? <Updates platform={platform} /> : <p>{t('Non disponible sur cette plateforme.')}</p>}
      </Section>
      <Section icon="file" title={t('Contrat de licence')}>
        <Button onClick={() => setReadsLicence(true)}>{t('Lire le contrat de licence (CLUF)…')}</Button>
      </Section>
      {readsLicence && <EulaDialog onClose={() => setReadsLicence(false)} />}
    </div>
  );
}

function MakerLogo() {
  const { theme } = useSlice(themeState);
  const base = baseTheme(theme);
  const isDark = base === 'dark' || (base === 'system' && matchMedia('(prefers-color-scheme: dark)').matches);
  return <img src={isDark ? LOGO_ON_DARK : LOGO_ON_LIGHT} alt="VEXA Duzavevirare" draggable={false} />;
}

function Updates({ platform }: { platform: Platform }) {
  const [isChecking, setChecking] = useState(false);
  const [found, setFound] = useState<UpdateCheck>();
  const { trouble, attempt } = useAttempt();
  async function check() {
    setChecking(true);
    setFound(undefined);
    await attempt(async () => setFound(await platform.updates?.check()));
    setChecking(false);
  }
  return (
    <>
      <div className="about-check">
        <Button {...pressable(!isChecking, check)}>
          {isChecking ? t('Vérification…') : t('Vérifier les mises à jour')}
        </Button>
        <Trouble>{trouble}</Trouble>
        {found && <Found check={found} platform={platform} />}
      </div>
      {found?.latest && found.upToDate === false && found.notes && (
        <MarkdownNotes text={found.notes} platform={platform} />
      )}
    </>
  );
}

const LONG_DAY = new Intl.DateTimeFormat(locale, { dateStyle: 'long', timeZone: 'UTC' });

function Found({ check, platform }: { check: UpdateCheck; platform: Platform }) {
  const { latest, upToDate, date } = check;
  if (!latest) return <p role="status">{t('Aucune version publiée par le serveur pour l’instant.')}</p>;
  if (upToDate) {
    return (
      <p role="status" className="about-current">
        {t('Vous êtes à jour.')}
      </p>
    );
  }
  const published = date && !Number.isNaN(Date.parse(date)) && ` (${LONG_DAY.format(new Date(date))})`;
  return (
    <>
      <p role="status">
        {t('Version')} <strong>{latest}</strong> {t('disponible')}
        {published}.
      </p>
      {check.url && (
        <Button kind="primary" onClick={() => updater.install(platform, check)}>
          {t('Mettre à jour')}
        </Button>
      )}
    </>
  );
}
