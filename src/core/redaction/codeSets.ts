// The grounds on which zones are redacted, in sets from which the covers' texts are picked.
import { isRecord, parseJson } from '../../shared/json';
import { french, t } from '../i18n';

export interface ReasonCode {
  /** What is written on the cover. */
  code: string;
  /** What it stands for; it may be empty. */
  label: string;
}

export interface CodeSet {
  name: string;
  codes: readonly ReasonCode[];
}

const LONGEST_NAME = 120;
const LONGEST_CODE = 120;
const LONGEST_LABEL = 300;

/** It comes first in every list of sets, and can't be changed. */
export const CRPA_CODES: CodeSet = {
  name: french('Communication des documents administratifs (CRPA)'),
  codes: [
    { code: 'L311-6 1° vie privée', label: french('Protection de la vie privée') },
    { code: 'L311-6 1° secret médical', label: french('Secret médical') },
    {
      code: 'L311-6 1° secret des affaires',
      label: french('Secret des affaires (procédés, informations économiques et financières, stratégies)'),
    },
    {
      code: 'L311-6 2° appréciation',
      label: french('Appréciation ou jugement de valeur sur une personne nommée ou identifiable'),
    },
    {
      code: 'L311-6 3° comportement',
      label: french('Comportement d’une personne, dont la divulgation pourrait lui porter préjudice'),
    },
    {
      code: 'L311-5 2° sécurité publique',
      label: french('Sûreté de l’État, sécurité publique, sécurité des personnes ou des systèmes d’information'),
    },
    {
      code: 'L311-5 2° procédure',
      label: french('Déroulement des procédures engagées devant les juridictions'),
    },
    {
      code: 'L311-5 2° infractions',
      label: french('Recherche et prévention des infractions de toute nature'),
    },
    {
      code: 'L311-5 2° délibérations',
      label: french('Secret des délibérations du Gouvernement et des autorités de l’exécutif'),
    },
  ],
};

const cleaned = (value: unknown, longest: number) => (typeof value === 'string' ? value.trim().slice(0, longest) : '');

/** What is sound of sets that come from a file or from the storage. */
export function readCodeSets(value: unknown): CodeSet[] {
  const items = Array.isArray(value) ? value : [value];
  return items.flatMap(item => {
    if (!isRecord(item) || !Array.isArray(item.codes)) return [];
    const codes = item.codes.filter(isRecord).map(({ code, label }) => ({
      code: cleaned(code, LONGEST_CODE),
      label: cleaned(label, LONGEST_LABEL),
    }));
    const name = cleaned(item.name, LONGEST_NAME);
    return name ? [{ name, codes: codes.filter(({ code }) => code) }] : [];
  });
}

/** Of a file of one or several sets. Fails when it holds none with a code. */
export function parseCodeSets(text: string): CodeSet[] {
  const sets = readCodeSets(parseJson(text)).filter(({ codes }) => codes.length > 0);
  if (sets.length === 0) throw new Error(t('Aucun jeu de codes reconnu dans ce fichier.'));
  return sets;
}

export const codeSetName = (typed: string) => cleaned(typed.replace(/\s+/g, ' '), LONGEST_NAME);

/** Gives the sets anew. Fails where the name is refused. */
export function renameCodeSet(sets: readonly CodeSet[], index: number, name: string): CodeSet[] {
  const clean = codeSetName(name);
  const set = sets[index];
  if (index === 0 || !set) throw new Error(t('Ce jeu de codes ne peut pas être renommé.'));
  if (!clean) throw new Error(t('Donnez un nom au jeu de codes.'));
  const isTaken = sets.some((other, at) => at !== index && other.name.toLowerCase() === clean.toLowerCase());
  if (isTaken) throw new Error(t('Un jeu de codes s’appelle déjà « {clean} ».', { clean }));
  return sets.with(index, { ...set, name: clean });
}
