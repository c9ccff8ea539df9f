import { t, ts } from './i18n';
import type { IconName } from './icons/Icon';
import type { AdvancedTool } from './state/frame/quickAccess';

export interface AdvancedToolInfo {
  label: string;
  description: string;
  icon: IconName;
}

/** The tools of the advanced editor that the title bar can hold. They are loaded with the editor. */
// biome-ignore format: one tool a line
const TOOLS: Readonly<Record<AdvancedTool, AdvancedToolInfo>> = {
  save: { label: t('Enregistrer'), description: t('Écrire les modifications, fermer l’éditeur et enregistrer le document (Ctrl+S)'), icon: 'save' },
  undo: { label: ts('Annuler', 'Annuler (défaire la dernière action)'), description: t('Annuler la frappe (Ctrl+Z)'), icon: 'undo' },
  redo: { label: ts('Rétablir', 'Rétablir (refaire la dernière action)'), description: t('Rétablir (Ctrl+Y)'), icon: 'redo' },
  print: { label: t('Imprimer'), description: t('Écrire les modifications, fermer l’éditeur et ouvrir la boîte Imprimer (Ctrl+P)'), icon: 'print' },
  close: { label: t("Fermer l'éditeur avancé"), description: t('Écrire les modifications dans le PDF et revenir au document'), icon: 'close' },
  cut: { label: t('Couper'), description: t('Couper (Ctrl+X)'), icon: 'cut' },
  copy: { label: t('Copier'), description: t('Copier (Ctrl+C)'), icon: 'copy' },
  paste: { label: t('Coller'), description: t('Coller le texte (Ctrl+V)'), icon: 'paste' },
  painter: { label: t('Reproduire la mise en forme'), description: t('Reprendre la mise en forme du texte au point d’insertion, puis sélectionner le texte qui doit la prendre'), icon: 'formatPainter' },
  bold: { label: t('Gras'), description: t('Gras (Ctrl+G)'), icon: 'bold' },
  italic: { label: t('Italique'), description: t('Italique (Ctrl+I)'), icon: 'italic' },
  underline: { label: t('Souligné'), description: t('Souligner le texte sélectionné (Ctrl+U)'), icon: 'textUnderline' },
  strike: { label: t('Barré'), description: t('Barrer le texte sélectionné'), icon: 'textStrike' },
  growFont: { label: t('Agrandir la police'), description: t('Agrandir la police (Ctrl+Maj+>)'), icon: 'zoomIn' },
  shrinkFont: { label: t('Réduire la police'), description: t('Réduire la police (Ctrl+Maj+<)'), icon: 'zoomOut' },
  alignLeft: { label: t('Aligner à gauche'), description: t('Aligner le paragraphe à gauche'), icon: 'alignLeft' },
  alignCenter: { label: t('Centré'), description: t('Centrer le paragraphe'), icon: 'alignCenter' },
  alignRight: { label: t('Aligner à droite'), description: t('Aligner le paragraphe à droite'), icon: 'alignRight' },
  justify: { label: t('Justifié'), description: t('Justifier le paragraphe'), icon: 'alignJustify' },
  bullets: { label: t('Puces'), description: t('Puces au début de chaque ligne du paragraphe (encore une fois : les retirer)'), icon: 'bulletList' },
  numbering: { label: ts('Numérotation', 'Numérotation (d’une liste)'), description: t('Lignes du paragraphe numérotées 1., 2., 3.… (encore une fois : retirer)'), icon: 'numberList' },
  indentMore: { label: t('Augmenter le retrait'), description: t('Augmenter le retrait à gauche du paragraphe'), icon: 'indentMore' },
  indentLess: { label: t('Diminuer le retrait'), description: t('Diminuer le retrait à gauche du paragraphe'), icon: 'indentLess' },
  paragraph: { label: t('Paragraphe…'), description: t('Alignement, retraits (première ligne, négatif), espacement avant et après, interligne, tabulations'), icon: 'paragraph' },
  border: { label: t('Bordure et trame…'), description: t('Cadre autour du paragraphe et couleur de fond'), icon: 'rectangle' },
  replace: { label: t('Rechercher et remplacer'), description: t('Rechercher et remplacer (Ctrl+H)'), icon: 'find' },
  textBox: { label: t('Zone de texte'), description: t('Zone de texte libre sur la page courante'), icon: 'textBox' },
  image: { label: t('Image'), description: t('Insérer une image PNG ou JPEG sur la page courante'), icon: 'insertImage' },
  table: { label: t('Tableau'), description: t('Insérer un tableau (lignes × colonnes)'), icon: 'grid' },
  symbol: { label: t('Symbole'), description: t('Insérer un symbole au point d’insertion (€, ©, «, », œ, ≤, →…)'), icon: 'addText' },
  link: { label: t('Lien'), description: t('Lien web sur le texte sélectionné, le paragraphe ou l’objet sélectionné'), icon: 'link' },
  pageBreak: { label: t('Saut de page'), description: t('Nouvelle page après la page courante ; le texte après le curseur y passe'), icon: 'pageRange' },
  blankPage: { label: t('Page blanche'), description: t('Page blanche A4 après la page courante'), icon: 'insertBlank' },
  headerFooter: { label: t('En-tête / pied'), description: t('En-tête et pied de page répétés sur chaque page'), icon: 'headerFooter' },
  paper: { label: t('Format de papier'), description: t('Format et orientation de la page courante ou de toutes les pages'), icon: 'pageRange' },
  tracking: { label: t('Suivre les modifications'), description: t('Noter les ajouts et suppressions de chaque paragraphe'), icon: 'revisions' },
  zoomIn: { label: t('Zoom avant'), description: t('Zoom avant'), icon: 'zoomIn' },
  zoomOut: { label: t('Zoom arrière'), description: t('Zoom arrière'), icon: 'zoomOut' },
};

export const ADVANCED_TOOLS: Readonly<Record<string, AdvancedToolInfo>> = TOOLS;
