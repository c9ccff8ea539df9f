import type { WebPdfOptions, WebSource } from '../core/creation/webPages';
import { isRecord } from '../shared/json';
import { type Argument, path, text } from './member';

/** What is none is an address that is refused later. */
export const webSource: Argument<WebSource> = value => {
  const source = isRecord(value) ? value : {};
  if (source.kind === 'file') return { kind: 'file', path: path(source.path), isUnseen: source.isUnseen === true };
  if (source.kind === 'html')
    return { kind: 'html', html: source.html instanceof Uint8Array ? source.html : text()(source.html) };
  return { kind: 'url', url: path(source.url) };
};

const CHOICES = ['landscape', 'fitWidth', 'singlePage', 'sameSite'] as const;
const NUMBERS = [
  'margins',
  'marginTop',
  'marginBottom',
  'marginLeft',
  'marginRight',
  'landscapeBelow',
  'levels',
  'maxPages',
] as const;

/** Fields of another kind are left out. */
export const webOptions: Argument<WebPdfOptions> = value => {
  const options = isRecord(value) ? value : {};
  const kept = [
    ...CHOICES.filter(name => typeof options[name] === 'boolean'),
    ...NUMBERS.filter(name => Number.isFinite(options[name])),
  ];
  return Object.fromEntries(kept.map(name => [name, options[name]]));
};
