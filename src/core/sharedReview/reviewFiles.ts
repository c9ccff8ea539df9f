// The files of the common folder, through which participants of a review meet. Each is read as what anybody may have
// written.
import { clamp } from '../../shared/clamp';
import { compact } from '../../shared/compact';
import { isRecord, parseJson } from '../../shared/json';
import { isNumber, text } from '../document/soundValues';

/** The shared review that a document belongs to. */
export interface ReviewRef {
  /** The common folder, by the path that it has for whoever began the review: others may have it elsewhere. */
  folder: string;
  id: string;
}

/** The `sessionFile` of the review, which its initiator alone writes. */
export interface ReviewSettings {
  /** By the name that he had then. */
  initiator: string;
  /** His program knows that he has begun it. Earlier versions go by the name alone. */
  isNoted?: true;
  /** In "secure" only the initiator saves the document. */
  mode: 'normal' | 'secure';
  /** Pages are shared while they are worked on, not only comments. */
  live?: true;
  code?: { salt: string; hash: string };
  invited: readonly string[];
  removed: readonly string[];
  /** The initiator has ended the review, and hears of nothing more. */
  ended?: true;
  /** ISO date, as everywhere here. */
  updated: string;
}

/** A point of a page as it is shown, in parts of its width and height. */
export interface ReviewPoint {
  /** From 0. */
  page: number;
  x: number;
  y: number;
}

/** "presence/{participant}.json": who is there, and what he is looking at. */
export interface ReviewPresence {
  author: string;
  nickname: string;
  updated: string;
  tool: string;
  /** What lies in the upper left corner. */
  view: (ReviewPoint & { scale: number }) | null;
  cursor: ReviewPoint | null;
}

/** "invitations/{participant}/{review}.json" of the network folder. */
export interface ReviewInvitation {
  from: string;
  reviewId: string;
  title: string;
  /** The copy of the document, from the common folder on. */
  document: string;
  sent: string;
  /** An access code will be asked for. */
  coded: boolean;
}

export const NETWORK_DIR = 'Ostrel PDF - réseau';
export const reviewDir = (id: string) => `Relecture ${id}`;
/** A common folder that lacks it has not the review. */
export const sessionFile = (id: string) => `${reviewDir(id)}/session/session.json`;

const REVIEW_ID = /^[A-Za-z0-9-]{8,64}$/;
const STEP = /^(?!\.)[\p{L}\p{Nd} ._@-]{1,120}$/u;

export const isReviewId = (id: string) => REVIEW_ID.test(id);

/** Whether a relative path names a file or a folder of a review or of the network folder, and nothing above them. */
export function isReviewPath(path: string) {
  const [first = '', ...further] = path.split('/');
  const isOurs =
    first === NETWORK_DIR || (first.startsWith(reviewDir('')) && isReviewId(first.slice(reviewDir('').length)));
  return isOurs && further.length >= 1 && further.length <= 3 && further.every(step => STEP.test(step));
}

/** A text as the name of a file that every system takes: nothing when no letter of it is left. */
export const plainFileName = (text: string) =>
  text
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/[^A-Za-z0-9._-]+/g, '_')
    .replace(/^[._]+|_+$/g, '')
    .slice(0, 60)
    // Windows keeps these for devices, whatever follows the point.
    .replace(/^(?:con|prn|aux|nul|com\d|lpt\d)(?=\.|$)/i, '$&_');

/** Names that can be those of files as they are, also where capitals count for nothing. */
const PLAIN = /^[A-Z][a-z]+(?:[ -][A-Z][a-z]+)*$/;

/** Under which a participant's files stand. Two whose names differ only by accents or capitals have files of their own. */
export function participantName(author: string) {
  const name = plainFileName(author);
  if (PLAIN.test(author) && author.length <= 60) return name;
  return [name || 'anonyme', ...(/[\p{L}\p{N}]/u.test(author) ? [codeOf(author)] : [])].join('-');
}

const codeOf = (text: string) =>
  Array.from(text.normalize('NFKC'))
    .reduce((sum, letter) => (Math.imul(sum, 31) + (letter.codePointAt(0) ?? 0)) >>> 0, 7)
    .toString(36);

const texts = (value: unknown) => (Array.isArray(value) ? value.filter(entry => typeof entry === 'string') : []);

/** Nothing for what is no record. */
const fieldsOf = (json: string | null) => {
  const value = parseJson(json ?? undefined);
  return isRecord(value) ? value : {};
};

export function parseSession(json: string | null): ReviewSettings | null {
  const { initiator, isNoted, mode, live, code, invited, removed, ended, updated } = fieldsOf(json);
  if (typeof initiator !== 'string') return null;
  const { salt, hash } = isRecord(code) ? code : {};
  return compact({
    initiator,
    isNoted: isNoted === true || undefined,
    mode: mode === 'secure' ? ('secure' as const) : ('normal' as const),
    live: live === true || undefined,
    code: typeof salt === 'string' && typeof hash === 'string' ? { salt, hash } : undefined,
    invited: texts(invited),
    removed: texts(removed),
    ended: ended === true || undefined,
    updated: text(updated),
  });
}

function pointOf(value: unknown): ReviewPoint | null {
  const { page, x, y } = isRecord(value) ? value : {};
  return isNumber(page) && isNumber(x) && isNumber(y) ? { page, x: clamp(x, 0, 1), y: clamp(y, 0, 1) } : null;
}

export function parsePresence(json: string | null): ReviewPresence | null {
  const { author, nickname, updated, tool, view, cursor } = fieldsOf(json);
  if (typeof author !== 'string' || typeof updated !== 'string') return null;
  const [corner, { scale }] = [pointOf(view), isRecord(view) ? view : { scale: undefined }];
  return {
    author,
    nickname: text(nickname).trim() ? text(nickname) : author,
    updated,
    tool: text(tool),
    view: corner && isNumber(scale) ? { ...corner, scale } : null,
    cursor: pointOf(cursor),
  };
}

export function parseInvitation(json: string | null): ReviewInvitation | null {
  const { from, reviewId, document, title, sent, coded } = fieldsOf(json);
  if (typeof from !== 'string' || typeof reviewId !== 'string' || typeof document !== 'string') return null;
  if (!isReviewId(reviewId) || !isReviewPath(document) || !/\.pdf$/i.test(document)) return null;
  return { from, reviewId, document, title: text(title), sent: text(sent), coded: !!coded };
}

/** By the writer's clock. */
export function presenceAlive({ updated }: Pick<ReviewPresence, 'updated'>, now: number, maxAge = 20_000) {
  return now - Date.parse(updated) < maxAge;
}

export const maySave = (settings: ReviewSettings | null, author: string) =>
  settings?.mode !== 'secure' || !!settings.ended || settings.initiator === author;
