// How the items of a list begin, in files that don't tag them.
import { GERMAN_DATE } from '../../text/lines/germanDate';

/** A sign before an item that says nothing itself. */
export const BULLET = /^(?:[•·∙●○◦▪■◆❖➢➔▶►‣⁃]|o(?=\s\p{Lu}))\s*/u;
const DASH = /^[-–—]\s+(?=\S)/;
/** To be ticked: it says something, and stays in the text. */
const BOX = /^[□☐☑☒]\s*(?=\S)/;
export const NUMBERED =
  /^(?:\(?\d{1,3}[.)°-]|\(?[a-z][.)]|\(?[A-Z]\)|(?:[ivx]{1,5}|[IVX]{1,5})[.)]|\d+(?:\.\d+)+\.?|(?:[Aa]rt(?:icle|\.)|ARTICLE|§)\s*\d+)\s/;

/** Of an item that is tagged as one, with its number in its text. */
export const OWN_NUMBER =
  /^(?:\(?(?:\d+\.)*(?:\d{1,3}|\p{L}|[ivxl]{1,6})\s?[.)°–-]+\)?|\d+(?:\.\d+)+(?=\s|\p{L})|(?:art(?:icle|\.)|§)\s*\d+\b.?)(?:\s|(?<=\.\d+))/iu;

/** At the end of dots: « 1 234,56 € ». */
const AMOUNT = /[-+−]?\d[\d\s.,'’]*(?:[€$£%]|[A-Z]{3})?$/.source;

/** A line of a table of contents or of a form: dots lead to its number or amount, or to what is still to be written. */
export const LEADER = new RegExp(`(?:[.…_·]\\s?){4}\\s*(?:\\S{0,6}$|${AMOUNT})`);

/** Those before a page number or an amount. */
export const DOTS = new RegExp(
  `\\s*(?:(?:[.…·]\\s?){4,}|(?:\\s\\.){2,})\\s*(?=(?:[A-Z]-?)?\\d{1,5}$|[ivxl]{1,6}$|${AMOUNT})`,
);

/** Those at the end of a line, for what is still to be written. */
export const BLANK = /\s*(?:(?:\.\s?){8,}|(?:…\s?){3,})$/;

/** « 3.5.2027 » and « 16.00 Uhr ». */
const MOMENT = /^\d{1,2}\.(?:\d{1,2}\.\d{4}\s|\d\d\s+Uhr)/;

/** A line of a text may begin with a date or a time. */
const isNumbered = (text: string) => NUMBERED.test(text) && !GERMAN_DATE.test(text) && !MOMENT.test(text);

export const isItem = (text: string) => BULLET.test(text) || DASH.test(text) || BOX.test(text) || isNumbered(text);
