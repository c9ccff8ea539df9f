import { t } from '../i18n';

interface Search {
  text: string;
  forward: boolean;
  /** The next hit of the same text. */
  again: boolean;
}

const byId = (id: string) => document.getElementById(id) as HTMLElement;

/** The bar over the manual, closed to its magnifier at first. An empty text ends the search. */
export function followFindBar(find: (search: Search) => void, leave: () => void) {
  const bar = byId('find');
  const field = byId('text') as HTMLInputElement;
  const count = byId('count');
  let searched = '';

  function search(forward: boolean) {
    const text = field.value;
    find({ text, forward: forward || !text, again: !!text && text === searched });
    searched = text;
    if (!text) count.textContent = '';
  }
  function open() {
    bar.classList.add('open');
    field.focus();
    field.select();
  }
  function close() {
    bar.classList.remove('open');
    searched = '';
    count.textContent = '';
    find({ text: '', forward: true, again: false });
    leave();
  }
  function label(id: string, title: string, name: string, press: () => void) {
    const button = byId(id);
    button.title = title;
    button.ariaLabel = name;
    button.onclick = press;
  }

  const isOpen = () => bar.classList.contains('open');

  label('toggle', t('Rechercher dans le manuel (Ctrl+F)'), t('Rechercher dans le manuel'), () =>
    isOpen() ? close() : open(),
  );
  label('previous', t('Résultat précédent (Maj+Entrée)'), t('Résultat précédent'), () => search(false));
  label('next', t('Résultat suivant (Entrée)'), t('Résultat suivant'), () => search(true));
  label('close', t('Fermer la recherche (Échap)'), t('Fermer la recherche'), close);
  field.placeholder = t('Rechercher dans le manuel');
  field.ariaLabel = t('Texte à rechercher');
  field.oninput = () => {
    searched = '';
    search(true);
  };
  bar.onkeydown = press => {
    if (press.key === 'Enter' && press.target === field && !press.isComposing) search(!press.shiftKey);
  };

  return {
    open,
    close,
    isOpen,
    show(current: number, total: number) {
      if (searched) count.textContent = total ? `${current} / ${total}` : t('Aucun résultat');
    },
  };
}
