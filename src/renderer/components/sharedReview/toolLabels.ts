import { t } from '../../i18n';

/** What the others read beside a participant's name. */
const LABELS: Readonly<Record<string, string>> = {
  select: t('Sélectionner'),
  hand: t('Main'),
  selectText: t('Sélection de texte'),
  zoom: t('Zoom'),
  zoomDrag: t('Zoom dynamique'),
  loupe: t('Loupe'),

  textAnnotation: t('Annotation de texte'),
  highlight: t('Surligner'),
  highlightArea: t('Zone surlignée'),
  underline: t('Souligner'),
  strikeout: t('Barrer'),
  note: t('Note'),
  freetext: t('Zone de texte'),
  callout: t('Légende'),
  rectangle: t('Rectangle'),
  ellipse: t('Ellipse'),
  line: t('Ligne'),
  arrow: t('Flèche'),
  polyline: t('Ligne brisée'),
  polygon: t('Polygone'),
  cloud: t('Nuage'),
  ink: t('Crayon'),
  inkEraser: t('Gomme'),
  vertexHammer: t('Marteau'),
  stamp: t('Tampon'),

  addText: t('Texte'),
  editText: t('Modifier le texte'),
  editObject: t('Modifier un objet'),
  link: t('Lien'),
  redact: t('Caviarder'),
  signature: t('Signature'),
  clipArt: t('Image'),
  fieldEdit: t('Modifier les champs'),
};

/** A later version of the program may have others. */
export const toolLabel = (tool: string) => LABELS[tool] ?? (tool.startsWith('field') ? LABELS.fieldEdit : tool);
