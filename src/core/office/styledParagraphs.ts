import { clamp } from '../../shared/clamp';
import { entriesByName } from '../zip/zipEntries';
import type { StyledParagraph } from './officeResult';
import { namedStyles, type Parts, paragraphStyle, wordStyles } from './readStyles';
import { readXmlPart } from './readXmlPart';
import { sameStyle, withSpaces } from './styleNames';

interface ChosenStyle {
  style: string;
  level: number;
}
/** The level of the first name that is a chosen style. */
type LevelOf = (...names: (string | undefined)[]) => number | undefined;

const LONGEST_TEXT = 200;
/** No table of contents is longer. */
const MOST = 20_000;

/** The paragraphs in these styles, in the order of a Word or OpenDocument text. None for any other file. */
export async function styledParagraphs(bytes: Uint8Array, styles: readonly ChosenStyle[]): Promise<StyledParagraph[]> {
  if (!styles.length) return [];
  const parts = entriesByName(bytes);
  const levelOf: LevelOf = (...names) => {
    for (const name of names) {
      const level = name && styles.find(({ style }) => sameStyle(style, name))?.level;
      if (level) return level;
    }
    return undefined;
  };
  return parts.has('word/document.xml') ? wordParagraphs(parts, levelOf) : openParagraphs(parts, levelOf);
}

/** Text boxes hold paragraphs too, inside others. */
function createCollector() {
  const found: StyledParagraph[] = [];
  const open: StyledParagraph[] = [];
  return {
    begin: () => void open.push({ text: '', level: 0 }),
    setLevel(level = 0) {
      const paragraph = open.at(-1);
      if (!paragraph || paragraph.level || !level || found.length === MOST) return;
      paragraph.level = clamp(Math.round(level), 1, 9);
      found.push(paragraph);
    },
    add(text: string) {
      const paragraph = open.at(-1);
      if (paragraph?.level) paragraph.text += text;
    },
    end: () => void open.pop(),
    result: () =>
      found.flatMap(({ text, level }) => {
        const words = text.replace(/\s+/g, ' ').trim().slice(0, LONGEST_TEXT);
        return words ? { text: words, level } : [];
      }),
  };
}

/** What stands for a character. */
const WORD_CHARACTERS: Readonly<Record<string, string>> = {
  'w:tab': ' ',
  'w:br': ' ',
  'w:cr': ' ',
  'w:noBreakHyphen': '-',
};

async function wordParagraphs(parts: Parts, levelOf: LevelOf) {
  const names = await wordStyles(parts);
  const paragraphs = createCollector();
  let isText = false;
  /** Older programs read text boxes a second time, in a form of their own. */
  let repeated = 0;
  await readXmlPart(parts.get('word/document.xml'), {
    open(tag, attributes) {
      if (tag === 'mc:Fallback') repeated++;
      if (repeated) return;
      if (tag === 'w:p') paragraphs.begin();
      else if (tag === 'w:pStyle') {
        const id = attributes['w:val'] ?? '';
        paragraphs.setLevel(levelOf(names.get(id), id));
      } else if (tag === 'w:t') isText = true;
      else if (WORD_CHARACTERS[tag]) paragraphs.add(WORD_CHARACTERS[tag]);
    },
    close(tag) {
      if (tag === 'mc:Fallback') repeated--;
      else if (repeated) return;
      else if (tag === 'w:p') paragraphs.end();
      else if (tag === 'w:t') isText = false;
    },
    text: text => isText && !repeated && paragraphs.add(text),
  });
  return paragraphs.result();
}

const BLANKS = ['text:s', 'text:tab', 'text:line-break'];
/** What stands inside a paragraph without being its text, and what was deleted from the document. */
const ASIDE = ['text:note', 'office:annotation', 'text:tracked-changes'];

async function openParagraphs(parts: Parts, levelOf: LevelOf) {
  const names = await namedStyles(parts);
  /** Each paragraph with a format of its own has a style for it. */
  const parents = new Map<string, string>();
  const paragraphs = createCollector();
  let aside = 0;
  await readXmlPart(parts.get('content.xml'), {
    open(tag, attributes) {
      const own = paragraphStyle(tag, attributes);
      if (own) parents.set(own, attributes['style:parent-style-name'] ?? own);
      if (ASIDE.includes(tag)) aside++;
      if (aside) return;
      if (tag === 'text:p' || tag === 'text:h') {
        paragraphs.begin();
        const style = attributes['text:style-name'];
        if (!style) return;
        const parent = parents.get(style) ?? style;
        paragraphs.setLevel(levelOf(names.get(parent) ?? withSpaces(parent), style));
      } else if (BLANKS.includes(tag)) paragraphs.add(' ');
    },
    close(tag) {
      if (ASIDE.includes(tag)) aside--;
      else if (!aside && (tag === 'text:p' || tag === 'text:h')) paragraphs.end();
    },
    text: text => aside || paragraphs.add(text),
  });
  return paragraphs.result();
}
