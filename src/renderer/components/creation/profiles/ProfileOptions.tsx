/*
 * Shows the creation profiles in the options and lets the user choose the default one, copy,
 * change, add or delete. The default profile and the user's own come from stored state, read
 * through hooks, so a change there renders the section again. What is being edited is local state
 * and is stored only when the dialog saves it. Failures of choosing and deleting are shown below
 * the buttons, those of saving in the dialog.
 */
import { useState } from 'react';
import { allProfiles, BUILTIN_PROFILES, defaultProfile } from '../../../../core/creationProfiles/builtinProfiles';
import type { CreationProfile } from '../../../../core/creationProfiles/profile';
import { newId } from '../../../../shared/newId';
import { t } from '../../../i18n';
import { profileSettings } from '../../../state/creationProfiles/nextProfile';
import { deleteProfile, keepProfile, ownProfiles, setDefaultProfile } from '../../../state/creationProfiles/profiles';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Row, Select, Trouble } from '../../kit/controls/fields';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { askConfirm } from '../../kit/dialogs/prompts';
import { Section } from '../../kit/dialogs/Section';
import { useAttempt } from '../../kit/dialogs/useAttempt';

/**
 * The dialog has its own import, so its code is not needed just to show the options.
 */
const ProfileDialog = lateDialog(() => import('./ProfileDialog'));

/**
 * The new id keeps the copy apart from its model, so saving it doesn't replace that one. `builtin`
 * is set to false because the model may be a built-in profile, and only the user's own can be
 * changed or deleted here.
 */
const copyOf = (profile: CreationProfile, name: string): CreationProfile => ({
  ...profile,
  id: newId('perso-'),
  name,
  builtin: false,
});

/** The list shows and sets the default profile; the buttons act on that one. */
export function ProfileOptions() {
  const { platform } = useAppWindow();
  const { defaultId } = profileSettings.useValue();
  // The list and the current profile are worked out from this same pair, so the two agree within a
  // render.
  const store = { custom: ownProfiles.useEntries(), defaultId };
  const current = defaultProfile(store);
  const { id, name, builtin } = current;
  // Also tells whether the dialog is open: undefined means closed. A copy put here is not in the
  // list yet, and closing without saving drops it.
  const [edited, setEdited] = useState<CreationProfile>();
  const { trouble, attempt } = useAttempt();

  // Runs inside `attempt`, so a failed deletion is told below the buttons. The button is only
  // there for a profile of the user's own.
  async function remove() {
    const agrees = await askConfirm({
      title: t('Supprimer le profil'),
      message: t('Supprimer le profil de création « {name} » ?', { name }),
      confirm: t('Supprimer'),
      loses: true,
    });
    if (agrees) await deleteProfile(current);
  }

  return (
    <>
      <Section icon="badge" title={t('Création de PDF')}>
        <p className="hint">
          {t(
            'Profil appliqué à chaque PDF créé : à partir d’un fichier, d’images, d’Office, d’une page web, du presse-papiers ou d’une numérisation.',
          )}
        </p>
        <Row>
          <Select
            aria-label={t('Profil par défaut')}
            value={id}
            options={allProfiles(store).map(({ id, name, builtin }) => ({
              value: id,
              label: builtin ? name : t('{name} (personnel)', { name }),
            }))}
            onChange={id => attempt(() => setDefaultProfile(id))}
          />
          <Button onClick={() => setEdited(builtin ? copyOf(current, t('{name} (copie)', { name })) : current)}>
            {builtin ? t('Copier pour modifier…') : t('Modifier…')}
          </Button>
          <Button onClick={() => setEdited(copyOf(BUILTIN_PROFILES[0], t('Nouveau profil')))}>{t('Nouveau…')}</Button>
          {!builtin && <Button onClick={() => attempt(remove)}>{t('Supprimer')}</Button>}
        </Row>
        <Trouble>{trouble}</Trouble>
      </Section>
      {edited && (
        <ProfileDialog
          profile={edited}
          keepSecurity={platform.profileSecurity.keep}
          onSave={async profile => {
            // Storing comes first: if it fails, the next line isn't reached and the dialog stays
            // open with the edits.
            await keepProfile(profile);
            setEdited(undefined);
          }}
          onClose={() => setEdited(undefined)}
        />
      )}
    </>
  );
}
