import { compact } from '../../shared/compact';
import { decoded } from '../../shared/decoded';
import { parseJson } from '../../shared/json';
import { pathOfAddress } from '../../shared/serverOf';
import { isLinkableFile } from '../document/addresses';

export interface RemoteFile {
  file: string;
  /** From 1. */
  page?: number;
  /** A named destination of that file. */
  dest?: string;
}

/** The file that a link leads to, from the address that the rendering engine makes of it: "annexe.pdf#page=3". */
export function remoteFile(address: string): RemoteFile | undefined {
  // A single letter is a drive, and no protocol.
  if (/^(?!file:)[a-z][a-z\d+.-]+:/i.test(address)) return undefined;
  const [path = '', ...anchors] = address.split('#');
  const file = pathOfAddress(path);
  if (!isLinkableFile(file)) return undefined;

  const anchor = /\.pdf$/i.test(file) ? decoded(anchors.join('#')) : '';
  const [number, explicit] = [/^page=(\d+)/i.exec(anchor)?.[1], parseJson(anchor)];
  if (number) return compact({ file, page: Number(number) || undefined });
  if (!Array.isArray(explicit)) return compact({ file, dest: anchor || undefined });
  return compact({ file, page: typeof explicit[0] === 'number' ? explicit[0] + 1 : undefined });
}
