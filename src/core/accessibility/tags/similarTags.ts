// Elements that look like another one, so that they can be corrected one after the other. Plain data, as the tree is.
import { heaviest } from '../../../shared/heaviest';
import { isWithin, nodeContent, type TagContent, type TagNode, type TagPath, walkNodes } from './tagTree';

/** How the letters of some tagged content look. */
export interface ContentStyle {
  /** Without the prefix of a subset. */
  font: string;
  /** In points as seen, to the nearest half. */
  size: number;
  bold: boolean;
  italic: boolean;
}

/** By their `styleKey`. */
export type ContentStyles = ReadonlyMap<string, ContentStyle>;

export const styleKey = ({ page, mcid }: TagContent) => `${page}:${mcid}`;

/** The same role in the same surroundings, the same role, or one of the same family. */
export type Likeness = 'strict' | 'intermediate' | 'broad';

export interface StyleFilter {
  styles: ContentStyles;
  /** The same font. */
  font?: boolean;
  /** The same size, weight and slant. */
  attributes?: boolean;
}

const FAMILIES: readonly (readonly string[])[] = [
  ['H', 'H1', 'H2', 'H3', 'H4', 'H5', 'H6'],
  ['P', 'Span', 'Quote', 'BlockQuote', 'Note', 'Code'],
  ['L', 'LI', 'Lbl', 'LBody'],
  ['Table', 'TR', 'TH', 'TD', 'THead', 'TBody', 'TFoot'],
  ['Figure', 'Formula', 'Caption'],
];

const familyOf = (standard: string) => FAMILIES.find(family => family.includes(standard))?.[0] ?? standard;

/** With the chosen element itself, in the order of the document. */
export function similarTags(
  kids: readonly TagNode[],
  path: TagPath,
  likeness: Likeness,
  filter?: StyleFilter,
): TagPath[] {
  const parents = new Map<TagNode, string>();
  const nodes = [...walkNodes(kids)];
  for (const { standard, kids } of nodes) for (const kid of kids) parents.set(kid, standard);
  const chosen = nodes.find(node => node.path.length === path.length && isWithin(node.path, path));
  if (!chosen) return [];

  const kindOf = (node: TagNode) => {
    if (likeness === 'broad') return familyOf(node.standard);
    return likeness === 'intermediate' ? node.role : [node.role, parents.get(node), ...node.classes].join(' ');
  };
  const kind = kindOf(chosen);
  const isStyled = filter && (filter.font || filter.attributes);
  const style = isStyled && nodeStyle(chosen, filter.styles);
  const looksAlike = (node: TagNode) =>
    !isStyled || node === chosen || (!!style && isLike(nodeStyle(node, filter.styles), style, filter));
  return nodes.filter(node => kindOf(node) === kind && looksAlike(node)).map(node => node.path);
}

function isLike(style: ContentStyle | undefined, wanted: ContentStyle, { font, attributes }: StyleFilter) {
  if (!style || (font && style.font !== wanted.font)) return false;
  const { size, bold, italic } = wanted;
  return !attributes || (Math.abs(style.size - size) <= 0.5 && style.bold === bold && style.italic === italic);
}

/** The style of most pieces of content of an element and of all in it, the first of equals. */
export function nodeStyle(node: TagNode, styles: ContentStyles): ContentStyle | undefined {
  const found = nodeContent(node).flatMap(content => styles.get(styleKey(content)) ?? []);
  const most = heaviest(found.map(style => [lookOf(style), 1]));
  return found.find(style => lookOf(style) === most);
}

/** Equal for equal styles. */
export const lookOf = ({ font, size, bold, italic }: ContentStyle) => [font, size, bold, italic].join('|');
