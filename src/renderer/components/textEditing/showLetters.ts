import { t } from '../../i18n';
import { showMessage } from '../kit/dialogs/prompts';

/** What was typed for a paragraph that is not found any more. It must not be missed, and can be pasted. */
export async function showLetters(letters: string) {
  await navigator.clipboard?.writeText(letters).catch(() => {});
  const told = t(
    'L’éditeur avancé s’est fermé, et ce texte n’est pas dans le document. Il est copié : collez-le à sa place (Ctrl+V).',
  );
  await showMessage({ title: t('Texte tapé après l’enregistrement'), message: `${told}\n\n${letters}` });
}
