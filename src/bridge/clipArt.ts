import { fileWithBytes } from './files';
import { flag, listOf, request, text } from './member';

/** Of what counts as a picture there. */
export const CLIP_ART_EXTENSIONS = ['png', 'jpg', 'jpeg', 'gif', 'bmp', 'tif', 'tiff', 'webp'];

export interface ClipArtItem {
  category: string;
  /** With its extension. */
  name: string;
  size: number;
}
export interface ClipArt {
  categories: string[];
  items: ClipArtItem[];
}

/** The user's own little library of pictures: a folder for each category. */
export const clipArtMembers = {
  clipArtList: request().answers<ClipArt>(),
  /** category, name */
  clipArtRead: request(text(), text()).answers<Uint8Array>(),
  /** category, files, overwrite → the names that they got */
  clipArtAdd: request(text(), listOf(fileWithBytes), flag).answers<string[]>(),
  /** category, old name, new name → the name that it got */
  clipArtRename: request(text(), text(), text()).answers<string>(),
  /** category, name */
  clipArtDelete: request(text(), text()).answers<void>(),
  /** 'create', 'rename' or 'delete'; category, its new name */
  clipArtCategory: request(text(), text(), text()).answers<void>(),
};
