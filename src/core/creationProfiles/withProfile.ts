import type { DocumentExtras } from '../document/extras';
import type { CreationProfile } from './profile';

/** The settings of a document named `name`, with what the profile says of its properties, its view, its text across the pages, its tags and its version. */
export function withProfile(_extras: DocumentExtras, _profile: CreationProfile, _name: string): DocumentExtras {
  throw new Error('not there yet');
}
