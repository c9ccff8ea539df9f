/*
 * Finds the icon for a category by its untranslated French name, with an eye for categories not
 * listed.
 */
import type { SectionIcon } from '../../../icons/SectionBadge';

const ICONS: Readonly<Record<string, SectionIcon>> = {
  Document: 'file',
  'Contenu des pages': 'pages',
  'Formulaires, liens et pièces jointes': 'form',
};

export const categoryIcon = (category: string) => ICONS[category] ?? 'eye';
