import { t } from '../../i18n';
import { type Certificate, tryCertificate } from '../certificates/certificate';
import { download } from '../servers/download';
import { type Edition, isLapsed } from './edition';
import {
  type EutlAuthority,
  editionOf,
  isOfType,
  type ListType,
  lotlPointers,
  type TslPointer,
  tslAuthorities,
} from './listContents';
import { readSignedList } from './signedList';
import { elementsAt, parseXml, type XmlNode } from './xml';

/** Some lists have 20 MB, and some lines are slow. */
const QUESTION = { method: 'GET', limitMs: 60_000, maxBody: 50 << 20 } as const;
const EU = 'EU';
const MOST_CHANGES = 30;

export interface TrustedLists {
  authorities: EutlAuthority[];
  /** Whose lists were read, and whose not. */
  countries: string[];
  failed: string[];
  editions: Edition[];
}

/**
 * Reads the European list of lists, and those that it names. Their signatures alone count, not where they come from:
 * `signers` are those of the first one, each list names those of the next. `known` are the editions read before.
 */
export async function readTrustedLists(
  address: string,
  signers: readonly Uint8Array[],
  known: readonly Edition[],
): Promise<TrustedLists> {
  function check(list: XmlNode, country: string, type: ListType) {
    const edition = editionOf(list, country);
    const last = known.find(each => each.country === country);
    if (!isOfType(list, type) || isLapsed(edition) || edition.number < (last?.number ?? 0))
      throw new Error(t('la liste reçue est périmée, et n’est pas utilisée'));
    return edition;
  }
  async function readNational({ country, url, signers }: TslPointer) {
    const list = readSignedList(await download(url, QUESTION), signers);
    return { edition: check(list, country, 'EUgeneric'), authorities: tslAuthorities(list, country) };
  }

  const lists = await readListOfLists(
    address,
    signers.flatMap(der => tryCertificate(der) ?? []),
  );
  const edition = check(lists, EU, 'EUlistofthelists');
  // The list of lists names itself, too.
  const pointers = lotlPointers(lists).filter(({ country }) => country !== EU);
  const read = await Promise.all(pointers.map(pointer => readNational(pointer).catch(() => undefined)));
  const countriesWhere = (wasRead: boolean) =>
    pointers.flatMap(({ country }, index) => (!!read[index] === wasRead ? country : [])).sort();
  const authorities = read.flatMap(list => list?.authorities ?? []);
  if (!authorities.length) throw new Error(t('aucune autorité qualifiée lue (réseau ?)'));
  return {
    authorities,
    countries: countriesWhere(true),
    failed: countriesWhere(false),
    editions: [edition, ...read.flatMap(list => list?.edition ?? [])],
  };
}

async function readListOfLists(address: string, signers: readonly Certificate[]): Promise<XmlNode> {
  const file = await download(address, QUESTION);
  try {
    return readSignedList(file, signers);
  } catch {
    return await signersSince(file, signers)
      .then(later => readSignedList(file, later))
      .catch(cause => {
        throw new Error(t('la liste reçue n’est pas signée par la Commission européenne, et n’est pas utilisée'), {
          cause,
        });
      });
  }
}

/**
 * The Commission tells its next signers in a list that the former ones have signed. The present list says where all of
 * these are, the latest first. That it isn't checked yet does no harm: each of them is.
 */
async function signersSince(file: Uint8Array, first: readonly Certificate[]): Promise<readonly Certificate[]> {
  const places = elementsAt(parseXml(new TextDecoder().decode(file)), 'SchemeInformation/SchemeInformationURI/URI')
    .map(({ textContent }) => textContent.trim())
    .filter(place => /^https?:.*\.xml$/i.test(place));
  const changes = await Promise.all(
    places.slice(0, MOST_CHANGES).map(place => download(place, QUESTION).catch(() => new Uint8Array())),
  );
  return changes.reduceRight((signers, change) => {
    try {
      return lotlPointers(readSignedList(change, signers)).find(({ country }) => country === EU)?.signers ?? signers;
    } catch {
      // This change of signers may be from before those whom the program knows.
      return signers;
    }
  }, first);
}
