import { compact } from '../../shared/compact';
import { fileName } from '../../shared/fileName';
import { customFieldName } from '../document/customFieldName';
import type { DocumentExtras, DocumentInfo, PageLayout, PageMode } from '../document/extras';
import { stemOf } from '../document/outputs';
import { isOwnKey } from '../metadata/infoKeys';
import { DEFAULT_PDF_VERSION } from '../pdf/version';
import type { CreationProfile } from './profile';

const LAYOUTS = {
  single: 'SinglePage',
  continuous: 'OneColumn',
  twoPages: 'TwoColumnRight',
} as const satisfies Record<string, PageLayout>;

const PANELS = {
  none: 'UseNone',
  bookmarks: 'UseOutlines',
  thumbnails: 'UseThumbs',
  fullscreen: 'FullScreen',
} as const satisfies Record<string, PageMode>;

/** The settings of a document named `name`, with what the profile says of its properties, its view, its tags and its version. */
export function withProfile(extras: DocumentExtras, profile: CreationProfile, name: string): DocumentExtras {
  const { info } = extras;
  const { author, subject, keywords, layout, panel, zoom, version, tagged } = profile;
  const changed: DocumentInfo = {
    ...info,
    title: titleOf(profile, name, info.title) || info.title,
    author: author.trim() || info.author,
    subject: subject.trim() || info.subject,
    keywords: keywords.trim() || info.keywords,
    custom: withCustom(info.custom, profile.custom),
    // The usual one is no choice: a document that needs a later one goes on saying so.
    pdfVersion: version === DEFAULT_PDF_VERSION ? undefined : version,
    ...(layout && { pageLayout: LAYOUTS[layout] }),
    ...(panel && { pageMode: PANELS[panel] }),
    ...(zoom && { openZoom: zoom, openPage: undefined }),
  };
  return { ...extras, info: compact(changed), ...(tagged && { needsTags: true }) };
}

const titleOf = ({ title = '' }: CreationProfile, name: string, current: string) =>
  title.replaceAll('{nom}', () => (name ? stemOf(fileName(name)) : current)).trim();

/** What the document says already stays. */
function withCustom(custom: DocumentInfo['custom'], added: CreationProfile['custom']): DocumentInfo['custom'] {
  const properties = new Map(Object.entries(custom ?? {}));
  for (const { name, value } of added) {
    const key = customFieldName(name);
    if (key && !isOwnKey(key) && value.trim() && !properties.get(key)?.trim()) properties.set(key, value.trim());
  }
  return properties.size ? Object.fromEntries(properties) : undefined;
}
