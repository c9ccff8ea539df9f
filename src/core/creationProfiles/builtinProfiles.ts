import { t } from '../i18n';
import type { CreationProfile } from './profile';

const STANDARD = {
  id: 'standard',
  builtin: true,
  images: 'keep',
  author: '',
  subject: '',
  keywords: '',
  custom: [],
  layout: '',
  panel: '',
  zoom: '',
  watermark: '',
  tagged: false,
  version: '1.7',
} satisfies Omit<CreationProfile, 'name'>;

/** Profiles that can't be changed. Their texts are translated at each reading; a copy keeps those that it got. */
export const BUILTIN_PROFILES: readonly [CreationProfile, ...CreationProfile[]] = [
  {
    ...STANDARD,
    get name() {
      return t('Standard');
    },
  },
  {
    ...STANDARD,
    id: 'draft',
    images: 'screen',
    get name() {
      return t('Brouillon');
    },
    get watermark() {
      return t('BROUILLON');
    },
  },
  {
    ...STANDARD,
    id: 'publication',
    images: 'print',
    layout: 'single',
    zoom: 'page',
    panel: 'bookmarks',
    get name() {
      return t('Publication');
    },
  },
  {
    ...STANDARD,
    id: 'confidential',
    get name() {
      return t('Confidentiel société');
    },
    get watermark() {
      return t('CONFIDENTIEL');
    },
    get subject() {
      return t('Document confidentiel');
    },
    get custom() {
      return [{ name: t('Classification'), value: t('Confidentiel') }];
    },
  },
  {
    ...STANDARD,
    id: 'tagged',
    tagged: true,
    get name() {
      return t('PDF avec balises');
    },
  },
  {
    ...STANDARD,
    id: 'searchable',
    ocr: 'fra',
    get name() {
      return t('PDF avec recherches');
    },
  },
  {
    ...STANDARD,
    id: 'mrc',
    mrc: true,
    get name() {
      return t('PDF avec compression MRC');
    },
  },
];

/** As it is stored. */
export interface ProfileStore {
  /** The user's own. */
  custom: readonly CreationProfile[];
  defaultId: string;
}

export const allProfiles = ({ custom }: Pick<ProfileStore, 'custom'>): CreationProfile[] => [
  ...BUILTIN_PROFILES,
  ...custom,
];

/** « Standard » in place of one that is gone. */
export const defaultProfile = (store: ProfileStore): CreationProfile =>
  allProfiles(store).find(({ id }) => id === store.defaultId) ?? BUILTIN_PROFILES[0];
