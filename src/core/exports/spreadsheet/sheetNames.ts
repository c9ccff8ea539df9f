import { withoutNonXml } from '../../../shared/xml';
import { t } from '../../i18n';

const LONGEST = 31;
/** Names that Excel keeps for itself, in English and in French. */
const RESERVED = ['history', 'historique'];

/** Gives each sheet a name that Excel accepts, and none twice. */
export function createSheetNames(): (wanted: string) => string {
  const taken = new Set(RESERVED);
  return wanted => {
    const base = withoutNonXml(wanted).replace(/[[\]:*?/\\\s]/g, ' ');
    let name = cut(base, LONGEST) || t('Feuille');
    for (let count = 2; taken.has(name.toLowerCase()); count++)
      name = `${cut(base, LONGEST - `${count}`.length - 1)} ${count}`;
    taken.add(name.toLowerCase());
    return name;
  };
}

/** An apostrophe at an end would make it a broken name. */
const cut = (name: string, length: number) => withoutNonXml(trim(name).slice(0, length)).replace(/[\s']+$/, '');
const trim = (name: string) => name.replace(/^[\s']+|[\s']+$/g, '');
