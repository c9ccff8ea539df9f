import type { EventNames, EventValues } from '../../bridge/member';
import { type SpelledWord, spellingMembers } from '../../bridge/spelling';
import { t, ts } from '../i18n';
import { serve } from '../shell/serve';
import type { EditTarget, MenuItem, Point, Shell, View } from '../shell/shell';

/** A page that is busy or still loading gets its menu without suggestions. */
const ANSWER_LIMIT_MS = 800;
const SUGGESTIONS_SHOWN = 6;

/** The menu of a right-click in an input field: the page's speller begins it, the usual edit actions follow. */
export function createEditMenu(shell: Shell) {
  /** The questions under way in all pages, by their number. */
  const waiting = new Map<number, { view: View; settle(answer: SpelledWord | null): void }>();
  let asked = 0;
  const latest = new WeakMap<View, number>();

  serve(shell, spellingMembers, {
    spellAnswer({ view }, question, answer) {
      const asked = waiting.get(question);
      if (asked?.view === view) asked.settle(answer);
    },
  });

  const spellAt = (view: View, { x, y }: Point) =>
    new Promise<SpelledWord | null>(resolve => {
      const question = ++asked;
      const settle = (answer: SpelledWord | null) => {
        clearTimeout(timer);
        waiting.delete(question);
        resolve(answer);
      };
      const timer = setTimeout(settle, ANSWER_LIMIT_MS, null);
      waiting.set(question, { view, settle });
      tellSpeller(view, 'spellAt', question, x, y);
    });

  async function showEditMenu(view: View, target: EditTarget) {
    if (!target.editable) return;
    const question = asked + 1;
    latest.set(view, question);
    const spelled = await spellAt(view, target);
    // The page replaces the word that was pressed last.
    if (view.alive && latest.get(view) === question)
      view.popUpMenu([...(spelled ? spellingItems(view, spelled) : []), ...editItems(view, target)]);
  }

  return {
    /** For each new tab page. */
    setupSpellcheck(view: View) {
      view.onEditMenu(target => void showEditMenu(view, target));
    },
  };
}

function spellingItems(view: View, { suggestions }: SpelledWord): MenuItem[] {
  const replacements = suggestions.slice(0, SUGGESTIONS_SHOWN).map(suggestion => ({
    label: suggestion,
    run: () => tellSpeller(view, 'spellReplace', suggestion),
  }));
  return [
    ...(replacements.length ? replacements : [{ label: t('Aucune suggestion'), enabled: false, run() {} }]),
    { label: t('Ajouter au dictionnaire'), run: () => tellSpeller(view, 'spellAdd') },
    'separator',
  ];
}

export const editItems = (view: View, can: EditTarget): MenuItem[] => [
  {
    label: ts('Annuler', 'Annuler (défaire la dernière action)'),
    enabled: can.canUndo,
    run: () => view.edit('undo'),
  },
  'separator',
  { label: t('Couper'), enabled: can.canCut, run: () => view.edit('cut') },
  { label: t('Copier'), enabled: can.canCopy, run: () => view.edit('copy') },
  { label: t('Coller'), enabled: can.canPaste, run: () => view.edit('paste') },
  { label: t('Tout sélectionner'), run: () => view.edit('selectAll') },
];

const tellSpeller = <Name extends EventNames<typeof spellingMembers>>(
  view: View,
  name: Name,
  ...values: EventValues<typeof spellingMembers, Name>
) => view.tell(name, ...values);
