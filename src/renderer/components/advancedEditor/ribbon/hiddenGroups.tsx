import type { ReactNode } from 'react';
import { french } from '../../../../core/i18n';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import type { AppWindow } from '../../../window/appWindow';
import { useSlice } from '../../../window/hooks';

/** Groups of the first tab that the user can do without. They are stored by these names, in every language. */
export const HIDEABLE_GROUPS = [
  french('Presse-papiers'),
  french('Édition'),
  french('Texte'),
  french('Paragraphe'),
  french('Recherche'),
  french('Affichage'),
] as const;

interface HideableProps {
  group: (typeof HIDEABLE_GROUPS)[number];
  children: ReactNode;
}

export const Hideable = ({ group, children }: HideableProps) =>
  !useSlice(advancedPrefs, ({ hidden }) => hidden.includes(group)) && children;

export function toggleGroup(app: AppWindow, group: string) {
  const { hidden } = app.get(advancedPrefs);
  const others = hidden.filter(name => name !== group);
  app.set(advancedPrefs, { hidden: others.length < hidden.length ? others : [...hidden, group] });
}
